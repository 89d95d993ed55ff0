/*
 * Sends `error:` messages to a test session and checks who deals with them: a fatal error, an
 * outage notice, a dialog or the document's layer. Many outcomes depend on whether a document is
 * already on screen, which `hasLayer` decides. A "deliver" entry in the log means that the message
 * went on to the layer, so its absence shows that the handler consumed it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { answerDialog, openTestSession } from './test-session';

afterEach(() => vi.stubGlobal('ThisIsAMobileApp', false));

/**
 * `stringMatching` makes a pattern of a string, so this may match part of a message, and its dots
 * match any character.
 */
const general = 'Well, this is embarrassing, we cannot connect to your document. Please try again.';

// An unknown load error gets the text of `faileddocloading`. For the hard limit, `params=10,20`
// puts 10 in place of `%0` and 20 in place of `%1`. The last row has no text of its own, so the
// payload itself is shown, with the space that follows the prefix.
test.each([
  ['cmd=internal kind=diskfull', /^No disk space left/],
  ['cmd=internal kind=other', general],
  ['cmd=load kind=faileddocloading', /^Failed to load the document\. Please ensure/],
  ['cmd=load kind=docloadtimeout', /^Failed to load the document\. This document/],
  ['cmd=load kind=other', /^Failed to load the document\. Please ensure/],
  ['cmd=open kind=serviceunavailable', /^Service is unavailable/],
  ['cmd=open kind=hardlimitreached params=10,20', /limited to 10 documents, and 20 connections/],
  ['cmd=open kind=other', ' cmd=open kind=other'],
])('before there is a document, "error: %s" ends the session with a word', (error, text) => {
  const { receive, map, takeLog } = openTestSession({ hasLayer: false });
  receive(`error: ${error}`);
  expect(map.connection.fatal).toBe(true);
  expect(takeLog()).toContainEqual(['fire error', { msg: expect.stringMatching(text) }]);
});

test('a document that does not load again is spoken of once', () => {
  const { receive, takeLog } = openTestSession();
  receive('error: cmd=load kind=faileddocloading');
  // `onLoadError` has already fired the error and answers "consumed", or the layer would report it
  // again.
  expect(takeLog()).not.toContainEqual(['deliver', expect.anything()]);
});

test('a server that is full keeps nobody out who has the document on screen', () => {
  const { receive, map, takeLog } = openTestSession();
  // The same refusal is fatal without a layer. With one it becomes an outage notice and is
  // consumed, so the log holds nothing else.
  receive('error: cmd=socket kind=hardlimitreached params=10,20');
  expect(map.connection.fatal).toBe(false);
  const reason = expect.stringContaining('limited to 10 documents') as unknown;
  expect(takeLog()).toEqual([['fire outage', { reason }]]);
});

test('storage errors name the storage server; those without a text go on to the layer', () => {
  const { receive, takeLog, map } = openTestSession({ hasLayer: false });
  receive('error: cmd=storage kind=savediskfull');
  // Plain objects inherit a property called `constructor`, so a careless table lookup would find
  // something here. It has to count as a kind without a text.
  receive('error: cmd=storage kind=constructor');
  expect(takeLog('hideBusy')).toEqual([
    ['fire warn', { msg: expect.stringContaining('contact the server (storage:8080) administrator') }],
    ['deliver', 'error: cmd=storage kind=constructor'],
  ]);
  expect(map.connection.fatal).toBe(false);

  receive('error: cmd=saveas kind=loadfailed');
  expect(takeLog('hideBusy', 'fire warn')).toEqual([
    ['fire postMessage', { msgId: 'Action_Save_Resp', args: { success: false, result: 'loadfailed' } }],
    ['close'],
  ]);
});

// The answer "saveas" puts `_new` before the last dot, so "a.odt" becomes "a_new.odt". "cancel"
// has no branch in `onAnswer` and must leave the log empty.
test.each([
  ['discard', ['sendMessage', 'closedocument']],
  ['overwrite', ['sendMessage', 'savetostorage force=1']],
  ['saveas', ['saveAs', 'a_new.odt']],
  ['cancel', undefined],
])('a conflict in storage is settled by the answer "%s"', (answer, expected) => {
  const { receive, dialogs, takeLog } = openTestSession();
  receive('error: cmd=storage kind=documentconflict');
  expect(dialogs[0]!.options.buttons!.map(({ label }) => label)).toEqual([
    'Discard',
    'Overwrite',
    'Save to new file',
    'Cancel',
  ]);
  // Drops what opening the dialog logged, so that only the effect of the answer is compared.
  takeLog();
  answerDialog(answer);
  expect(takeLog()).toEqual(expected ? [expected] : []);
});

test('who can only read is not asked about a conflict', () => {
  const { receive, map, dialogs, takeLog } = openTestSession();
  // `askAboutConflict` then returns before it opens a dialog, yet the message still counts as
  // consumed and does not reach the layer.
  map.isPermissionReadOnly = () => true;
  receive('error: cmd=storage kind=documentconflict');
  expect(dialogs).toEqual([]);
  expect(takeLog()).not.toContainEqual(['deliver', expect.anything()]);
});

const cancelled = ['fire postMessage', { msgId: 'UI_Cancel_Password' }];

// Refusing "to-modify" loads the document with an empty password, for viewing only. The other two
// load nothing and tell the host page.
test.each([
  ['passwordrequired:to-view', 'Document requires password to view.', cancelled],
  [
    'passwordrequired:to-modify',
    'Document requires password to modify. Hit Cancel to open in view-only mode.',
    ['loadDocument'],
  ],
  ['wrongpassword', 'Wrong password provided. Please try again.', cancelled],
])('"%s" asks for a password, which may be refused', (kind, text, onCancel) => {
  const { receive, map, dialogs, takeLog } = openTestSession({ hasLayer: false });
  receive(`error: cmd=load kind=${kind}`);
  expect(takeLog()).toEqual([['hideBusy'], ['close']]);
  expect(dialogs[0]!.options.message).toBe(text);
  answerDialog('ok', 'secret');
  expect(map.docPassword).toBe('secret');
  expect(takeLog()).toEqual([['loadDocument']]);

  // The second round types a password and then cancels: the typed text must not be stored,
  // whatever `docPassword` held before.
  receive(`error: cmd=load kind=${kind}`);
  takeLog();
  answerDialog('cancel', 'typed');
  expect(takeLog('hideBusy')).toEqual([onCancel]);
  expect(map.docPassword).not.toBe('typed');
});

test('Escape in the password prompt cancels it', () => {
  const { receive, dialogs, takeLog } = openTestSession({ hasLayer: false });
  receive('error: cmd=load kind=passwordrequired:to-view');
  // Stands for the Escape key: the event reaches the `cancel` listener without any answer being
  // given.
  dialogs[0]!.element.dispatchEvent(new Event('cancel'));
  expect(takeLog()).toContainEqual(cancelled);
});

test('a document that is still being unloaded is tried again until the retries are used up', () => {
  const { map, receive, takeLog } = openTestSession({ hasLayer: false });
  const message = 'error: cmd=load kind=docunloading';
  receive(message);
  expect(takeLog()).toEqual([['hideBusy'], ['close'], ['deliver', message]]);
  // With this count `retryAfterUnloading` refuses, so the message is consumed and no longer
  // delivered to the layer.
  map.connection.reconnectCount = 10;
  receive(message);
  expect(takeLog('hideBusy', 'fire error')).toEqual([['close']]);
});
