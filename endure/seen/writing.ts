import { clickAt, type } from '../outages/keys';
import type { Deed } from './judge';
import { reactionMs, type Story, wait } from './story';

const signs = [...'αβγδεζηθικλμνξοπρστυφχψω'];

/** Three times the same letter, which nobody else writes. */
export async function write(story: Story, on: string | Deed, end: readonly string[]): Promise<void> {
  const { dice, judge } = story;
  const sign = signs[judge.deeds.length]!;
  judge.expect(sign, on).isLeft = end.length > 0;
  for (let letter = 0; letter < 3; letter += 1) {
    story.send([type(sign)]);
    await wait(120);
  }
  story.send(end);
  await wait(dice.pick([50, 300, 2000]));
}

/** Writes at something that is in sight, or deletes that. */
export async function writeOrDelete(
  story: Story,
  {
    end = [],
    remove,
    canRemove = () => true,
    nameOfAll = (name) => name,
    isStillThere = () => true,
  }: {
    /** Ends what was typed. One is elsewhere then. */
    end?: string[];
    remove: string[];
    canRemove?: (name: string) => boolean;
    /** What goes with it. */
    nameOfAll?: (name: string) => string;
    /** Otherwise, one sees that, and points anew. */
    isStillThere?: (name: string) => boolean;
  },
): Promise<void> {
  const { dice, judge } = story;
  const last = judge.deeds.at(-1);
  if (last?.what.length === 1 && !last.isLeft && dice.chance(4) === 0) {
    await wait(dice.pick([600, 4000]));
    if (typeof last.on === 'string' && story.isSeenGone(last.on)) return;
    await write(story, last.on, end);
    return;
  }
  await story.untilShown();
  const { name, at } = dice.pick(story.targets);
  await wait(reactionMs);
  // Who is alone sees what their own keys have moved there when a line goes on, and looks anew.
  if (story.isAlone && story.targets.find((target) => target.name === name)?.at.y !== at.y) return;
  story.send(clickAt(at));
  if (last) last.isLeft = true;
  await wait(dice.pick([50, 200, 600, 1500, 4000]));
  if (story.isSeenGone(name) || !isStillThere(name)) return;
  if (dice.chance(6) === 0 && canRemove(name)) {
    judge.expect('delete', nameOfAll(name));
    story.send(remove);
    await story.untilClear();
  } else await write(story, name, end);
}
