/*
 * Sets, removes, opens and copies links. A link is no object of its own but an address in the
 * format of letters, so linkAt finds one by looking around an offset for the stretch that shares
 * it. The commands that act on an existing link, and the states of their buttons, rely on this
 * search at the caret.
 */
import { enabledIf } from '../../shared/news';
import type { Stretch } from '../../shared/search';
import { StyledText } from '../../shared/styled-text';
import { selectionOf } from '../caret';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';
import { lettersToType } from '../typing';
import { stretchAround } from './stretch-around';
import { aboutFormats, type CommandEntry } from './text-command';

/** Pages ask for text and address themselves. They only want to know whether they may. */
export const linkCommands: CommandEntry[] = [
  ...aboutFormats([
    ['.vyn:HyperlinkDialog', { run: () => {} }],
    [
      '.vyn:SetHyperlink',
      {
        run: (session, view, command) =>
          setLink(session, view, {
            text: command.textOf('Hyperlink.Text'),
            address: command.textOf('Hyperlink.URL'),
          }),
      },
    ],
    ['.vyn:EditHyperlink', { run: () => {}, state: whereLink }],
    ['.vyn:RemoveHyperlink', { run: removeLink, state: whereLink }],
  ]),
  ['.vyn:OpenHyperlinkOnCursor', { run: openLink, state: whereLink, isForReaders: true }],
  ['.vyn:CopyHyperlinkLocation', { run: copyAddress, state: whereLink, isForReaders: true }],
];

/** The link that a place is in or touches. */
export function linkAt(
  { document }: TextSession,
  offset: number,
): (Stretch & { address: string }) | undefined {
  const link = stretchAround(document, offset, (letters) => letters.link);
  return link && { ...link, address: link.value };
}

/**
 * Looks at the caret's offset alone, wherever the selection began.
 */
function whereLink(_looks: unknown, session: TextSession, view: TextView): string {
  return enabledIf(linkAt(session, view.caret.offset) !== undefined);
}

/** Of what is selected, of the link at the caret, or of a text that is put there. */
function setLink(session: TextSession, view: TextView, wanted: { text: string; address: string }): void {
  const { address } = wanted;
  if (!address) return;
  // Runs of white space, line breaks included, become one space. If no text is left, the address
  // is shown as the text.
  const text = wanted.text.replace(/\s+/g, ' ').trim() || address;
  const selection = selectionOf(view.caret);
  const isAnythingSelected = selection.start < selection.end;
  // A selection comes first, then the whole link at the caret. With neither, the stretch is empty
  // and the text is inserted.
  const { start, end } = (!isAnythingSelected && linkAt(session, view.caret.offset)) || selection;
  session.inOneGo(view, () => {
    // Text that stays the same is not replaced and so keeps its formats. Spaces at the ends don't
    // count.
    const isTextKept = session.text.slice(start, end).trim() === text.trim();
    if (!isTextKept) session.replace(view, start, end, StyledText.of(text, lettersToType(session, view)));
    // Must match the text after the replacement: "site" put at offset 10 is linked from 10 to 14,
    // and the caret goes to 14.
    const linked = { start, end: isTextKept ? end : start + text.length };
    session.formatLetters(view, linked, () => ({ link: address }));
    session.moveCaret(view, { offset: linked.end });
  });
}

function removeLink(session: TextSession, view: TextView): void {
  const link = linkAt(session, view.caret.offset);
  // Covers the whole link, even if only a part is selected. The text itself stays.
  if (link) session.formatLetters(view, link, () => ({ link: undefined }));
}

function copyAddress(session: TextSession, view: TextView): void {
  const content = linkAt(session, view.caret.offset)?.address;
  if (!content) return;
  view.copied = undefined;
  // The clipboard gets the address as plain text, without the linked words.
  view.clipboard = new Map([['text/plain', Buffer.from(content)]]);
  view.send(`clipboardchanged ${JSON.stringify({ mimeType: 'text/plain', content })}`);
}

/**
 * Opens nothing itself: the page is sent the address. Without a link at the caret, nothing is
 * sent.
 */
export function openLink(session: TextSession, view: TextView): void {
  const link = linkAt(session, view.caret.offset);
  if (link) view.send(`hyperlinkclicked: ${link.address}`);
}
