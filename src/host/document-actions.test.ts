/*
 * Runs the document actions on a plain object in place of a real map: the methods are mixed into
 * it and find their state and spies through `this`. What they would send to the server lands in
 * sendMessage, and sent() lists it in order. The state starts out connected and allowed, and each
 * test changes just what it is about.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { DocumentMap } from '../map/map';
import { documentActionFeatures } from './document-actions';

const sendMessage = vi.fn();
let map: DocumentMap;

beforeEach(() => {
  // This spy outlives a test, unlike those on the map, which are made anew.
  sendMessage.mockClear();
  vi.stubGlobal('app', { ...app, socket: { sendMessage } });
  map = Object.assign(
    {
      showBusy: vi.fn(),
      hideBusy: vi.fn(),
      fire: vi.fn(),
      connection: { fatal: false, active: true },
      wopi: {},
      isAway: false,
    },
    documentActionFeatures,
  ) as unknown as DocumentMap;
});
afterEach(() => vi.unstubAllGlobals());

const sent = (): unknown[] => sendMessage.mock.calls.map(([message]) => message);

test('names can not break the messages, and nothing happens without one', () => {
  map.saveAs('');
  map.renameFile('');
  expect(map.showBusy).not.toHaveBeenCalled();
  map.saveAs('new name.odt');
  // Checked before renameFile, which shows a busy notice of its own.
  expect(map.showBusy).toHaveBeenCalledExactlyOnceWith('Saving...');
  map.renameFile('a b.odt');
  map.downloadAs('a b.pdf', 'pdf');
  // Spaces part the fields of a message, so one within a name goes out as %20.
  expect(sent()).toEqual([
    'saveas url=wopi:new%20name.odt format= options=',
    'renamefile filename=a%20b.odt',
    'downloadas name=a%20b.pdf id=export format=pdf options=',
  ]);
});

// The second state replaces the whole connection. It has no `fatal`, so downloadAs still gets as
// far as the check for being away.
test.each([
  ['the document', { isAway: true }],
  ['the user', { connection: { active: false } }],
])('while %s is away, nobody hears that a copy is being saved, or waits for it', (_who, state) => {
  Object.assign(map, state);
  map.saveAs('new name.odt');
  expect(map.fire).toHaveBeenCalledWith('postMessage', {
    msgId: 'Action_Save_Resp',
    args: { success: false },
  });
  map.downloadAs('a b.pdf', 'pdf');
  expect(sent()).toEqual([]);
  expect(map.showBusy).not.toHaveBeenCalled();
  // Once for the copy and once for the download.
  expect(map.hideBusy).toHaveBeenCalledTimes(2);
  expect(map.fire).toHaveBeenCalledWith('outagereminder', { isAside: true });
});

test('what the host refuses is not asked for, but slides are still shown', () => {
  Object.assign(map.wopi, { DisablePrint: true, DisableExport: true });
  map.print();
  map.downloadAs('a.odt', 'odt');
  expect(sent()).toEqual([]);
  // print() ends in downloadAs with the id "print", so both refusals take the same way out.
  expect(map.hideBusy).toHaveBeenCalledTimes(2);
  map.downloadAs('slides.svg', 'svg', 'slideshow');
  // After a fatal error downloadAs returns at once, so the second request for slides adds no
  // message.
  map.connection.fatal = true;
  map.downloadAs('slides.svg', 'svg', 'slideshow');
  expect(sent()).toEqual(['downloadas name=slides.svg id=slideshow format=svg options=']);
});

test('the phone apps print themselves', () => {
  const postMobileMessage = vi.fn();
  vi.stubGlobal('postMobileMessage', postMobileMessage);
  vi.stubGlobal('ThisIsTheAndroidApp', true);
  map.print();
  expect(postMobileMessage).toHaveBeenCalledExactlyOnceWith('PRINT');
  expect(sent()).toEqual([]);
});

test('a link is edited in the dialog that makes links', () => {
  // The dialog opens after a delay, so the fake clock must be in place before the command is
  // redirected.
  vi.useFakeTimers();
  map.showHyperlinkDialog = vi.fn();
  expect(map.messageNeedsToBeRedirected('.vyn:Bold')).toBe(false);
  expect(map.messageNeedsToBeRedirected('.vyn:EditHyperlink')).toBe(true);
  vi.runAllTimers();
  expect(map.showHyperlinkDialog).toHaveBeenCalledOnce();
  vi.useRealTimers();
});
