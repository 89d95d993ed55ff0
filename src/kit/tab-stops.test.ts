/*
 * Checks in a browser that Tab and Shift+Tab go round inside a form, although a button follows it
 * in the page.
 */
import { userEvent } from 'vitest/browser';
import { expect, test } from 'vitest';
import { keepTabInside } from './tab-stops';

test('the Tab key goes round within an element, and passes over what cannot be used', async () => {
  document.body.innerHTML = `
    <form>
      <input id="first" /><button id="disabled" disabled></button>
      <input type="radio" name="size" id="small" checked /><input type="radio" name="size" id="large" />
    </form>
    <button id="behind"></button>`;
  const form = document.querySelector('form')!;
  keepTabInside(form);
  form.querySelector('input')!.focus();
  const visited: string[] = [];
  // The stops are "first" and "small": the button is disabled, and "large" gives way to the
  // checked radio button of its group.
  for (const keys of ['{Tab}', '{Tab}', '{Shift>}{Tab}{/Shift}', '{Shift>}{Tab}{/Shift}']) {
    await userEvent.keyboard(keys);
    visited.push(document.activeElement!.id);
  }
  expect(visited).toEqual(['small', 'first', 'small', 'first']);
});
