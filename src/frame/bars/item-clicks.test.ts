/*
 * Tests what a click on a toolbar item leads to: a command to the core, a message to the host
 * page, or both. It also covers leaving the document, which tells the host and may end the
 * session. `takeCommands` and `takePosts` collect the two kinds of messages, so a test can show
 * that one went out and the other did not.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { DocumentType } from '../../document/document-layer';
import { bars } from '../../kit/toolbar';
import { openTestBars } from './test-bars';

afterEach(() => vi.unstubAllGlobals());

/**
 * The name stands twice, as command and as argument: `long('BackColor', -1)` gives `vyn
 * .vyn:BackColor {"BackColor":{"type":"long","value":-1}}`.
 */
const long = (name: string, value: number): string =>
  `vyn .vyn:${name} {"${name}":{"type":"long","value":${value}}}`;

// A colon leads to an entry of an item's menu. Without a colour, a click on a colour item sends
// nothing yet; an empty colour means none and is sent as -1. The same item can have another
// command in another kind of document, as `fontcolor` shows.
test.each<[string, DocumentType, string | undefined, string[]]>([
  ['bold', 'text', undefined, ['vyn .vyn:Bold']],
  ['linespacing:spacepara15', 'text', undefined, ['vyn .vyn:SpacePara15']],
  ['centerpara', 'spreadsheet', undefined, ['vyn .vyn:AlignHorizontalCenter']],
  ['justifypara', 'spreadsheet', undefined, ['vyn .vyn:JustifyPara']],
  ['fontcolor', 'text', undefined, []],
  ['fontcolor', 'text', 'FF0000', [long('FontColor', 0xff0000)]],
  ['fontcolor', 'spreadsheet', 'FF0000', [long('Color', 0xff0000)]],
  ['backcolor', 'text', '', [long('BackColor', -1)]],
  ['backcolor', 'drawing', '00FF00', [long('CharBackColor', 0x00ff00)]],
  ['backgroundcolor', 'spreadsheet', '0000FF', [long('BackgroundColor', 0x0000ff)]],
])('%s in a %s, with the colour %s, sends %s', (target, docType, color, expected) => {
  const { takeCommands, click } = openTestBars(docType);
  click(target, color);
  // A colour item that is clicked without a colour opens its palette, which would otherwise stay
  // in the page for the next row.
  document.querySelector<HTMLElement>('.overlay-panel')?.remove();
  expect(takeCommands()).toEqual(expected);
});

test('objects are aligned by the buttons that align text', () => {
  const { map, takeCommands, click } = openTestBars();
  // With this kind of selection, `leftpara` aligns the object instead of the paragraph.
  map.clipboard!.selectionType = 'complex';
  click('leftpara');
  expect(takeCommands()).toEqual(['vyn .vyn:ObjectAlignLeft']);
});

test('who may not edit sends nothing, nor does a disabled item', () => {
  const { map, takeCommands, click, permit } = openTestBars();
  bars.get('editbar')?.disable('bold');
  click('bold');
  permit('readonly');
  // Enabled by hand, the items no longer stop the click themselves, so it is the permission that
  // has to.
  bars.get('editbar')?.enable('italic', 'fontcolor');
  click('italic');
  click('fontcolor', 'FF0000');
  // This call goes past the bar, so the method must check the permission on its own.
  map.toggleCommandState('Bold');
  expect(takeCommands()).toEqual([]);
});

test('the host page hears of saving, and can do it by itself', () => {
  const { map, takeCommands, click, takePosts } = openTestBars();
  click('save');
  // From here on the host saves: the second click is still posted but sends no command, which
  // makes two posts and one command.
  map.leftToHost['UI_Save'] = true;
  click('save');
  expect(takePosts()).toEqual(Array(2).fill('UI_Save {"source":"toolbar"}'));
  expect(takeCommands()).toEqual(['vyn .vyn:Save']);
});

test('a button of the host page is told to it, unless it has a command', () => {
  const { takeCommands, click, takePosts } = openTestBars();
  bars.get('editbar')?.insert('save', [
    { type: 'button', id: 'own', postmessage: true },
    { type: 'button', id: 'other', vyn: '.vyn:Cut' },
  ]);
  click('own');
  click('other');
  expect([takePosts(), takeCommands()]).toEqual([['Clicked_Button {"Id":"own"}'], ['vyn .vyn:Cut']]);
});

test('who closes a sheet in the middle of a cell has modified it', () => {
  const { map, takePosts } = openTestBars();
  // `everModified` is not set here; that a cell is being written is enough for the post to say
  // true.
  Object.assign(map.docLayer!, { sheets: { isWriting: true, finishWriting() {} } });
  map.leftToHost['UI_Close'] = true;
  map.leave();
  expect(takePosts()).toContain('UI_Close {"EverModified":true}');
});

test('closing tells the host page, and ends the session unless the host does that', () => {
  const { map, takePosts } = openTestBars();
  // Left to the host, closing is only announced and the connection goes on. Once this is false,
  // `leave` ends it too. Both times the two messages go out, the deprecated one first.
  map.leftToHost['UI_Close'] = true;
  map.leave();
  expect(map.connection.ended).toBe(false);
  map.leftToHost['UI_Close'] = false;
  map.everModified = true;
  map.leave();
  expect(map.connection.ended).toBe(true);
  expect(takePosts()).toEqual([
    'close {"EverModified":false,"Deprecated":true}',
    'UI_Close {"EverModified":false}',
    'close {"EverModified":true,"Deprecated":true}',
    'UI_Close {"EverModified":true}',
  ]);
});
