import { enumerate, VYNKey, VYNModifier } from '../channel/key-codes';

// The browser's `keyCode` is old, but it alone tells the key that a shortcut means on every keyboard: with Russian
// letters, Ctrl+Z still has the code of Z, while `key` says "я", and `code` only knows places on an English keyboard.

/** The browser's codes by the names of the keys. */
export const keyCodes = Object.freeze({
  ...enumerate(8, 'BACKSPACE TAB'),
  enter: 13,
  ESCAPE: 27,
  ...enumerate(16, 'SHIFT CTRL ALT PAUSE CAPSLOCK'),
  ...enumerate(32, 'SPACE pageUp pageDown END HOME LEFT UP RIGHT DOWN'),
  ...enumerate(45, 'INSERT DELETE'),
  ...enumerate(48, 'NUM0 NUM1 NUM2 NUM3 NUM4 NUM5 NUM6 NUM7 NUM8 NUM9'),
  ...enumerate(65, 'A B C D E F G H I J K L M N O P Q R S T U V W X Y Z'),
  // On a Mac, the first and the last are the command keys on the left and on the right.
  ...enumerate(91, 'LEFTWINDOWKEY RIGHTWINDOWKEY SELECTKEY'),
  ...enumerate(106, 'MULTIPLY ADD'),
  ...enumerate(110, 'DECIMAL DIVIDE'),
  ...enumerate(112, 'F1 F2 F3 F4 F5 F6 F7 F8 F9 F10 F11'),
  ...enumerate(144, 'NUMLOCK SCROLLLOCK'),
  ...enumerate(186, 'SEMICOLON EQUAL COMMA SUBTRACT PERIOD FORWARDSLASH GRAVEACCENT'),
  ...enumerate(219, 'OPENBRACKET BACKSLASH CLOSEBRACKET SINGLEQUOTE'),
});

/** Held for other keys and for clicks. Alone, they do nothing. */
export const modifierKeys = new Set(['Shift', 'Control', 'Alt', 'AltGraph', 'Meta']);

/** The core's keys in the order of the browser's codes, from the given one on. */
const coreKeys: [firstKeyCode: number, names: string][] = [
  [8, 'BACKSPACE TAB'],
  [13, 'RETURN'],
  [27, 'ESCAPE'],
  [32, 'SPACE PAGEUP PAGEDOWN END HOME LEFT UP RIGHT DOWN'],
  [45, 'INSERT DELETE'],
  [48, 'NUM0 NUM1 NUM2 NUM3 NUM4 NUM5 NUM6 NUM7 NUM8 NUM9'],
  [65, 'A B C D E F G H I J K L M N O P Q R S T U V W X Y Z'],
  [96, 'NUM0 NUM1 NUM2 NUM3 NUM4 NUM5 NUM6 NUM7 NUM8 NUM9'],
  [106, 'MULTIPLY ADD'],
  [109, 'SUBTRACT DECIMAL DIVIDE F1 F2 F3 F4 F5 F6 F7 F8 F9 F10 F11'],
  [144, 'NUMLOCK SCROLLLOCK'],
  [186, 'SEMICOLON EQUAL COMMA SUBTRACT'],
  // Firefox has codes of its own for these.
  [59, 'SEMICOLON'],
  [61, 'EQUAL'],
  [173, 'SUBTRACT'],
];

const keymap = new Map(
  coreKeys.flatMap(([first, names]) =>
    names.split(' ').map((name, index) => [first + index, VYNKey[name as keyof typeof VYNKey]] as const),
  ),
);

/** The core's code for the browser's; keys that the core has no code for keep the browser's. */
export function toCoreKey(keyCode: number): number {
  return keymap.get(keyCode) ?? keyCode;
}

/** The held modifiers in the core's bits. The command key of a Mac counts as Ctrl. */
export function modifiersOf(event: KeyboardEvent): number {
  return (
    (event.shiftKey ? VYNModifier.SHIFT : 0) |
    (event.ctrlKey || event.metaKey ? VYNModifier.CTRL : 0) |
    (event.altKey ? VYNModifier.ALT : 0)
  );
}

/** An input method or an on-screen keyboard takes this key; its text comes by another way. */
export function isForInputMethod(event: KeyboardEvent): boolean {
  // Safari ends a composition first and tells of the key that ended it afterwards, with this code.
  return event.isComposing || event.keyCode === 229;
}

/** With these, browsers load the page anew. */
export function isReload({ keyCode, ctrlKey, metaKey }: KeyboardEvent): boolean {
  return keyCode === keyCodes.F5 || (keyCode === keyCodes.R && (ctrlKey || metaKey));
}

export function isMac(): boolean {
  return Boolean(globalThis.ThisIsTheiOSApp) || navigator.userAgent.includes('Mac');
}

/** Some browsers report AltGr as Ctrl and Alt. */
export function writesText({ key, ctrlKey, altKey, metaKey }: KeyboardEvent): boolean {
  return key.length === 1 && !metaKey && (!ctrlKey || altKey);
}
