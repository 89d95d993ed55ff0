/*
 * Compares an object's state before and after a lost connection to decide which steps on it are
 * sent again, and covers deletions and clicks that could concern another object. The cases share
 * one starting state and name only what differs from it. Expected messages are compared as whole
 * strings, so their spacing and the order of their arguments count.
 */
import { expect, test } from 'vitest';
import { VYNKey } from '../../map/key-codes';
import { messageToPress } from './cell-text';
import { canBeginAgain, type ObjectState, repeatSteps, stepsOnOthers, withoutGone } from './object-steps';

const before: ObjectState = {
  ...{ id: 's1', x: 300, y: 600, width: 900, height: 400, angle: 0 },
  lastHandle: 8,
  isInText: false,
};
const nudge = messageToPress(VYNKey.RIGHT);
const remove = messageToPress(VYNKey.DELETE);
const colour = 'vyn .vyn:FillColor {"FillColor":{"type":"long","value":255}}';
const forward = 'vyn .vyn:ObjectForwardOne';
const resize = 'vyn .vyn:MoveShapeHandle {"HandleNum":{"type":"long","value":5}}';
const long = (value: number): object => ({ type: 'long', value });
const moveBack = `vyn .vyn:TransformDialog  ${JSON.stringify({ TransformPosX: long(300), TransformPosY: long(600) })}`;
/**
 * The corner goes back to where it was: 300 + 900 = 1200 across and 600 + 400 = 1000 down, with
 * the handle from `lastHandle`.
 */
const resizeBack = `vyn .vyn:MoveShapeHandle ${JSON.stringify({ HandleNum: long(8), NewPosX: long(1200), NewPosY: long(1000) })}`;

test.each<[string, string[], Partial<ObjectState>, string[], boolean]>([
  ['nothing has arrived', [nudge, forward], {}, [nudge, forward], true],
  ['a move has, and may not come twice', [nudge, nudge], { x: 357 }, [moveBack, nudge, nudge], true],
  ['a new size has', [resize, colour], { width: 1200 }, [resizeBack, moveBack, resize, colour], true],
  ['what came before a move has, too', [forward, nudge], { x: 357 }, [moveBack, nudge], true],
  ['nobody can tell what has', [forward, colour], {}, [colour], false],
  ['nobody can tell how large it is', [resize, colour], { angle: 4500 }, [colour], false],
])('when %s, the rest is done once', (_what, steps, change, messages, isSure) => {
  // `change` is laid over `before`, so an empty one means that the object looks untouched. That
  // alone proves little: `forward` changes none of these fields, so it is left out and `isSure` is
  // false, while the colour is still sent.
  expect(repeatSteps(steps, before, { ...before, ...change })).toEqual({ messages, isSure });
});

test('an object is deleted once, and its deletion can hit no other', () => {
  // The second Delete goes, and so does the arrow key behind it, but the colour stays.
  expect(withoutGone([nudge, remove, remove, nudge, colour], false)).toEqual([nudge, remove, colour]);
  expect(withoutGone([remove, 'vyn .vyn:BasicShapes.ellipse', remove], true)).toHaveLength(2);
});

test('an object that is to be deleted may have been moved before, and any other may not', () => {
  expect([[nudge, remove], [nudge], [forward, remove]].map(canBeginAgain)).toEqual([true, false, false]);
});

const click = (count: number): string => `mouse type=buttondown x=1 y=1 count=${count} buttons=1 modifier=0`;

test('what is done to a clicked object is told from what is done in a text', () => {
  // Of three Deletes one remains: the first stands before any click, and the last follows a double
  // click.
  expect(stepsOnOthers([remove, click(1), remove, click(1), click(2), remove])).toEqual([remove]);
});

test('behind what an Undo has left open, another object may lie where the next click is', () => {
  const steps = [click(1), colour, 'vyn .vyn:Undo', nudge, click(1), remove];
  // The colour was set before the Undo and is dropped; the clicks and the Undo itself are not
  // among the steps either.
  expect(stepsOnOthers(steps, true)).toEqual([nudge, remove]);
});
