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
import { type Scene, type Story, wait } from './story';
import { write } from './writing';

/** How one changes the list of slides or sheets in the page. */
interface Tools {
  add(map: DocumentMap, part: number, isCopy: boolean): void;
  remove(map: DocumentMap, part: number): void;
  move(map: DocumentMap, part: number, step: 1 | -1): void;
  /** Ends what was typed. */
  end: string[];
}

/** Goes from one to another, writes there, and adds, copies, deletes and moves some. */
async function act(story: Story, { add, remove, move, end }: Tools): Promise<void> {
  const { dice, judge, page } = story;
  const map = Object.assign(page, partFeatures, navigationFeatures) as unknown as DocumentMap;
  const shown = page.partInSight;
  // Who has deleted something looks what is there now.
  if (shown === undefined || judge.isGoing(shown)) {
    await wait(100);
    return;
  }
  const partOf = (name: string): number => page.partNames.indexOf(name);
  const choice = dice.pick(['go', 'go', 'add', 'add', 'delete', 'move', 'write']);
  if (choice === 'go') {
    const part = dice.chance(page.partNames.length);
    await story.react(() => map.setPart(part));
    await wait(dice.pick([0, 300, 2000]));
  } else if (choice === 'write') await story.react(() => write(story, shown, end));
  else if (choice === 'add') {
    const added = judge.expect('add', shown);
    add(map, partOf(shown), dice.chance(3) === 0);
    // Some know that it comes, and write its title at once.
    if (dice.chance(2) === 0) await wait(dice.pick([0, 100]));
    else await story.untilClear();
    await write(story, page.partInSight === shown ? added : (page.partInSight ?? added), end);
  } else if (choice === 'delete') {
    if (page.partNames.length < 3) return;
    // It is asked about first.
    await wait(500);
    if (page.partInSight !== shown) return;
    judge.expect('delete', shown);
    remove(map, partOf(shown));
    await story.untilClear();
  } else {
    const step = dice.pick([1, -1] as const);
    const room = step > 0 ? page.partNames.length - 1 - partOf(shown) : partOf(shown);
    if (room === 0) return;
    // By keyboard, that is quick. For each step of a sheet, one has to open a menu.
    for (let left = end.length > 0 ? 1 : Math.min(room, 1 + dice.chance(3)); left > 0; left -= 1) {
      if (page.partInSight !== shown) return;
      judge.expect(step > 0 ? 'down' : 'up', shown);
      move(map, partOf(shown), step);
      await wait(dice.pick([60, 200]));
    }
    await story.untilClear();
  }
}

/** It has many boxes, and who begins to write on a slide does so in the first one that is empty. */
const layout = 34;

/** The slides of a talk. */
export const slides: Scene<SlideSession> = {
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
      add: (map, _part, isCopy) => (isCopy ? map.duplicatePage() : map.insertPage()),
      remove: (map) => map.deletePage(),
      move: (map, _part, step) => moveSelectedSlidesBy(map, step),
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

/** The sheets of a spreadsheet. */
export const sheets: Scene<SheetSession> = {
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
      add: (map, part) => map.insertPage(part + 1),
      remove: (map, part) => map.deletePage(part),
      move: (map, part, step) => moveSheetBefore(map, step < 0 ? part : part + 3),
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
