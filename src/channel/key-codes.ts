/** The names in a text, apart by single blanks. */
type Words<Text extends string> = Text extends `${infer Word} ${infer Rest}` ? Word | Words<Rest> : Text;

/** Gives the names consecutive codes. Several lines read like one. */
export function enumerate<Line extends string>(first: number, ...lines: Line[]): Record<Words<Line>, number> {
  const names = lines.join(' ').split(' ');
  return Object.fromEntries(names.map((name, index) => [name, first + index])) as Record<Words<Line>, number>;
}

/** The core's own codes of keys. It knows them by number, so neither a value nor the order may ever change. */
export const VYNKey = Object.freeze({
  ...enumerate(0x100, 'NUM0 NUM1 NUM2 NUM3 NUM4 NUM5 NUM6 NUM7 NUM8 NUM9'),
  ...enumerate(0x200, 'A B C D E F G H I J K L M N O P Q R S T U V W X Y Z'),
  ...enumerate(
    0x300,
    'F1 F2 F3 F4 F5 F6 F7 F8 F9 F10 F11 F12 F13',
    'F14 F15 F16 F17 F18 F19 F20 F21 F22 F23 F24 F25 F26',
  ),
  ...enumerate(0x400, 'DOWN UP LEFT RIGHT HOME END PAGEUP PAGEDOWN'),
  ...enumerate(
    0x500,
    'RETURN ESCAPE TAB BACKSPACE SPACE INSERT DELETE ADD SUBTRACT MULTIPLY DIVIDE POINT COMMA LESS GREATER EQUAL',
    'OPEN CUT COPY PASTE UNDO REPEAT FIND PROPERTIES FRONT CONTEXTMENU HELP MENU HANGUL_HANJA DECIMAL TILDE',
    'QUOTELEFT CAPSLOCK NUMLOCK SCROLLLOCK BRACKETLEFT BRACKETRIGHT SEMICOLON QUOTERIGHT',
  ),
  ...enumerate(
    0x600,
    'DELETE_TO_BEGIN_OF_LINE DELETE_TO_END_OF_LINE DELETE_TO_BEGIN_OF_PARAGRAPH DELETE_TO_END_OF_PARAGRAPH',
    'DELETE_WORD_BACKWARD DELETE_WORD_FORWARD INSERT_LINEBREAK INSERT_PARAGRAPH',
    'MOVE_WORD_BACKWARD MOVE_WORD_FORWARD MOVE_TO_BEGIN_OF_LINE MOVE_TO_END_OF_LINE',
    'MOVE_TO_BEGIN_OF_PARAGRAPH MOVE_TO_END_OF_PARAGRAPH',
    'SELECT_BACKWARD SELECT_FORWARD SELECT_WORD_BACKWARD SELECT_WORD_FORWARD',
    'SELECT_WORD SELECT_LINE SELECT_PARAGRAPH SELECT_ALL SELECT_TO_BEGIN_OF_LINE SELECT_TO_END_OF_LINE',
    'MOVE_TO_BEGIN_OF_DOCUMENT MOVE_TO_END_OF_DOCUMENT SELECT_TO_BEGIN_OF_DOCUMENT SELECT_TO_END_OF_DOCUMENT',
    'SELECT_TO_BEGIN_OF_PARAGRAPH SELECT_TO_END_OF_PARAGRAPH',
  ),
});

/** Added to a key's code while the modifier is held. */
export const VYNModifier = Object.freeze({
  SHIFT: 0x1000,
  /** With a key, also the command key of a Mac. */
  CTRL: 0x2000,
  ALT: 0x4000,
  /** With the mouse, the command key of a Mac. */
  CTRLMAC: 0x8000,
});

/** For a key that types nothing, with its modifiers. */
export function messageToPress(key: number): string {
  return `key type=input char=0 key=${key}\n`;
}
