import { openDialog, type Dialog } from './dialog';

/** A message that the user acknowledges with one button. In the corner, it leaves them the keyboard and the page. */
export function showAlert(
  message: string,
  onClose?: (byUser: boolean) => void,
  { inCorner = false } = {},
): Dialog {
  return openDialog({
    message,
    inCorner,
    isAlert: true,
    buttons: [{ label: _('OK'), answer: 'ok', kind: 'primary' }],
    onClose,
  });
}
