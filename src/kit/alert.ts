import { openDialog, type Dialog } from './dialog';

/** A message that the user acknowledges with one button. */
export function showAlert(message: string, onClose?: (byUser: boolean) => void): Dialog {
  return openDialog({
    message,
    isAlert: true,
    buttons: [{ label: _('OK'), answer: 'ok', kind: 'primary' }],
    onClose,
  });
}
