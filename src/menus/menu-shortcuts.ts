import { isMac } from '../map/browser-keys';

/** The keys that stand beside entries. They only tell: `src/map/shortcuts.ts` and the core carry them out. */
export const shortcuts = {
  SAVE: 'Ctrl + S',
  UNDO: 'Ctrl + Z',
  REDO: 'Ctrl + Y',
  PRINT: 'Ctrl + P',
  CUT: 'Ctrl + X',
  COPY: 'Ctrl + C',
  PASTE: 'Ctrl + V',
  PASTE_SPECIAL: 'Ctrl + Shift + Alt + V',
  SELECT_ALL: 'Ctrl + A',
  COMMENT: 'Ctrl + Alt + C',
  FOOTNOTE: 'Ctrl + Alt + F',
  ENDNOTE: 'Ctrl + Alt + D',
  BOLD: 'Ctrl + B',
  ITALIC: 'Ctrl + I',
  UNDERLINE: 'Ctrl + U',
  DOUBLE_UNDERLINE: 'Ctrl + D',
  STRIKETHROUGH: 'Ctrl + Alt + 5',
  SUPERSCRIPT: 'Ctrl + Shift + P',
  SUBSCRIPT: 'Ctrl + Shift + B',
  LEFT: 'Ctrl + L',
  CENTERED: 'Ctrl + E',
  RIGHT: 'Ctrl + R',
  JUSTIFIED: 'Ctrl + J',
  KEYBOARD_SHORTCUTS: 'Ctrl + Shift + ?',
} as const;

export type ShortcutName = keyof typeof shortcuts;

/** What the keys are called on keyboards that don't have the English names, by the start of the language's code. */
const keyNames: [language: RegExp, names: Record<string, string>][] = [
  [/^(de|dsb|hsb)/, { Ctrl: 'Strg' }],
  [/^es/, { Shift: 'Mayús' }],
  [/^fr/, { Shift: 'Maj' }],
  [/^it/, { Shift: 'Maiusc' }],
  [/^lt/, { Ctrl: 'Vald' }],
  [/^sl/, { Ctrl: 'Krmilka', Alt: 'izmenjalka', Shift: 'dvigalka' }],
];

function findKeyNames(language: string): Record<string, string> | undefined {
  return keyNames.find(([fitting]) => fitting.test(language))?.[1];
}

const macKeyNames: Record<string, string> = { Ctrl: '⌘', Alt: '⌥' };

/** Texts call the keys as on PCs, in English or as on the user's keyboard. */
export function nameMacKeys(text: string, language: string): string {
  const names = findKeyNames(language);
  return Object.entries(macKeyNames).reduce(
    (result, [key, sign]) =>
      result.replaceAll(new RegExp(String.raw`\b(${key}|${names?.[key] ?? key})\b`, 'g'), sign),
    text,
  );
}

/** The keys as they are called on the user's keyboard. `language` is a code such as "de-AT". */
export function nameKeys(shortcut: string, language: string): string {
  const names = isMac() ? macKeyNames : findKeyNames(language);
  return shortcut
    .split(' + ')
    .map((key) => names?.[key] ?? key)
    .join(' + ');
}
