import { columnCount, rangeOf, readRange, rowCount } from '../../sample-core/sheets/model/places';
import type { SheetSession } from '../../sample-core/sheets/sheet-session';
import type { PointerInput } from '../../src/canvas/canvas-section';
import { ColumnHeader } from '../../src/sheet/headers/column-header';
import type { Header } from '../../src/sheet/headers/header';
import type { ToldEntries } from '../../src/sheet/headers/meant-entries';
import { RowHeader } from '../../src/sheet/headers/row-header';
import type { HeaderEntry } from '../../src/sheet/headers/header-info';
import type { MenuMapEntry } from '../../src/dialogs/menu-tree';
import { usualColumnTwips, usualRowTwips } from '../../sample-core/sheets/model/sheet';
import { clickAt } from '../outages/keys';
import { cells, fewCells } from './cells';
import type { SheetLayer } from '../../src/sheet/sheet-layer';
import { reactionMs, type Scene, type Story, wait } from './story';

/** The page's own header, without a canvas. */
function headerOf({ page }: Story, isColumn: boolean): Header {
  // The header reads the page's own layer, so it acts on what the page knows and not on the core's
  // document.
  const layer = page.docLayer as unknown as SheetLayer;
  const header = isColumn ? new ColumnHeader(layer) : new RowHeader(layer);
  Object.assign(header, {
    ...{ map: page, pointer: [0, 0], myTopLeft: [0, 0] },
    containerObject: {
      canvas: { getBoundingClientRect: () => ({ left: 0, top: 0 }) },
      // Keeps the header from painting, as there is nothing to paint on.
      drawingAllowed: () => false,
      setDirty() {},
    },
    // A selection counts as whole when it reaches the last row, or the last column for a row
    // header. Column C as a whole gives the ranges [[2, 2]] and 2 as the current one; a single
    // cell gives no range. An unreadable selection counts as A1.
    readTold(): ToldEntries {
      const { start, end } = readRange(page.selectedCells) ?? rangeOf({ column: 0, row: 0 });
      const isWhole = isColumn ? end.row === rowCount - 1 : end.column === columnCount - 1;
      const axis = isColumn ? 'column' : 'row';
      return { ranges: isWhole ? [[start[axis], end[axis]]] : [], current: start[axis], isWriting: false };
    },
  });
  page.on('corecell', () => header.update());
  return header;
}

/** Selects a row or column by its header, goes elsewhere, and deletes it or another one by the menu of its header. */
async function deleteByMenu(story: Story): Promise<void> {
  const { dice, judge, page } = story;
  const isColumn = dice.chance(3) === 0;
  const header = headerOf(story, isColumn);
  const nameIn = (cell: string): string => cell.split(' ')[isColumn ? 1 : 0]!;
  const pointAt = async ({ name, at }: Story['targets'][number], act: () => void): Promise<string> => {
    // Taken before the wait: if others shift the table meanwhile, the pointer is still where the
    // user saw the thing. A cell's x lies 600 past the edge of its column, hence the rounding,
    // while its y is right on the edge of its row.
    const index = isColumn ? Math.floor(at.x / usualColumnTwips) : at.y / usualRowTwips;
    await wait(reactionMs);
    header.mouseOverEntry = { index } as HeaderEntry;
    act();
    return nameIn(name);
  };

  const selected = await pointAt(dice.pick(story.targets), () => header.onClick([0, 0], {} as PointerInput));
  await wait(dice.pick([50, 600, 2000]));
  if (dice.chance(3) > 0) {
    const { at } = dice.pick(story.targets);
    await wait(reactionMs);
    story.send(clickAt(at));
    await wait(dice.pick([0, 100, 600]));
  }
  // Any cell of the selected row or column will do. There is none if others have deleted it.
  const same = story.targets.find(({ name }) => nameIn(name) === selected);
  let choose = (): void => {};
  const opened = new AbortController();
  // Listens only while the menu is being opened, and keeps the entry's callback so that the user
  // can take a while to choose. If no menu opens, `choose` does nothing.
  page.on(
    'openmenu',
    ({ menu }) => {
      const entry = menu[isColumn ? '.vyn:DeleteColumns' : '.vyn:DeleteRows'] as MenuMapEntry;
      choose = () => entry.callback!();
    },
    opened.signal,
  );
  const target = same && dice.chance(2) === 0 ? same : dice.pick(story.targets);
  const name = await pointAt(target, () => header.onContextMenu());
  opened.abort();
  await wait(dice.pick([300, 1000]));
  // Must come before `choose`, or the judge would not know the deed when its result arrives.
  judge.expect('delete', name);
  choose();
  await story.untilClear();
}

/** The same table, where one also deletes whole rows and columns. */
export const headers: Scene<SheetSession> = {
  ...cells,
  act: (story) =>
    story.dice.chance(2) === 0 && story.targets.length > fewCells ? deleteByMenu(story) : cells.act(story),
};
