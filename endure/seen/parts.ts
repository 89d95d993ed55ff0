import { idOf } from '../../sample-core/slides/identities';
import type { SheetSession } from '../../sample-core/sheets/sheet-session';
import { newPlaceholders } from '../../sample-core/slides/layouts';
import type { SlideSession } from '../../sample-core/slides/slide-session';
import { plainTextOf } from '../../sample-core/slides/text-content';
import type { DocumentMap } from '../../src/map/map';
import { navigationFeatures } from '../../src/pages/navigation';
import { partFeatures } from '../../src/pages/operations';
import { moveSheetBefore } from '../../src/sheet/tabs/move-sheet';
import { moveSelectedSlidesBy } from '../../src/slides/strip/reordering';
import { enter, times } from '../outages/keys';
import { openSession } from '../outages/line';
import { reactionMs, type Scene, type Story, wait } from './story';
import { write } from './writing';

/** How one changes the list in the page. Slides have buttons and keys for the one in sight, and sheets a menu at their names. */
interface Tools {
  add(map: DocumentMap, name: string, isCopy: boolean): void;
  remove(map: DocumentMap, name: string): void;
  move(map: DocumentMap, name: string, step: 1 | -1): void;
  /** Ends what was typed. */
  end: string[];
}

/** Goes from one to another, writes there, and adds, copies, deletes and moves some. */
async function act(story: Story, { add, remove, move, end }: Tools): Promise<void> {
  const { dice, judge, page } = story;
  const map = Object.assign(page, partFeatures, navigationFeatures) as unknown as DocumentMap;
  const names = page.partNames;
  const shown = page.partInSight;
  // Who has deleted something looks what is there now.
  if (shown === undefined || judge.isGoing(shown)) {
    await wait(100);
    return;
  }
  const choice = dice.pick(['go', 'go', 'add', 'add', 'delete', 'move', 'write']);
  const part = dice.chance(names.length);
  await wait(reactionMs);
  if (choice === 'go') {
    const place = page.partNames.indexOf(names[part]!);
    // Nobody can click what has just gone.
    if (place < 0) return;
    map.setPart(place);
    if (dice.chance(2) === 0) await write(story, names[part]!, end);
    else await wait(dice.pick([300, 2000]));
  } else if (choice === 'write') await write(story, shown, end);
  else if (choice === 'add') {
    const added = judge.expect('add', shown);
    add(map, shown, dice.chance(3) === 0);
    // Some know that it comes, and write its title at once.
    if (dice.chance(2) === 0) await wait(dice.pick([0, 100]));
    else await story.untilClear();
    await write(story, page.partInSight === shown ? added : (page.partInSight ?? added), end);
  } else if (choice === 'delete' && names.length > 2) {
    // It is asked about first.
    await wait(500);
    if (page.partInSight !== shown) return;
    judge.expect('delete', shown);
    remove(map, shown);
    await story.untilClear();
  } else if (choice === 'move') {
    const step = dice.pick([1, -1] as const);
    const room = step > 0 ? names.length - 1 - names.indexOf(shown) : names.indexOf(shown);
    // By keyboard, that is quick. For each step of a sheet, one has to open a menu.
    const mostSteps = end.length > 0 ? 1 : 1 + dice.chance(3);
    for (let left = Math.min(room, mostSteps); left > 0; left -= 1) {
      judge.expect(step > 0 ? 'down' : 'up', shown, names[names.indexOf(shown) + step]);
      move(map, shown, step);
      await wait(dice.pick([60, 200]));
    }
    if (room > 0) await story.untilClear();
  }
}

/** It has many boxes, and who begins to write on a slide does so in the first one that is empty. */
const layout = 34;

/** The slides of a talk. */
export const slides: Scene<SlideSession> = {
  isList: true,

  open: (isForgetful) =>
    openSession(
      'A.slides',
      JSON.stringify({ slides: times(4, () => ({ layout, shapes: newPlaceholders(layout) })) }),
      isForgetful,
    ) as SlideSession,

  read: (session) =>
    session.slides.map((slide) => ({
      name: idOf(slide),
      text: slide.shapes.map(({ text }) => plainTextOf(text)).join(' '),
    })),

  placeOf: (session, view) => idOf(session.slides[view.part]!),

  act: (story) =>
    act(story, {
      add: (map, _name, isCopy) => (isCopy ? map.duplicatePage() : map.insertPage()),
      remove: (map) => map.deletePage(),
      move: (map, _name, step) => moveSelectedSlidesBy(map, step),
      end: [],
    }),

  change(dice, session, place) {
    const { length } = session.slides;
    const part = dice.chance(length);
    const go = `setclientpart part=${part}`;
    const kind = dice.chance(3);
    if (kind === 0 && length > 3 && idOf(session.slides[part]!) !== place) return [go, 'vyn .vyn:DeletePage'];
    if (kind === 1) return [go, `moveselectedclientparts position=${dice.chance(length + 1) - 1}`];
    return [go, 'vyn .vyn:InsertPage'];
  },
};

/** As the menu of a sheet does it: nothing happens to one that is gone. */
const withPart =
  (act: (map: DocumentMap, part: number, option: unknown) => void) =>
  (map: DocumentMap, name: string, option?: unknown): void => {
    const part = map.docLayer!.sheets!.sheetNames.indexOf(name);
    if (part >= 0) act(map, part, option);
  };

/** The sheets of a spreadsheet. */
export const sheets: Scene<SheetSession> = {
  isList: true,

  open: (isForgetful) =>
    openSession(
      'A.sheet',
      JSON.stringify({ sheets: times(4, () => 0).map((_, index) => ({ name: `S${index}` })) }),
      isForgetful,
    ) as SheetSession,

  read: ({ document }) =>
    document.sheets.map(({ name, cells }) => ({
      name,
      text: [...cells.values()].map(({ input }) => input).join(' '),
    })),

  placeOf: (session, view) => session.document.sheets[view.part]!.name,

  act: (story) =>
    act(story, {
      add: withPart((map, part) => map.insertPage(part + 1)),
      remove: withPart((map, part) => map.deletePage(part)),
      move: withPart((map, part, step) => moveSheetBefore(map, step === 1 ? part + 3 : part)),
      end: [enter],
    }),

  change(dice, session, place, name) {
    const { sheets } = session.document;
    const part = dice.chance(sheets.length);
    const kind = dice.chance(3);
    const index = (value: number): object => ({ Index: { type: 'long', value } });
    if (kind === 0 && sheets.length > 3 && sheets[part]!.name !== place)
      return [`vyn .vyn:Remove ${JSON.stringify(index(part + 1))}`];
    if (kind === 1)
      return [
        `setclientpart part=${part}`,
        `vyn .vyn:Move?Copy:bool=false&UseCurrentDocument:bool=true&Index=${1 + dice.chance(sheets.length + 1)}`,
      ];
    const args = { Name: { type: 'string', value: name }, ...index(part + 1) };
    return [`vyn .vyn:Insert ${JSON.stringify(args)}`];
  },
};
