/*
 * Types into `TextInput` on a test map and compares the messages that reach the socket. Most tests
 * start alike: `docloaded` makes the map ready, and a first `socket.take()` throws away what was
 * sent until then, so that the next one holds only what the typing caused. The last test looks at
 * the focus instead.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ReadyState } from '../channel/transport';
import { Keyboard } from '../map/keyboard-handler';
import { StateChangeHandler } from '../map/state-change-handler';
import { createTestMap } from '../map/test-map';
import { TextInput } from './text-input';

const handlers = [
  { name: 'stateChangeHandler', handler: StateChangeHandler },
  { name: 'keyboard', handler: Keyboard },
] as const;

test('typing, deleting and breaking lines reach the core at once and in order', async () => {
  const { map, socket } = createTestMap({}, { TextInput });
  map.fire('docloaded', { status: true });
  socket.take();
  await userEvent.keyboard('Ä b{Enter}{Shift>}{Enter}{/Shift}{Backspace}{Delete}');
  // One message for each key, with text percent-encoded as UTF-8, hence two bytes for `Ä`. Enter
  // goes as a key rather than as text, and Shift changes only its `key` value. Backspace counts
  // before the cursor, Delete after it.
  expect(socket.take()).toEqual([
    'textinput id=0 text=%C3%84',
    'textinput id=0 text=%20',
    'textinput id=0 text=b',
    'key type=input char=13 key=1280\n',
    'key type=input char=13 key=5376\n',
    'removetextcontext id=0 before=1 after=0',
    'removetextcontext id=0 before=0 after=1',
  ]);
});

test.each([
  ['was lost', false],
  ['was closed by a user who then stayed', true],
])(
  'nothing is taken while a connection is away that %s, and typing brings it back',
  async (_why, isActive) => {
    const { map, socket } = createTestMap({}, { TextInput });
    map.fire('docloaded', { status: true });
    map.connection.active = isActive;
    socket.close();
    socket.take();
    await userEvent.keyboard('lost');
    expect(socket.take()).toEqual([]);
    // The letters must not wait in the field either; at most blanks may be left.
    expect(map._textInput.activeElement().value.trim()).toBe('');
    // Four letters were typed, yet they ask for the connection only once.
    expect(socket.attempts).toBe(1);

    // Plays the part of a connection that has come back, with the document loaded again.
    socket.socket.readyState = ReadyState.open;
    map.fire('docloaded', { status: true });
    socket.take();
    await userEvent.keyboard('x');
    // Only the new letter: what was typed in between is not sent later.
    expect(socket.take()).toEqual(['textinput id=0 text=x']);
  },
);

test('text of an input method is sent once, when the user has chosen, and pasted text line by line', () => {
  const { map, socket } = createTestMap({}, { TextInput });
  map.fire('docloaded', { status: true });
  socket.take();
  const field = map._textInput.activeElement();
  field.dispatchEvent(new CompositionEvent('compositionstart'));
  field.dispatchEvent(new InputEvent('beforeinput', { data: 'ni', inputType: 'insertCompositionText' }));
  // Safari tells of the chosen text twice.
  field.dispatchEvent(new InputEvent('beforeinput', { data: '你', inputType: 'insertFromComposition' }));
  // Neither the unfinished `ni` nor the chosen text is sent before the composition ends.
  expect(socket.take()).toEqual([]);
  field.dispatchEvent(new CompositionEvent('compositionend', { data: '你' }));
  field.dispatchEvent(new InputEvent('beforeinput', { data: 'a\r\nb', inputType: 'insertFromPaste' }));
  // The chosen character appears once, as three bytes of UTF-8. The pair `\r\n` in the pasted text
  // makes one Enter, not two.
  expect(socket.take()).toEqual([
    'textinput id=0 text=%E4%BD%A0',
    'textinput id=0 text=a',
    'key type=input char=13 key=1280\n',
    'textinput id=0 text=b',
  ]);
});

test('what is typed into a window of the core goes to that window', async () => {
  const { map, socket } = createTestMap({}, { TextInput });
  map.fire('docloaded', { status: true });
  map.fire('changefocuswidget', { winId: '3', acceptInput: true });
  socket.take();
  await userEvent.keyboard('a{Enter}{Delete}');
  // The id is now 3 in every message, and Enter goes out as `windowkey` instead of `key`.
  expect(socket.take()).toEqual([
    'textinput id=3 text=a',
    'windowkey id=3 type=input char=13 key=1280\n',
    'removetextcontext id=3 before=0 after=1',
  ]);
});

test('the keyboard follows the permission, and who may edit types wherever the Tab key led', () => {
  const { map } = createTestMap({ permission: 'view' }, { TextInput, handlers: [...handlers] });
  const [container, field] = [map.getContainer(), map._textInput.activeElement()];
  map.focus();
  expect(document.activeElement).toBe(container);
  map.options.permission = 'edit';
  map.fire('updatepermission', { perm: 'edit' });
  expect(document.activeElement).toBe(field);
  // Leaves the field and enters the container, as the Tab key might. With the permission to edit,
  // the focus must go on to the field.
  field.blur();
  container.focus();
  expect(document.activeElement).toBe(field);
  map.options.permission = 'readonly';
  map.fire('updatepermission', { perm: 'readonly' });
  expect(document.activeElement).toBe(container);
});
