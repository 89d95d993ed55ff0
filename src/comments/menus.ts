/*
 * Builds the menu of a comment's box and runs what the user picks. A tracked change gets a single
 * entry; a comment gets those that suit the document type, the row and the user's rights. Before a
 * pick runs, fields left open in the box are closed, and one that stays open stops it.
 */
import { openMenu, type Menu, type MenuEntry } from '../kit/menu';
import type { CommentBox } from './box';
import type { Comments } from './comments';

/** `isRoot` on the phone's row for a whole thread. */
export function openCommentMenu(at: HTMLElement, box: CommentBox, comments: Comments, isRoot: boolean): Menu {
  const entries = box.data.change ? changeEntries(box, comments) : commentEntries(box, comments, isRoot);
  // Looked up by id only on closing, since the chosen entry may have removed the comment by then.
  return openMenu(at, entries, undefined, { onClose: () => comments.list.get(box.data.id)?.onMenuClosed() });
}

function changeEntries(box: CommentBox, { commands }: Comments): MenuEntry[] {
  return [{ id: 'modify', text: _('Comment'), onSelect: () => commands.modify(box) }];
}

function commentEntries(box: CommentBox, comments: Comments, isRoot: boolean): MenuEntry[] {
  const { commands, docLayer } = comments;
  const { id, resolved } = box.data;
  const isText = docLayer.isText();
  const hasThread = isText && !isRoot;
  // One open comment in the thread is enough for the entry to offer resolving.
  const isThreadResolved = comments.list.threadOf(id).every(({ data }) => comments.list.isResolved(data));
  const entries: [isOffered: boolean, id: string, text: string, onSelect: () => void][] = [
    [true, 'modify', _('Modify'), () => commands.modify(box)],
    [isText || docLayer.docType === 'presentation', 'reply', _('Reply'), () => commands.reply(box)],
    [true, 'remove', _('Remove'), () => commands.remove(id)],
    [hasThread, 'removeThread', _('Remove Thread'), () => commands.removeThread(id)],
    [isText, 'resolve', resolved ? _('Unresolve') : _('Resolve'), () => commands.resolve(id)],
    [
      hasThread,
      'resolveThread',
      isThreadResolved ? _('Unresolve Thread') : _('Resolve Thread'),
      () => commands.resolveThread(id),
    ],
  ];
  // Readers may write comments, but not do all else with them.
  const canDo = (entry: string): boolean =>
    docLayer.map.isPermissionEdit() || readerEntries(docLayer.docType).has(entry);
  // Both tests must pass: a reader of a text gets modify and resolve, but on slides modify and
  // remove, as resolve is offered in texts only.
  return entries
    .filter(([isOffered, key]) => isOffered && canDo(key))
    .map(([, key, text, onSelect]) => ({
      id: key,
      text,
      onSelect: () => {
        // Who chooses something else has finished with what is open here. What can't be sent stays.
        const others = [key !== 'modify' && box.editing, key !== 'reply' && box.answering];
        // Both fields are left before either is checked, because only then does `isOpen` tell
        // which one has stayed.
        for (const area of others) if (area) area.leave();
        if (others.some((area) => area && area.isOpen)) box.remind();
        else onSelect();
      },
    }));
}

/** Only slides can lose comments by a command that readers may send. */
function readerEntries(docType: string): Set<string> {
  return new Set(['modify', 'resolve', ...(['presentation', 'drawing'].includes(docType) ? ['remove'] : [])]);
}
