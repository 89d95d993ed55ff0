/*
 * Presses one control at a time, then tabs to it, and checks where typing would go: to the
 * document, to the control, or letters alone to the document. followKeyboard must listen before
 * the first press, since the answers rest on what it records.
 */
import { beforeAll, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { followKeyboard, isControlFocused, leadsBack } from './control-focus';
import type { DocumentMap } from './map';

/**
 * It stays empty, so no control counts as lying inside the map.
 */
const container = document.createElement('div');
const map = {
  hasFocus: () => document.activeElement?.id === 'document',
  getContainer: () => container,
} as unknown as DocumentMap;

beforeAll(followKeyboard);

const outcomes = {
  document: 'what one types is for the document',
  letters: 'one is at the control, and writes in the document',
  control: 'one is at the control',
};

const outcome = (): string => {
  if (!isControlFocused(map)) return outcomes.document;
  return outcomes[leadsBack(new KeyboardEvent('keydown', { key: 'a' })) ? 'letters' : 'control'];
};

// The tab does take the focus when pressed, yet the outcome is the document, because a press
// leaves reached at null.
test.each<[html: string, afterPress: keyof typeof outcomes, afterTab: keyof typeof outcomes]>([
  ['<button>Bold</button>', 'document', 'control'],
  ['<div tabindex="0">A tab</div>', 'document', 'control'],
  ['<select><option>Heading</select>', 'letters', 'control'],
  ['<article class="mivo-annotation" tabindex="0">Why?</article>', 'letters', 'control'],
  ['<div role="dialog"><select><option>One</select></div>', 'control', 'control'],
  ['<input type="checkbox">', 'document', 'control'],
  ['<input>', 'control', 'control'],
  ['<div role="dialog"><button>OK</button></div>', 'control', 'control'],
  ['<div role="listbox"><div role="option" tabindex="0">One</div></div>', 'control', 'control'],
])('after a press or the Tab key at %s: %s, %s', async (html, afterPress, afterTab) => {
  document.body.innerHTML = `<textarea id="document"></textarea><section id="place">${html}</section>`;
  const control = document.querySelector<HTMLElement>('#place :is(button, input, select, [tabindex])')!;
  document.getElementById('document')!.focus();
  const takesFocus = control.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
  // A dispatched event moves no focus by itself, so this imitates the browser; a prevented press
  // leaves the focus where it was.
  if (takesFocus) control.focus();
  control.dispatchEvent(new MouseEvent('mouseup', { bubbles: true }));
  expect(outcome()).toBe(outcomes[afterPress]);
  // One has been in another window, or the list has come anew.
  document.activeElement!.dispatchEvent(new FocusEvent('focusin', { bubbles: true }));
  // That focusin has no relatedTarget, so what was clicked still counts as clicked, not as
  // reached.
  expect(outcome()).toBe(outcomes[afterPress]);
  document.getElementById('document')!.focus();
  await userEvent.keyboard('{Tab}');
  expect(outcome()).toBe(outcomes[afterTab]);
});

test('where nothing has the keyboard, one writes in the document', async () => {
  (document.activeElement as HTMLElement).blur();
  // With the body active, the key sets reached to the window, which is no element and so never
  // matches the active one.
  await userEvent.keyboard('a');
  expect(outcome()).toBe(outcomes.document);
});
