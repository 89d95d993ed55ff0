import { openDialog, type Dialog } from './dialog';

/**
 * Asks before something is done. Only the button that agrees does it; closing the question does not. A click beside it may
 * be meant for a notice there.
 */
export function askToConfirm(message: string, onConfirm: () => void, confirmLabel = _('OK')): Dialog {
  return openDialog({
    message,
    isAlert: true,
    changesDocument: true,
    closesOnOverlayClick: false,
    buttons: [
      { label: _('Cancel'), answer: 'cancel' },
      { label: confirmLabel, answer: 'confirm', kind: 'primary' },
    ],
    onAnswer: (answer) => {
      if (answer === 'confirm') onConfirm();
    },
  });
}
