import { isMac } from './browser-keys';
import { VYNKey, VYNModifier } from '../channel/key-codes';

const { UP, DOWN, LEFT, RIGHT, HOME, END } = VYNKey;
const { CTRL, ALT } = VYNModifier;

/** Command and Option move the caret on a Mac where Home, End and Ctrl do elsewhere. The command key comes as Ctrl. */
const macKeys = new Map([
  [CTRL | UP, CTRL | HOME],
  [CTRL | DOWN, CTRL | END],
  [CTRL | LEFT, HOME],
  [CTRL | RIGHT, END],
  [ALT | LEFT, CTRL | LEFT],
  [ALT | RIGHT, CTRL | RIGHT],
]);

/** The key that the core knows for what the user means. */
export function keyForCore(key: number): number {
  return (isMac() && macKeys.get(key)) || key;
}
