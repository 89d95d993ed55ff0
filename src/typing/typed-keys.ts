import { VYNKey, VYNModifier } from '../channel/key-codes';

const { SHIFT } = VYNModifier;
const { SPACE, POINT, SUBTRACT, SEMICOLON, NUM1, NUM5, NUM8 } = VYNKey;
/** The browser's codes, which the core takes for keys that it has no code for. */
const browser = { period: 190, slash: 191, graveAccent: 192 };

/**
 * The core corrects words only when they end with a key. On desktops, the characters that end a word therefore go out
 * as a key that is pressed, and released with this code.
 */
export const releasedKeys: ReadonlyMap<string, number> = new Map([
  [' ', SPACE],
  ['!', SHIFT | NUM1],
  ['"', SHIFT | NUM1],
  ['%', SHIFT | NUM5],
  ["'", browser.graveAccent],
  ['*', SHIFT | NUM8],
  [',', POINT],
  ['-', SUBTRACT],
  ['.', browser.period],
  ['/', browser.slash],
  [':', SHIFT | SEMICOLON],
  [';', SEMICOLON],
  ['?', SHIFT | browser.slash],
  ['_', SHIFT | SUBTRACT],
]);
