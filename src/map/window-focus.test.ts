/*
 * Checks which window gets the keyboard and when the caret is held, by firing events at a test map
 * and at the window and then reading the map's answers.
 */
import { expect, test, vi } from 'vitest';
import { createTestMap } from './test-map';
import { giveLayer } from '../channel/test-layer';

test('a window of the core has the keyboard until the document takes it back', () => {
  const { map } = createTestMap();
  const dialog = { focus: vi.fn(), isFormulaBar: (id: number) => id === 3 };
  map.fire('searchstart');
  expect(map.isSearching()).toBe(true);
  // The id comes as a string, but `isFormulaBar` compares with `===`, so the last answer below is
  // true only if '3' became a number on the way.
  map.fire('changefocuswidget', { winId: '3', dialog });
  expect([map.getWinId(), map.editorHasFocus(), map.formulaBarHasFocus()]).toEqual([3, false, true]);
  expect(map.isSearching()).toBe(false);

  // The page lost the keyboard and has it again.
  window.dispatchEvent(new Event('focus'));
  expect(dialog.focus).toHaveBeenCalledWith(3);
  map.fire('changefocuswidget', { winId: 0 });
  expect([map.editorHasFocus(), map.formulaBarHasFocus()]).toEqual([true, false]);
});

test('while text input is off, the caret stays as it is, or hidden', () => {
  const { map } = createTestMap();
  const updateCaret = vi.fn();
  giveLayer(map, { ownCaret: { update: updateCaret } });
  map.disableTextInput();
  expect(map.isCaretHeld).toBe(true);
  map.enableTextInput();
  expect(map.isCaretHeld).toBe(false);
  // Exactly once: switching off must leave the caret alone, and only switching back on updates it.
  expect(updateCaret).toHaveBeenCalledExactlyOnceWith({ keepsView: true });
});

test.each(['input', 'button'])(
  'who is at an %s of a dialog stays there when the page or the connection comes back',
  (name) => {
    const { map } = createTestMap();
    const dialog = document.body.appendChild(document.createElement('div'));
    dialog.role = 'dialog';
    const control = dialog.appendChild(document.createElement(name));
    control.focus();
    window.dispatchEvent(new Event('focus'));
    map.fire('docloaded', { status: true });
    expect(document.activeElement).toBe(control);
    // With the focused control gone, `document.activeElement` falls back to the body, so nothing
    // keeps the keyboard from the document any more.
    dialog.remove();
    window.dispatchEvent(new Event('focus'));
    expect(map.hasFocus()).toBe(true);
  },
);
