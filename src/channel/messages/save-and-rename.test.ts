/*
 * Runs saveas, renamefile and warning messages through the real handlers and checks two things:
 * the address options left on the map, and the ordered log of calls and events. A save and a
 * joined warning take the same path to the new document, while a rename stops after the address.
 * nameOfCopy is checked by itself, without a session.
 */
import { expect, test } from 'vitest';
import { nameOfCopy } from './conflict-dialog';
import { answerDialog, openTestSession } from './test-session';

// A plus in the query is read as a space, a missing lifetime becomes '0', and the fragment must
// not leak into the token.
test.each([
  ['', {}],
  ['?access_token=a+b&access_token_ttl=7', { access_token: 'a b', access_token_ttl: '7' }],
  ['?x=1&access_token=t#top', { access_token: 't', access_token_ttl: '0' }],
])('a save under another name with the query "%s" opens the new document for editing', (query, docParams) => {
  const { receive, map, takeLog } = openTestSession();
  // Starting from 'view' proves that the 'edit' expected below comes from the handler.
  map.options.permission = 'view';
  // "50%.odt" is no valid percent encoding, so the name has to come through unchanged instead of
  // throwing.
  receive(`saveas: url=http://h/b%20c.odt${query} filename=50%.odt`);
  expect(map.options).toMatchObject({
    doc: 'http://h/b%20c.odt',
    previousWopiSrc: 'a',
    wopiSrc: 'http%3A%2F%2Fh%2Fb%2520c.odt',
    docParams,
    permission: 'edit',
  });
  expect(wopiSrc).toBe(map.options.wopiSrc);
  expect(takeLog('deliver')).toEqual([
    ['hideBusy'],
    ['fire postMessage', { msgId: 'Action_Save_Resp', args: { success: true, fileName: '50%.odt' } }],
    ['close'],
    ['loadDocument'],
    ['sendInitVYNCommands'],
  ]);
});

test('a rename changes the address and leaves the reload to the core', () => {
  const { receive, map, takeLog } = openTestSession();
  // The token is not taken over here, and the file name goes to the host still encoded.
  receive('renamefile: url=http://h/b.odt?access_token=t filename=b%20c.odt');
  expect(map.options).toMatchObject({ doc: 'http://h/b.odt', docParams: {} });
  expect(takeLog('deliver')).toEqual([
    ['hideBusy'],
    ['fire postMessage', { msgId: 'File_Rename', args: { NewName: 'b%20c.odt' } }],
  ]);
});

test("another user's new document is joined only on request", () => {
  const { receive, dialogs, takeLog } = openTestSession();
  const warning = 'warn: saveas: url=http://h/b.odt filename=b%20c.odt username=Ann%20%3Cb%3E';
  receive(warning);
  expect(dialogs[0]!.options.message).toBe('Ann <b> saved this document as b c.odt. Do you want to join?');
  answerDialog('stay');
  expect(takeLog('deliver')).toEqual([]);
  receive(warning);
  answerDialog('join');
  expect(takeLog()).toContainEqual(['loadDocument']);
});

test.each([
  ['Report.odt', 'Report_new.odt'],
  ['a.b.c', 'a.b_new.c'],
  ['Report', 'Report_new'],
])('a new name for %s is %s', (oldName, newName) => {
  expect(nameOfCopy(oldName)).toBe(newName);
});
