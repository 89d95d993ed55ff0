/*
 * Runs NearbyText against a small fake core that holds just a text, an anchor and a caret. Arrow
 * keys sent through a real Delivery change that selection, and a message it has no entry for is
 * answered with map events that tell what is selected. Each case checks what was read on both
 * sides and where the selection ended up.
 */
import { expect, test } from 'vitest';
import { EventHub } from '../../base/event-hub';
import { Delivery } from '../../channel/delivery';
import type { MapEvents } from '../../map/events';
import { messageToPress, VYNKey, VYNModifier } from '../../channel/key-codes';
import type { DocumentMap } from '../../map/map';
import { NearbyText } from './nearby-text';

/** The user's caret in a text where "*" is a picture. */
function openText(before: string, behind: string) {
  const text = before + behind;
  const map = new EventHub<MapEvents>();
  const selection = { anchor: before.length, caret: before.length };
  // Stops at both ends of the text, where a further step selects nothing more.
  const move = (step: number): void => {
    selection.caret = Math.min(Math.max(selection.caret + step, 0), text.length);
  };
  // An arrow without Shift drops a selection at that side without a further step: anchor 7 and
  // caret 4 with 'max' end at 7.
  const leave = (side: 'min' | 'max', step: number): void => {
    const isSelected = selection.anchor !== selection.caret;
    if (isSelected) selection.caret = Math[side](selection.anchor, selection.caret);
    else move(step);
    selection.anchor = selection.caret;
  };
  // The pong comes in a later task, after what earlier messages made the core tell.
  const answers = new Map([
    [messageToPress(VYNKey.LEFT | VYNModifier.SHIFT), () => move(-1)],
    [messageToPress(VYNKey.RIGHT | VYNModifier.SHIFT), () => move(1)],
    [messageToPress(VYNKey.LEFT), () => leave('min', -1)],
    [messageToPress(VYNKey.RIGHT), () => leave('max', 1)],
    ['ping', () => setTimeout(() => delivery.onPong())],
  ]);
  const tell = (): void => {
    // Selecting to the left puts the caret before the anchor, and slice would return nothing for
    // that order.
    const [start, end] = [selection.anchor, selection.caret].sort((one, other) => one - other);
    const content = text.slice(start, end);
    if (content.includes('*')) map.fire('complexselection');
    else if (content) map.fire('selectioncontent', { content });
    // On a slide, others may make the core tell of the shape again.
    map.fire('selectioncontent', { content: '' });
  };
  const delivery = new Delivery((message) => (answers.get(message) ?? tell)());
  app.socket = { delivery, connected: () => true } as unknown as typeof app.socket;
  return { map: map as unknown as DocumentMap, selection };
}

test.each([
  ['one*two', '', 'two|'],
  ['*', '', '|'],
  ['', 'abcdefg*', '|abcdefg'],
  ['two', '*', 'two|'],
  ['', '*', '|'],
  ['more than is read', 'and on', 'an is read|and on'],
] as const)(
  'a picture near the caret ends what is read and is left as it was: %j',
  async (before, behind, read) => {
    // Ten characters a side: of the 17 in the last case, "an is read" remains.
    const { map, selection } = openText(before, behind);
    const text = await new NearbyText(map).read(10);
    expect(`${text.before}|${text.behind}`).toBe(read);
    expect(selection).toEqual({ anchor: before.length, caret: before.length });
  },
);
