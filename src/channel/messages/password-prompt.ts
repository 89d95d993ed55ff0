/*
 * Asks for a document's password and loads the document with it. Cancel and Escape both end in
 * `onCancel`, whose effect depends on why the password was asked for. A wrong password comes back
 * as a load error, which opens a new prompt.
 */
import { openDialog } from '../../kit/dialog';
import type { DocumentMap } from '../../map/map';

/** `type` is "to-view", "to-modify" or, after a failed attempt, "wrong". */
export function askPassword(map: DocumentMap, type: string | undefined): void {
  // A document that needs its password only for changes is loaded with an empty one, which also
  // replaces an earlier password.
  const onCancel = (): void => {
    if (type === 'to-modify') load(map, '');
    else {
      map.fire('postMessage', { msgId: 'UI_Cancel_Password' });
      map.hideBusy();
    }
  };
  const dialog = openDialog({
    message: describe(type),
    field: { name: 'password', type: 'password', label: _('Password'), required: true },
    buttons: [
      { label: _('Cancel'), answer: 'cancel' },
      { label: _('OK'), answer: 'ok', kind: 'primary' },
    ],
    closesOnOverlayClick: false,
    onAnswer: (answer, password) => {
      if (answer !== 'ok') {
        onCancel();
        return;
      }
      if (ThisIsAMobileApp) postMobileMessage(`loadwithpassword password=${password}`);
      load(map, password);
    },
  });
  // Escape closes the dialog without an answer, but whoever presses it wants to cancel.
  dialog.element.addEventListener('cancel', onCancel);
}

function load(map: DocumentMap, password: string): void {
  // Must be set before loading, since `loadDocument` is given no password.
  map.docPassword = password;
  map.loadDocument();
}

function describe(type: string | undefined): string {
  switch (type) {
    case 'to-view':
      return _('Document requires password to view.');
    case 'to-modify':
      return `${_('Document requires password to modify.')} ${_('Hit Cancel to open in view-only mode.')}`;
    case 'wrong':
      return _('Wrong password provided. Please try again.');
    // `passwordrequired` without a colon gives an undefined type, so the prompt has no message.
    default:
      return '';
  }
}
