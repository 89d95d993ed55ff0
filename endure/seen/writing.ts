import { clickAt, type } from '../outages/keys';
import { type Story, wait } from './story';

const signs = [...'αβγδεζηθικλμνξοπρστυφχψω'];

/** Writes a word at something that is in sight, or deletes that. */
export async function writeOrDelete(
  story: Story,
  {
    end,
    remove,
    canRemove = () => true,
    nameOfAll = (name) => name,
  }: {
    /** Ends what was typed. One is elsewhere then. */
    end: string[];
    remove: string[];
    canRemove?: (name: string) => boolean;
    /** What goes with it. */
    nameOfAll?: (name: string) => string;
  },
): Promise<void> {
  const { dice, judge } = story;
  const last = judge.deeds.at(-1);
  const goesOn = last?.what.length === 1 && end.length === 0 && dice.chance(4) === 0;
  let on = last?.on ?? '';
  if (goesOn) await wait(dice.pick([600, 4000]));
  else {
    const thing = dice.pick(story.things.filter(({ at }) => at));
    on = thing.name;
    await story.react(() => story.send(clickAt(thing.at!)));
  }
  await wait(dice.pick([50, 200, 600, 1500, 4000]));
  if (!goesOn && dice.chance(6) === 0 && canRemove(on)) {
    judge.expect('delete', nameOfAll(on));
    story.send(remove);
    await story.untilClear();
    return;
  }
  const sign = signs[judge.deeds.length]!;
  judge.expect(sign, on);
  for (let letter = 0; letter < 3; letter += 1) {
    story.send([type(sign)]);
    await wait(120);
  }
  story.send(end);
  await wait(dice.pick([50, 300, 2000]));
}
