import { openDialog, type Dialog } from '../../kit/dialog';
import type { Profile } from './service';

/** What the user has chosen in the identity dialog. */
export type WayIn = { identity: string } | 'phone' | 'recovery';

/** The profiles may come after the dialog has opened. */
export async function chooseIdentity(
  profiles: Promise<Record<string, Profile> | undefined>,
): Promise<WayIn | undefined> {
  const response = await fetch('signing-identities.html');
  if (!response.ok) throw new Error(`The page of identities can not be read: ${response.status}`);
  const page = new DOMParser().parseFromString(await response.text(), 'text/html');
  const content = document.createElement('div');
  content.className = 'signing-identities';
  content.append(...page.body.childNodes);

  return new Promise((resolve) => {
    const dialog = openPlainDialog(_('Login'), content, window.innerWidth / 2, () => resolve(undefined));
    const answer = (way: WayIn): void => {
      resolve(way);
      dialog.close(true);
    };
    const prepare = (id: string, text: string, way?: WayIn): void => {
      const element = content.querySelector(`#${id}`);
      if (!element) return;
      element.textContent = text;
      element.addEventListener('click', (event) => {
        event.preventDefault();
        if (way) answer(way);
      });
    };
    prepare('select-identity', _('Select identity:'));
    prepare('login-qr', _('Login from mobile'), 'phone');
    prepare('recover-from-email', _('Recover from email'), 'recovery');
    void profiles.then((known = {}) => {
      const buttons = Object.entries(known).map(([identity, profile]) =>
        createBadge(profile, () => answer({ identity })),
      );
      content.querySelector('#identities')?.replaceChildren(...buttons);
      // The identities come late: by now, the user may have left the dialog.
      if (dialog.element.contains(document.activeElement)) buttons[0]?.focus();
    });
  });
}

/** The initials of an identity on its colour. */
export function createBadge({ initials, identityColor }: Profile, onClick: () => void): HTMLButtonElement {
  const button = document.createElement('button');
  button.type = 'button';
  button.className = 'identity-button';
  button.textContent = String(initials);
  button.style.backgroundColor = String(identityColor);
  button.addEventListener('click', onClick);
  return button;
}

interface TextQuestion {
  title?: string;
  message: string;
  name: string;
  type: 'text' | 'password';
}

/** What was typed, or nothing when the user doesn't want to. */
export function askForText({ title, message, name, type }: TextQuestion): Promise<string | undefined> {
  return new Promise((resolve) => {
    openDialog({
      title,
      field: { name, type, label: message, required: true },
      buttons: cancelAndOk(),
      onAnswer: (answer, value) => resolve(answer === 'ok' && value ? value : undefined),
      onClose: () => giveUpSoon(resolve),
    });
  });
}

/** The format in which the document is to be signed. */
export function chooseFormat(): Promise<string | undefined> {
  const select = document.createElement('select');
  select.name = 'selection';
  for (const format of ['ODT', 'DOCX', 'PDF']) select.add(new Option(format));
  const label = document.createElement('label');
  label.className = 'dialog-field';
  label.append(_('Type:'), select);
  return new Promise((resolve) => {
    openDialog({
      message: _('Select document type to upload'),
      content: label,
      contentClass: 'signing-dialog',
      buttons: cancelAndOk(),
      onAnswer: (answer) => resolve(answer === 'ok' ? select.value.toLowerCase() : undefined),
      onClose: () => giveUpSoon(resolve),
    });
  });
}

/** The picture leads the user's phone to the service. */
export function showCode(address: string): void {
  const picture = document.createElement('img');
  picture.alt = '';
  // Nothing else has a reason to be here.
  if (/^(data:image\/|https:\/\/)/i.test(address)) picture.src = address;
  const text = document.createElement('p');
  text.textContent = _('Please scan the code');
  const content = document.createElement('div');
  content.className = 'signing-code';
  content.append(text, picture);
  openPlainDialog(text.textContent, content);
}

/** Its name is for screen readers. */
function openPlainDialog(
  name: string,
  content: HTMLElement,
  widthPixels?: number,
  onClose?: () => void,
): Dialog {
  const dialog = openDialog({
    content,
    contentClass: 'signing-dialog',
    widthPixels,
    hasCloseButton: true,
    onClose,
  });
  dialog.element.ariaLabel = name;
  return dialog;
}

function cancelAndOk() {
  return [
    { label: _('Cancel'), answer: 'cancel' },
    { label: _('OK'), answer: 'ok', kind: 'primary' as const },
  ];
}

/** A dialog closes before it tells the answer, which then comes first all the same. */
function giveUpSoon(resolve: (nothing: undefined) => void): void {
  queueMicrotask(() => resolve(undefined));
}
