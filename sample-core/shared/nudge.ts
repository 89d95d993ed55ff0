import { Key, type PressedKey } from '../protocol/keys';
import type { Point } from './placement';

const ways: Record<number, [x: -1 | 0 | 1, y: -1 | 0 | 1]> = {
  [Key.left]: [-1, 0],
  [Key.right]: [1, 0],
  [Key.up]: [0, -1],
  [Key.down]: [0, 1],
};
/** A millimetre, and with Control about a pixel. */
const step = 57;
const smallStep = 15;

/** How far an arrow key moves what is selected; undefined for other keys. */
export function nudgeOf({ code, withControl }: PressedKey): Point | undefined {
  const way = ways[code];
  const length = withControl ? smallStep : step;
  return way && { x: way[0] * length, y: way[1] * length };
}
