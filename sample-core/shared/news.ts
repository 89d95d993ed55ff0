import { findSidebar } from './dialogs/sidebar';
import type { DocumentSession } from './document-session';
import { userOf } from './users';
import type { View } from './view';

/** Comes first: pages only take note of carets and selections of users whom they know. */
export function tellUsers(session: DocumentSession, view: View): void {
  view.tell('users', `viewinfo: ${JSON.stringify(session.presentViews.map(userOf))}`);
}

/** What can be done now, which the buttons show. A kind of document may add to it. */
export function tellStates<KindOfView extends View>(
  session: DocumentSession<KindOfView>,
  view: KindOfView,
  ofKind: Record<string, unknown>,
): void {
  const canEdit = session.canEdit(view);
  const states = {
    ModifiedStatus: session.isModified,
    Undo: enabledIf(canEdit && session.canUndo(view)),
    Redo: enabledIf(canEdit && session.canRedo(view)),
    // A kind that tells it by itself may have too much selected to look at.
    Copy: ofKind.Copy ?? enabledIf(session.selectedText(view).length > 0),
    Sidebar: session.canFormat(view) ? findSidebar(view) !== undefined : 'disabled',
    ...ofKind,
  };
  for (const name of session.absentCommands)
    if (!Object.hasOwn(states, name)) view.tellState(name, 'disabled');
  for (const [name, state] of Object.entries(states)) view.tellState(name, state);
  if (session.lastEditor) view.tell('editor', `editor: ${session.lastEditor.id}`);
}

export function enabledIf(isEnabled: boolean): string {
  return isEnabled ? 'enabled' : 'disabled';
}
