/** The core's own key codes, as far as we need them. */
export const Key = {
  down: 1024,
  up: 1025,
  left: 1026,
  right: 1027,
  home: 1028,
  end: 1029,
  pageUp: 1030,
  pageDown: 1031,
  f2: 769,
  enter: 1280,
  escape: 1281,
  tab: 1282,
  backspace: 1283,
  space: 1284,
  delete: 1286,
  hyphen: 1288,
  paste: 1299,
  contextMenu: 1305,
} as const;

/** Of a letter from A to Z. */
export function letterKey(letter: string): number {
  return 512 + letter.charCodeAt(0) - 65;
}

/** Of a digit from 0 to 9. */
export function digitKey(digit: number): number {
  return 256 + digit;
}

/** Added to a key's code while the modifier is held. */
export const Modifier = { shift: 4096, control: 8192, alt: 16384 } as const;

export interface PressedKey {
  code: number;
  withControl: boolean;
  withShift: boolean;
}

export function parseKey(codeWithModifiers: number): PressedKey {
  return {
    code: codeWithModifiers & 0xfff,
    withControl: (codeWithModifiers & Modifier.control) !== 0,
    withShift: (codeWithModifiers & Modifier.shift) !== 0,
  };
}
