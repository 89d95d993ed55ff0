/*
 * Runs the signing bar, the map's features and the signing flow together against a service made of
 * mocks. Clicks go in through the toolbar, and events through the hook that the flow gave to the
 * service. What comes out is read from the bar's items, the open dialogs and the messages sent to
 * the core. Since most steps answer later, the tests poll for a state before they go on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { addDocument, openTestMap } from '../../frame/test-map';
import { getOpenDialogs } from '../../kit/dialog';
import { bars, createBar } from '../../kit/toolbar';
import type { DocumentMap } from '../../map/map';
import { signingFeatures } from './map-features';
import type { Identity, ServiceEvent, SetUpLibrary } from './service';
import { SigningBar } from './signing-bar';

/**
 * Without a value there are no claims at all, which is how a passport without a name reaches the
 * menu.
 */
const named = (uuid: string, value?: string) => ({
  uuid,
  claims: value ? { passportName: { tags: { notag: { value: { value } } } } } : undefined,
});
const identity: Identity = { authentication: { publicKey: 'key of Ann' } };
/**
 * The initials look like markup, so a badge that read them as HTML would not show "<i>A" as its
 * text.
 */
const profile = { initials: '<i>A', identityColor: 'red' };
/**
 * The code is a string here and a number in other answers; the service class converts it before
 * comparing it with 200.
 */
const good = <Data>(data?: Data) => Promise.resolve({ code: '200', data });
const refused = () => Promise.resolve({ code: 403 });

/** A service with one identity, whose PIN is 1234, and two passports that share an authority. */
function createLibrary() {
  // The answers of listIdentities and getIdentityProfile have no code, as the service class
  // expects of these two. Each certificate chain holds the same "root", so that duplicates can be
  // seen to go.
  return {
    listIdentities: vi.fn(() => Promise.resolve({ data: { ann: profile } })),
    loadIdentity: vi.fn((_key: string, pin: string) => (pin === '1234' ? good(identity) : refused())),
    login: vi.fn(() => good({ image: 'javascript:alert(1)' })),
    createIdentity: vi.fn(() => good(identity)),
    clearIdentities: vi.fn(() => good()),
    identityRestoreAccess: vi.fn(() => good()),
    getCurrentlyAuthenticatedIdentity: vi.fn(() => good(identity)),
    getIdentityProfile: vi.fn(() => Promise.resolve({ data: profile })),
    passportListPassports: vi.fn(() => good([named('1'), named('2', '<b>Work')])),
    getCertificateByPassport: vi.fn((uuid: string) =>
      good({ chain: ['root'], x509Certificate: `of ${uuid}` }),
    ),
    passportGetAvatarByPassport: vi.fn(() => good()),
    getOneTimeCertificateByPassport: vi.fn(() =>
      good({ chain: ['root'], x509Certificate: 'once', privateKey: 's3cret' }),
    ),
    getPassports: vi.fn(() =>
      good([
        { PassportUUID: '1', AccessToken: 'other' },
        { PassportUUID: '2', AccessToken: 'token' },
      ]),
    ),
    logout: vi.fn((): Promise<{ code: number }> => Promise.resolve({ code: 200 })),
  };
}

let map: DocumentMap;
let sent: (string | Blob)[];
let library: ReturnType<typeof createLibrary>;
let tell: (event: ServiceEvent) => void;

const click = (id: string): void => bars.get('document-signing-bar')?.click(id);
/**
 * The pattern picks the items that tell the state of the login. The "$" leaves out the breaks,
 * such as passport-break and sign-upload-break.
 */
const shown = (): (string | undefined)[] =>
  bars
    .get('document-signing-bar')!
    .items.filter(({ hidden, id }) => !hidden && /passport$|login|identity|sign-upload$/.test(id ?? ''))
    .map(({ id }) => id);
const textOf = (id: string): string => bars.get('document-signing-bar')?.elementOf(id)?.textContent ?? '';
/**
 * Reading empties the list, so the next call sees just what was sent since. Messages in bytes are
 * decoded to text through a Response.
 */
const readSent = async (): Promise<string[]> =>
  Promise.all(
    sent.splice(0).map((message) => (typeof message === 'string' ? message : new Response(message).text())),
  );

beforeEach(async () => {
  const opened = openTestMap();
  ({ map, sent } = opened);
  // The place must be on the page before the bar is added, or no bar is made. The status bar is
  // needed as well, for the mark of a signed document.
  document.body.insertAdjacentHTML('afterbegin', '<div id="document-signing-bar"></div>');
  createBar('actionbar', document.getElementById('toolbar-down')!, [{ type: 'button', id: 'prev' }], {
    label: 'Status',
  });
  library = createLibrary();
  const setUp: SetUpLibrary = (_element, { onEvent }) => {
    // Keeps the hook, so that a test can speak as the service does.
    tell = onEvent;
    return Promise.resolve(library as never);
  };
  vi.stubGlobal('setupSigiloreAPI', setUp);
  vi.stubGlobal('documentSigningURL', 'https://signing.example');
  vi.stubGlobal('documentSigningPin', '58316927');
  const page =
    '<p id="select-identity"></p><div id="identities"></div><a id="login-qr" href="#"></a><a id="recover-from-email" href="#"></a>';
  vi.stubGlobal('fetch', () => Promise.resolve(new Response(page)));
  // Before the bar is added, since that already calls setupSigningToolbarItems on the map.
  Object.assign(map, signingFeatures, { canAcceptKeyboardInput: () => true, hasFocus: () => true });
  new SigningBar().onAdd(map);
  addDocument(map, 'text');
  map.fire('doclayerinit');
});

afterEach(() => {
  // Goes through a copy, so that closing a dialog can't disturb the loop.
  for (const dialog of [...getOpenDialogs()]) dialog.close();
  vi.unstubAllGlobals();
});

/**
 * Logs in by the service's event, without the identity dialog. It waits for exactly one message,
 * the request to check signatures, so a test that logs in again must empty the list first. That
 * message goes out after the passport menu is filled.
 */
async function logIn(): Promise<void> {
  map.showSignDocument();
  await expect.poll(shown).toEqual(['login']);
  tell({ type: 'Authenticated' });
  await expect.poll(() => textOf('identity')).toBe('<i>A');
  await expect.poll(() => sent.length).toBe(1);
}

test('one logs in with an identity, and is asked for the PIN until it is right', async () => {
  // The service tells of each failure by an event, too.
  library.loadIdentity.mockImplementation((key, pin) => {
    if (pin === '1234') return good(identity);
    // Comes before the refusal, while the identity is still being opened. If the flow answered it
    // with another try, the list of calls below would be longer than three.
    tell({ type: 'IdentityNotLoaded', payloads: [key] });
    return refused();
  });
  map.showSignDocument();
  await expect.poll(shown).toEqual(['login']);
  click('login');
  await expect.poll(() => document.querySelector('#identities button')?.textContent).toBe('<i>A');
  document.querySelector<HTMLElement>('#identities button')!.click();
  for (const pin of ['1111', '1234']) {
    // The field is empty in each new dialog, so the second round can't type into the one that
    // still holds 1111.
    await expect.poll(() => document.querySelector<HTMLInputElement>('[name=pincode]')?.value).toBe('');
    await userEvent.fill(document.querySelector('[name=pincode]')!, pin);
    await userEvent.keyboard('{Enter}');
  }
  await expect.poll(shown).toEqual(['passport', 'identity']);
  // The PIN of the page's settings is tried first, and the user is asked after it is refused.
  expect(library.loadIdentity.mock.calls).toEqual([
    ['ann', '58316927'],
    ['ann', '1111'],
    ['ann', '1234'],
  ]);
  expect(getOpenDialogs()).toEqual([]);
});

test('a document is signed with the chosen passport, and the key goes to the core alone', async () => {
  await logIn();
  // The two chains give root, of 1, root, of 2; the second root is dropped.
  expect(await readSent()).toEqual(['asksignaturestatus\n{"certificates":["root","of 1","of 2"]}']);
  const names = bars
    .get('document-signing-bar')
    ?.get('passport')
    ?.items?.map(({ text }) => text);
  expect(names).toEqual(['Unknown 1', '<b>Work']);
  // Entries are numbered from 1, so this is the passport with uuid 2.
  click('passport:item 2');
  expect([textOf('current-passport'), shown()]).toEqual([
    '<b>Work',
    ['passport', 'current-passport', 'sign-upload', 'identity'],
  ]);

  click('sign-upload');
  // Leaving the format dialog must end the signing. The single message awaited below belongs to
  // the second click.
  await userEvent.keyboard('{Escape}');
  click('sign-upload');
  await userEvent.selectOptions(document.querySelector('[name=selection]')!, 'PDF');
  await userEvent.keyboard('{Enter}');
  // Presses OK if the Enter before has not closed the dialog.
  document.querySelector<HTMLElement>('dialog .primary')?.click();
  await expect.poll(() => sent.length).toBe(1);
  // The command ends at the first line break, and the JSON after it has none.
  const [command, content] = (await readSent())[0]!.split('\n');
  expect(command).toBe('exportsignanduploaddocument');
  // Of the two upload rights, the one for passport 2 counts, hence its token. The name stays a.odt
  // although the type is pdf, since the document has a name already.
  expect(JSON.parse(content!)).toEqual({
    x509Certificate: 'once',
    privateKey: 's3cret',
    chain: ['root'],
    filename: 'a.odt',
    wopiUrl: 'https://signing.example/wopi/files',
    token: 'token',
    type: 'pdf',
  });
});

test('who logs in after somebody else does not sign with their passport', async () => {
  await logIn();
  click('passport:item 2');
  expect(shown()).toContain('sign-upload');
  // The new list lacks passport 2, so the choice must go, and the item for signing with it.
  library.passportListPassports.mockImplementation(() => good([named('3')]));
  tell({ type: 'Authenticated' });
  await expect.poll(shown).toEqual(['passport', 'identity']);
});

test('the service logs out by itself, and a late answer to an earlier logout changes nothing', async () => {
  await logIn();
  tell({ type: 'Logout' });
  // No polling here: the event clears the identity before tell returns.
  expect(shown()).toEqual(['login']);
  expect(library.logout).not.toHaveBeenCalled();

  let answer = (): void => {};
  // This logout stays open until answer is called, which happens after the next login.
  library.logout.mockReturnValue(new Promise((resolve) => (answer = () => resolve({ code: 200 }))));
  sent.length = 0;
  await logIn();
  click('close-document-signing-bar');
  expect(document.getElementById('document-signing-bar')!.hidden).toBe(true);
  sent.length = 0;
  await logIn();
  answer();
  // One turn of the event loop lets everything that waits for the answer run first.
  await new Promise((resolve) => setTimeout(resolve));
  expect(shown()).toEqual(['passport', 'identity']);
});

test('a picture that would run a script is not shown, and a refused one is told', async () => {
  map.showSignDocument();
  await expect.poll(shown).toEqual(['login']);
  // In the first round the service gives an address that showCode doesn't accept, so its dialog
  // opens with a picture that has no source. In the second it refuses the login, and an alert
  // comes instead.
  for (const isRefused of [false, true]) {
    if (isRefused) library.login.mockImplementation(refused as never);
    click('login');
    await expect.poll(() => document.getElementById('login-qr')).not.toBeNull();
    document.getElementById('login-qr')!.click();
    const text = isRefused ? "Couldn't get the QR code image." : 'Please scan the code';
    await expect.poll(() => getOpenDialogs().at(-1)?.element.textContent).toContain(text);
    expect(document.querySelector('dialog img[src]')).toBeNull();
    getOpenDialogs().at(-1)?.close();
  }
  // Once for two rounds: the identities are cleared after the refusal alone.
  expect(library.clearIdentities).toHaveBeenCalledOnce();
});

test('without a service, the bar only tells the status of the signature', () => {
  vi.stubGlobal('documentSigningURL', '');
  map.showSignDocument();
  const icon = (): string | undefined => bars.get('actionbar')?.get('signstatus')?.img;
  // The unknown "x" takes the mark away but leaves the last text standing.
  const seen = ['1', '1', '3', 'x', '2', '0'].map((status) => {
    map.onChangeSignStatus(status);
    return [textOf('current-document-status'), icon()];
  });
  expect(seen).toEqual([
    ['Signed and validated', 'sign_ok'],
    ['Signed and validated', 'sign_ok'],
    ['Signed but document modified', 'sign_not_ok'],
    ['Signed but document modified', undefined],
    ['Signature broken', 'sign_not_ok'],
    ['Not Signed', undefined],
  ]);
  // Just "prev" is left: the repeated "1" has not piled up marks, and "0" has removed the last
  // one.
  expect(bars.get('actionbar')!.items).toHaveLength(1);
  expect(shown()).toEqual([]);
});
