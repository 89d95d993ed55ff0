/*
 * Checks the helpers one by one, mostly with tables of input and expected result. Only the
 * addresses of resources depend on globals of the page, which that test stubs and `afterEach`
 * restores.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { Rectangle } from './geometry';
import { QOUtil } from './qo-util';

afterEach(() => vi.unstubAllGlobals());

// The colour's index is the id plus one, modulo nine: -1 gives 0, and 8 gives 9, which wraps to 0
// again.
test.each([
  [-1, '#c69200'],
  [0, '#0646a2'],
  [4, '#008080'],
  [8, '#c69200'],
])('view %i is coloured %s', (viewId, color) => {
  expect(QOUtil.rgbToHex(QOUtil.getViewIdColor(viewId))).toBe(color);
});

test('writes colours with six digits', () => {
  // Short numbers are padded in front, and of longer ones only the last six digits stay.
  expect([255, 0x1234567].map(QOUtil.rgbToHex)).toEqual(['#0000ff', '#234567']);
});

// The first rectangle starts at 10, where the square ends, so the shared width is 0 and the answer
// null. The second starts at 9 and shares one unit each way.
test.each<[Rectangle, Rectangle | null]>([
  [[10, 0, 10, 10], null],
  [
    [9, 9, 10, 10],
    [9, 9, 1, 1],
  ],
  [
    [2, 3, 4, 5],
    [2, 3, 4, 5],
  ],
])('the square of ten shares with %j: %j', (other, shared) => {
  expect(QOUtil.intersectionOf([0, 0, 10, 10], other)).toEqual(shared);
});

test('finds our resources on the server, and beside the page in the phone app', () => {
  vi.stubGlobal('versionPath', 'v1');
  vi.stubGlobal('serviceRoot', '');
  vi.stubGlobal('makeHttpUrl', (path: string) => `http://server${path}`);
  vi.stubGlobal('host', '');
  expect(QOUtil.getImageURL('user.svg')).toBe('images/user.svg');
  // The globals are read at each call, so a host set now already counts for the next address.
  vi.stubGlobal('host', 'ws://server');
  expect(QOUtil.getImageURL('user.svg')).toBe('http://server/browser/v1/images/user.svg');
  expect(QOUtil.getURL('/welcome/welcome.html')).toBe('http://server/browser/v1/welcome/welcome.html');
  expect(QOUtil.getURL('')).toBe('');
});

test.each([
  ['Report.odt', 'Report_new.odt'],
  ['a.b.c', 'a.b_new.c'],
  ['Report', 'Report_new'],
])('a new name for %s is %s', (oldName, newName) => {
  expect(QOUtil.generateNewFileName(oldName, '_new')).toBe(newName);
});

// Without a question mark, a name has no icon if a listed one starts with it: "InsertPage" and the
// empty name fail, while "InsertPageHeaders" is longer than the listed name and passes. With
// arguments, the document type may decide.
test.each([
  ['.vyn:Bold', 'text', true],
  ['.vyn:InsertPageHeader', 'text', false],
  ['.vyn:InsertPageHeaders', 'text', true],
  ['InsertPage', 'text', false],
  ['', 'text', false],
  ['.vyn:Bold?On:bool=true', 'text', false],
  ['.vyn:SpellCheckIgnore?Type:string=Grammar', 'text', true],
  ['.vyn:LanguageStatus?Language:string=Default_LANGUAGE_NONE', 'spreadsheet', true],
  ['.vyn:LanguageStatus?Language:string=Default_LANGUAGE_NONE', 'text', false],
  ['.vyn:LanguageStatus?Language:string=Current_LANGUAGE_NONE', 'text', true],
])('whether "%s" has an icon in a %s document: %s', (command, docType, expected) => {
  expect(QOUtil.existsIconForCommand(command, docType)).toBe(expected);
});

test('searches a widget tree depth first', () => {
  interface Widget {
    id: string;
    type?: string;
    children?: Widget[];
  }
  const deep: Widget = { id: 'deep', type: 'edit' };
  const late: Widget = { id: 'late', type: 'edit' };
  // `deep` lies a level below `late` but in an earlier branch, so a search level by level would
  // find the wrong one.
  const tree: Widget = { id: 'top', children: [{ id: 'box', children: [deep] }, late] };
  expect(QOUtil.findItemWithAttributeRecursive(tree, 'type', 'edit')).toBe(deep);
  expect(QOUtil.findItemWithAttributeRecursive(tree, 'type', 'list')).toBeNull();
});
