/*
 * Checks how shortcuts are named for a language's keyboard, and how such names in texts become Mac
 * signs.
 */
import { expect, test } from 'vitest';
import { nameKeys, nameMacKeys } from './menu-shortcuts';

// Unlisted languages and an empty code keep the English names.
test.each([
  ['de-AT', 'Strg + Shift + Alt + V'],
  ['lt', 'Vald + Shift + Alt + V'],
  ['sl', 'Krmilka + dvigalka + izmenjalka + V'],
  ['fr', 'Ctrl + Maj + Alt + V'],
  ['pl', 'Ctrl + Shift + Alt + V'],
  ['', 'Ctrl + Shift + Alt + V'],
])('on keyboards for "%s", one presses %s', (language, keys) => {
  expect(nameKeys('Ctrl + Shift + Alt + V', language)).toBe(keys);
});

test.each([
  ['de-AT', 'Strg+Alt+K'],
  ['sl', 'Krmilka+izmenjalka+K'],
  ['pl', 'Ctrl+Alt+K'],
])('in "%s", Macs have other signs for %s', (language, keys) => {
  expect(nameMacKeys(keys, language)).toBe('⌘+⌥+K');
});
