import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ReadyState } from '../channel/transport';
import { createTestMap } from '../map/test-map';
import { TextInput } from './text-input';

test('typing, deleting and moving reach the core at once and in order', async () => {
  const { map, socket } = createTestMap({}, { TextInput });
  map.fire('docloaded', { status: true });
  socket.take();
  await userEvent.keyboard('Ä b{Enter}{Backspace}{Delete}{Shift>}{ArrowLeft}{/Shift}{Control>}z{/Control}');
  expect(socket.take()).toEqual([
    'textinput id=0 text=%C3%84',
    'textinput id=0 text=%20',
    'textinput id=0 text=b',
    'key type=input char=13 key=1280\n',
    'key type=up char=13 key=1280\n',
    'removetextcontext id=0 before=1 after=0',
    'removetextcontext id=0 before=0 after=1',
    'key type=input char=0 key=5122\n',
    'key type=up char=0 key=5122\n',
    'vyn .vyn:Undo',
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
    expect(map._textInput.activeElement().value).toBe('');
    expect(socket.attempts).toBe(1);

    socket.socket.readyState = ReadyState.open;
    map.fire('docloaded', { status: true });
    socket.take();
    await userEvent.keyboard('x');
    expect(socket.take()).toEqual(['textinput id=0 text=x']);
  },
);

test('text of an input method is sent when the user has chosen, pasted text line by line', () => {
  const { map, socket } = createTestMap({}, { TextInput });
  map.fire('docloaded', { status: true });
  socket.take();
  const field = map._textInput.activeElement();
  field.dispatchEvent(new InputEvent('beforeinput', { data: 'ni', inputType: 'insertCompositionText' }));
  expect(socket.take()).toEqual([]);
  field.dispatchEvent(new CompositionEvent('compositionend', { data: '你' }));
  field.dispatchEvent(new InputEvent('beforeinput', { data: 'a\r\nb', inputType: 'insertFromPaste' }));
  expect(socket.take()).toEqual([
    'textinput id=0 text=%E4%BD%A0',
    'textinput id=0 text=a',
    'key type=input char=13 key=1280\n',
    'key type=up char=13 key=1280\n',
    'textinput id=0 text=b',
  ]);
});

test('who may only read types nothing and scrolls with the keyboard', () => {
  const { map } = createTestMap({ permission: 'view' }, { TextInput });
  map.fire('docloaded', { status: true });
  expect(document.activeElement).toBe(map.getContainer());
});
