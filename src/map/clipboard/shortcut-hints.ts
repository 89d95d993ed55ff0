/*
 * Tells users which keys to press when the page cannot reach the clipboard itself. One dialog is
 * just read and confirmed, the other is returned to the caller and stays open while a paste is
 * awaited. Away from the desktop both give the hint about the on-screen keyboard instead of key
 * combinations.
 */
import { showAlert } from '../../kit/alert';
import { openDialog, type Dialog } from '../../kit/dialog';
import { isMac } from '../browser-keys';

/** Browsers that keep pages away from the clipboard still let their own keys through. */
export function showShortcuts(onClose: () => void): void {
  if (!mode.isDesktop()) {
    // `onClose` is passed on here as well, so the caller hears of the end either way.
    showAlert(keyboardHint(), onClose);
    return;
  }
  const table = document.createElement('table');
  table.className = 'warn-copy-paste';
  const keys = table.insertRow();
  for (const key of ['C', 'X', 'V']) keys.insertCell().append(keysWithCtrl(key));
  // The order must match the keys above, as each column pairs a key with its command: X stands
  // over Cut.
  const names = table.insertRow();
  for (const name of [_('Copy'), _('Cut'), _('Paste')]) names.insertCell().append(name);
  openDialog({
    message: _('Your browser has very limited access to the clipboard, so use these keyboard shortcuts:'),
    content: table,
    buttons: [{ label: _('OK'), answer: 'ok', kind: 'primary' }],
    onClose,
  });
}

/** Waits for the user's own paste, which brings the content along. */
export function askForPaste(onClose: () => void): Dialog {
  const request = document.createElement('p');
  if (mode.isDesktop()) request.append(_('Please press now: '), keysWithCtrl('V'), _(' to see more options'));
  else request.append(keyboardHint());
  const content = document.createElement('div');
  // There is no button for an answer, and a click beside the dialog does not close it, so a stray
  // click cannot end the wait.
  content.append(request, createText('p', 'dialog-footnote', _('Close popup to ignore paste special')));
  return openDialog({
    message: _('Your browser has very limited access to the clipboard'),
    content,
    hasCloseButton: true,
    closesOnOverlayClick: false,
    onClose,
  });
}

/** For phones and tablets, which have no Ctrl key. */
function keyboardHint(): string {
  return _('Please use the copy/paste buttons on your on-screen keyboard.');
}

function keysWithCtrl(key: string): HTMLElement {
  const keys = document.createElement('span');
  // In all languages.
  keys.dir = 'ltr';
  // Only the name of the modifier is translated, the letter stays the same.
  keys.append(
    createText('kbd', '', isMac() ? '⌘' : _('Ctrl')),
    createText('span', 'kbd--plus', '+'),
    createText('kbd', '', key),
  );
  return keys;
}

function createText(name: 'p' | 'kbd' | 'span', className: string, text: string): HTMLElement {
  const element = document.createElement(name);
  element.className = className;
  element.textContent = text;
  return element;
}
