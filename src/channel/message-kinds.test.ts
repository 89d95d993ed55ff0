/*
 * Checks how outgoing messages are sorted, using the texts as they are sent. In the first two
 * tables, a row begins with the expected answer, followed by messages that must all get it; in the
 * last, each message stands before the typing that is read from it. Most answers depend on the
 * text alone, but `kindOf` also depends on which windows were noted before.
 */
import { expect, test } from 'vitest';
import { VYNKey, VYNModifier } from './key-codes';
import { kindOf, noteWindow, sidebarRequest, targetOf, typingIn } from './message-kinds';

/**
 * `kindOf` decodes only the first ten bytes of such a message, so `asksignaturestatus` is judged
 * by `asksignatu`.
 */
const bytes = (text: string): ArrayBuffer => new TextEncoder().encode(text).buffer;
/**
 * Modifiers are part of the key: Left with Shift is 1026 | 4096 = 5122.
 */
const press = (key: number, char = 0): string => `key type=input char=${char} key=${key}\n`;

// Many rows hold near misses. `TransformDialog` alone opens a dialog, but with arguments it
// changes the shape. The `id=print` of `downloadas` is no window, as an id counts only right after
// the name. Key 24594 is Ctrl and Alt (24576) plus the browser's 18, which is below the first code
// of the core, so it counts as a release.
test.each([
  [
    'typing',
    'textinput id=0 text=a',
    'removetextcontext id=0 before=1 after=0',
    press(0, 32),
    press(VYNKey.TAB),
  ],
  ['move', press(VYNKey.LEFT | VYNModifier.SHIFT), press(VYNKey.F2), press(VYNKey.A | VYNModifier.CTRL)],
  ['move', 'mouse type=buttondown x=1 y=1 count=1', 'setclientpart part=1', 'vyn .vyn:GoToCell {}'],
  ['format', 'vyn .vyn:Bold', 'vyn .vyn:FontHeight {}', press(VYNKey.B | VYNModifier.CTRL)],
  [
    'change',
    'vyn .vyn:Undo',
    'vyn .vyn:ColorScaleFormat',
    'vyn .vyn:ShowRow',
    'vyn .vyn:SelectBackground',
    'vyn .vyn:FormatCellDialog',
    'vyn .vyn:TransformDialog {"TransformPosX":{"type":"long","value":800}}',
    press(VYNKey.DELETE),
    press(VYNKey.E | VYNModifier.CTRL),
  ],
  [
    'change',
    'paste mimetype=text/html\n<p>',
    bytes('paste mimetype=image/png\n'),
    'dialogevent -1 {"id":"bold"}',
  ],
  ['save', 'save dontTerminateEdit=0 dontSaveIfUnmodified=0'],
  [
    'view',
    'vyn .vyn:Copy',
    'downloadas name=a.pdf id=print format=pdf options=',
    'vyn .vyn:FontDialog',
    'vyn .vyn:TransformDialog',
  ],
  ['window', 'textinput id=5 text=a', 'windowkey id=5 type=input char=97 key=512', 'windowcommand 5 close'],
  ['window', 'dialogevent 5 {"id":"__DIALOG__", "cmd": "close", "data": "null", "type": "dialog"}'],
  [
    'release',
    'key type=up char=0 key=512',
    'key type=input char=0 key=24594',
    'mouse type=move x=1 y=1 count=1 buttons=0',
  ],
  [
    'own',
    'clientvisiblearea x=0',
    'vyn .vyn:SidebarShow',
    sidebarRequest,
    'vyn .vyn:ToolbarMode?Mode:string=Default',
    'useractive',
    bytes('asksignaturestatus\n{"certificates":[]}'),
  ],
  ['typing', 'textinput id=7 text=a', 'windowkey id=7 type=input char=13 key=1280\n'],
  ['move', 'windowmouse id=7 type=buttondown x=1 y=1 count=1', 'windowkey id=7 type=input char=0 key=1026\n'],
])('messages that are: %s', (kind, ...messages) => {
  // `kindOf` reads what is noted here: window 5 is a dialog, while 7 is the line above a sheet,
  // where keys and clicks count as in the document.
  noteWindow(5, false);
  noteWindow(7, true);
  expect(messages.map(kindOf)).toEqual(messages.map(() => kind));
});

// Command names are compared whole: `Insert` names a sheet, while `InsertRowsBefore` is in no
// group and falls back to the caret. Likewise, End moves within reach of the caret, but with Ctrl
// it names the end of the text.
test.each([
  ['seen', 'mouse type=buttondown x=1 y=1 count=1', 'vyn .vyn:SelectRow {"Row":{"type":"long","value":3}}'],
  ['named', 'setclientpart part=1', 'vyn .vyn:Insert {}', press(VYNKey.END | VYNModifier.CTRL)],
  ['aside', 'vyn .vyn:Undo', 'vyn .vyn:EditAnnotation {}'],
  ['caret', 'vyn .vyn:InsertRowsBefore', press(VYNKey.END), 'mouse type=move x=1 y=1 count=1 buttons=0'],
])('messages that are about: %s', (target, ...messages) => {
  expect(messages.map(targetOf)).toEqual(messages.map(() => target));
});

// Tab types a character though it is sent with char=0, and 13 becomes a line break. An arrow key
// has no character, so there is no typing at all, rather than an empty one.
test.each([
  ['textinput id=0 text=%C3%A4%20b', { before: 0, behind: 0, text: 'ä b' }],
  ['removetextcontext id=7 before=2 after=1', { before: 2, behind: 1, text: '' }],
  [press(VYNKey.RETURN, 13), { before: 0, behind: 0, text: '\n' }],
  [press(VYNKey.TAB), { before: 0, behind: 0, text: '\t' }],
  ['windowkey id=7 type=input char=46 key=0', { before: 0, behind: 0, text: '.' }],
  [press(VYNKey.LEFT), undefined],
])('what "%s" types', (message, typing) => {
  expect(typingIn(message)).toEqual(typing);
});
