/*
 * Types two keys before the document is loaded, one at the body and one in the map, and checks
 * that both reach the core in order, after `docloaded` and not before.
 */
import { expect, test } from 'vitest';
import { openTestDocument } from '../document/test-document';
import { handOverEarlyInput } from './early-input';

test('what one types into a document in sight is written, although its bars are still being made', () => {
  const { map, socket } = openTestDocument();
  window.focus();
  handOverEarlyInput(map);
  const press = (target: Element, key: string): void => {
    target.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  };
  press(document.body, 'a');
  // The window has got the focus.
  press(map.getContainer(), 'b');
  expect(socket.take()).toEqual([]);
  // `repeatKey` drops a key unless its target has the focus, so the field must have it before
  // `docloaded` is fired.
  map.textInput.enable();
  map.focus(true);
  map.fire('docloaded', { status: true });
  const typed = socket.take().filter((message) => String(message).startsWith('textinput'));
  expect(typed).toEqual(['textinput id=0 text=a', 'textinput id=0 text=b']);
});
