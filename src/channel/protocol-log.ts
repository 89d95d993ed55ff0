/*
 * Prints protocol messages to the console, redacted, while `protocolDebug` or the tile debugging
 * is on, and otherwise returns before doing any work on them.
 */
import { redact } from '../base/redact';
import type { DocumentLayer } from '../document/document-layer';

const longestText = 256;

/** Shows a message in the developer's log, and in the overlay of the tile debugging when that is on. */
export function logProtocol(
  direction: 'INCOMING' | 'OUTGOING',
  message: string,
  layer: DocumentLayer | undefined,
): void {
  const isDebugging = layer?.tileDebugging.isOn ?? false;
  if (!isDebugging && !globalThis.protocolDebug) return;

  // The overlay gets the whole text. Without it, 300 characters become 256 and "<truncated
  // 44chars>".
  let text = redact(message);
  if (isDebugging) layer?.tileDebugging.onProtocolMessage(direction, text);
  else if (text.length > longestText)
    text = `${text.slice(0, longestText)}<truncated ${text.length - longestText}chars>`;

  // The `$` matches at the end of a message without spaces, where -1 would make `slice` drop its
  // last character.
  const wordEnd = text.search(/\s|$/);
  app.console.log(
    '%s %c%s%c%s%c: %s%c%s',
    Date.now(),
    'font-weight: bold',
    direction,
    '',
    loadingMarks(),
    `color: ${direction === 'OUTGOING' ? 'red' : 'blue'}`,
    text.slice(0, wordEnd),
    '',
    text.slice(wordEnd),
  );
}

function loadingMarks(): string {
  return (
    (globalThis.fullyLoadedAndReady ? '' : '[!fullyLoadedAndReady]') +
    (globalThis.bundlejsLoaded ? '' : '[!bundlejsLoaded]')
  );
}
