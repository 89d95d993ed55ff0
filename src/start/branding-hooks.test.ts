/*
 * Runs the branding hooks against a small page with a menu, a close button and the about dialog's
 * skeleton. The dialog is there from the start, so its hook acts at once; the logo and the sharing
 * button wait for a header that `addHeader` brings later. The underlining hook keeps listening on
 * the window instead.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { addAboutLine, brandLogo, offerSharing, underlineMenuOnAltShift } from './branding-hooks';

beforeEach(() => {
  document.body.innerHTML = `
    <nav><ul id="main-menu"></ul><div id="closebuttonwrapper"></div></nav>
    <div id="about-dialog-info"><div><span id="qokit-version"></span></div></div>`;
  globalThis.brandProductName = 'Some Office';
  globalThis.brandProductURL = 'https://some.example/';
  // Vitest runs a function returned from here after each test.
  return () => {
    document.body.innerHTML = '';
    document.body.removeAttribute('data-integratorSidebar');
    vi.restoreAllMocks();
  };
});

/** As the menu does once a document has come. */
async function addHeader(): Promise<HTMLElement> {
  const header = document.createElement('li');
  header.id = 'document-header';
  header.innerHTML = '<div></div>';
  // Branding replaces the logo with a copy, which carries no listeners. If the original stayed in
  // place, the click in the logo test would end up here.
  header.firstElementChild!.addEventListener('click', () => expect.fail('the old listener is still there'));
  document.getElementById('main-menu')!.append(header);
  // Observers run before this goes on.
  await Promise.resolve();
  return header;
}

test('the logo is branded when it comes: its name, and a click that opens the product page', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  brandLogo();
  const logo = (await addHeader()).firstElementChild as HTMLElement;
  expect(logo.title).toBe('Some Office');
  logo.click();
  expect(open.mock.calls.map(([address]) => address)).toEqual(['https://some.example/']);
});

test('the about dialog has one more line, before the version', () => {
  addAboutLine();
  expect(document.getElementById('qokit-extra')!.textContent).toBe('built on\u00a0a great technology base');
  // The new block goes before the version's parent, which has no id, and not into it. That is why
  // the dialog then has two direct children.
  expect(document.getElementById('qokit-extra')!.nextElementSibling!.id).toBe('');
  expect(document.querySelectorAll('#about-dialog-info > div')).toHaveLength(2);
});

test.each([true, false])('host pages with a sharing panel (%s) get a button for it', async (hasPanel) => {
  const openShare = vi.fn();
  Object.assign(globalThis, { mivo: { Map: { THIS: { openShare } } } });
  document.body.toggleAttribute('data-integratorSidebar', hasPanel);
  offerSharing();
  await addHeader();
  // Without a panel there is no button to click, and the expected count is 0.
  document.getElementById('icon-integrator-sidebar')?.click();
  expect(openShare).toHaveBeenCalledTimes(hasPanel ? 1 : 0);
});

test('Alt and Shift underline the titles of the menu once there are some', () => {
  underlineMenuOnAltShift();
  const text = document.createElement('textarea');
  // Keeps the event from bubbling up, as a document does with its keys. The hook still hears it,
  // because it listens on the window in the capture phase.
  text.addEventListener('keyup', (event) => event.stopPropagation());
  document.body.append(text);
  const press = (): boolean =>
    text.dispatchEvent(new KeyboardEvent('keyup', { key: 'f', altKey: true, shiftKey: true, bubbles: true }));
  // The menu is still empty, so this press underlines nothing. Links are looked up at each
  // release, which lets the second press find "File"; "Save" sits a level deeper and doesn't
  // match.
  press();
  document.getElementById('main-menu')!.innerHTML = '<li><a>File</a><ul><li><a>Save</a></li></ul></li>';
  press();
  const underlined = [...document.querySelectorAll('a')].filter((link) => link.style.textDecoration);
  expect(underlined.map((link) => link.textContent)).toEqual(['File']);
});

// Ctrl on the first keydown marks a shortcut, and the mark stays while Alt or Shift is held, even
// after Ctrl is up. Only the release of Shift, with nothing held any more, clears it. The later
// release of F with Alt and Shift therefore counts as a fresh press and underlines.
test('a shortcut with Ctrl, Shift and Alt underlines nothing, whichever key is released first', () => {
  underlineMenuOnAltShift();
  document.getElementById('main-menu')!.innerHTML = '<li><a>File</a></li>';
  const link = document.querySelector('a')!;
  // `held` names the modifiers that are still down after the event, so a released key is missing
  // from its own keyup.
  const key = (type: string, key: string, ...held: string[]): boolean => {
    const modifiers = Object.fromEntries(held.map((name) => [`${name}Key`, true]));
    return window.dispatchEvent(new KeyboardEvent(type, { key, ...modifiers }));
  };
  key('keydown', 'D', 'ctrl', 'shift', 'alt');
  key('keyup', 'Control', 'shift', 'alt');
  key('keyup', 'D', 'shift', 'alt');
  key('keyup', 'Alt', 'shift');
  key('keyup', 'Shift');
  expect(link.style.textDecoration).toBe('');
  key('keyup', 'F', 'shift', 'alt');
  expect(link.style.textDecoration).toBe('underline');
});
