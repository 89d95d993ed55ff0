import { waitForAnswer } from '../../channel/answers';
import type { DocumentMap } from '../map';

/**
 * What the core has selected at this moment, as HTML. Returns nothing when the connection is lost before the answer. Who has time also hears
 * of cores that answer before they tell.
 */
export async function askForSelection(
  map: DocumentMap,
  { hasTime = false } = {},
): Promise<string | undefined> {
  const { delivery } = app.socket!;
  let html = '';
  const asking = new AbortController();
  const { signal } = asking;
  map.on('selectioncontent', ({ content }) => (html = content || html), signal);
  // The core works in order: what it told before it got here was about an earlier selection.
  delivery.whenAnswered(() => (html = ''));
  app.socket!.sendMessage('gettextselection mimetype=text/html');
  const answer = new Promise<void>((resolve) => {
    signal.addEventListener('abort', () => resolve());
    delivery[hasTime ? 'whenTold' : 'whenAnswered'](() => asking.abort());
  });
  const loss = new Promise<undefined>((resolve) =>
    map.on('docloaded', ({ status }) => status || resolve(undefined), signal),
  );
  const told = await Promise.race([waitForAnswer(answer).then(() => html), loss]);
  asking.abort();
  return told;
}
