/*
 * Keeps, draws and steers a list of values that opens right below a cell. Mouse and keys both go
 * through `choose`, which marks an entry, scrolls to it and asks for a new picture, and through
 * `take`, which closes the window and enters the marked value. The view holds the open list, and
 * closing clears it there. `chosen` counts through all items and `scrolled` is the first visible
 * one, so rows on the screen must be added to `scrolled`.
 */
import { type SKRSContext2D } from '@napi-rs/canvas';
import { Key, parseKey } from '../protocol/keys';
import type { Request } from '../protocol/request';
import { forgetDialog } from '../shared/dialogs/dialog';
import { drawnText, Ruler } from '../shared/fonts';
import { formulaWindowId } from './formula-line/formula-window';
import { formulaFont } from './formula-line/formula-window-lines';
import type { Place } from './model/places';
import type { Sheet } from './model/sheet';
import type { SheetIncoming } from './sheet-answers';
import type { SheetSession } from './sheet-session';
import type { SheetView } from './sheet-view';

const itemHeight = 24;
const paddingPixels = 8;
const mostItems = 12;
/**
 * Counting starts at the id of the formula's window, so the first list gets the one after it and
 * none shares it.
 */
let lastId = formulaWindowId;

/** The values that a cell takes, in a window below it that one chooses from. In pixels of the page. */
export class ListWindow {
  readonly id = (lastId += 1);
  readonly width: number;
  readonly height: number;
  private chosen: number;
  private scrolled = 0;

  constructor(
    private readonly items: readonly string[],
    private readonly sheet: Sheet,
    private readonly place: Place,
    /** It is at least as wide as the cell. */
    cellWidth: number,
    current: string,
  ) {
    const ruler = new Ruler(formulaFont);
    const widths = items.map((item) => Math.ceil(ruler.measure(item)) + 2 * paddingPixels);
    // At least 80 pixels and at most 400, even below a wider cell.
    this.width = Math.min(400, Math.max(cellWidth, 80, ...widths));
    // The 2 leaves one pixel for the border above and below. With 20 items, 12 are shown: 12 * 24
    // + 2 = 290.
    this.height = Math.min(mostItems, items.length) * itemHeight + 2;
    // This is -1 when the cell holds none of the values. Then nothing is marked, enter only closes
    // the list, and arrow down goes to the first entry.
    this.chosen = items.indexOf(current);
    this.keepInView();
  }

  open(view: SheetView): void {
    const { x, y, height } = view.areaOf(this.sheet, { start: this.place, end: this.place });
    this.tell(view, {
      type: 'dropdown',
      action: 'created',
      size: `${this.width},${this.height}`,
      position: `${x},${y + height}`,
    });
  }

  close(view: SheetView): void {
    // Another list may have taken its place in the view by now, and that one must stay.
    if (view.list === this) view.list = undefined;
    this.tell(view, { action: 'close' });
  }

  paint(context: SKRSContext2D): void {
    context.fillStyle = '#ffffff';
    context.fillRect(0, 0, this.width, this.height);
    context.font = formulaFont;
    for (const [i, item] of this.items.slice(this.scrolled, this.scrolled + mostItems).entries()) {
      const y = 1 + i * itemHeight;
      const isChosen = this.scrolled + i === this.chosen;
      context.fillStyle = '#dbe7fb';
      if (isChosen) context.fillRect(1, y, this.width - 2, itemHeight);
      context.fillStyle = '#1f2328';
      // The last argument is the greatest width; the canvas squeezes a longer text into it.
      context.fillText(drawnText(item), paddingPixels, y + 16, this.width - 2 * paddingPixels);
    }
    context.strokeStyle = '#c4c9d0';
    // The half pixels put a line of width 1 exactly on a row of pixels instead of across two.
    context.strokeRect(0.5, 0.5, this.width - 1, this.height - 1);
  }

  pressMouse(session: SheetSession, view: SheetView, request: Request): void {
    // The border's pixel is taken off first: y from 1 to 24 is row 0, 25 starts row 1, and 0 gives
    // -1, which is turned down.
    const row = Math.floor((request.numberOf('y') - 1) / itemHeight);
    if (row < 0 || row >= mostItems) return;
    this.choose(view, this.scrolled + row);
    // Pressing and moving only mark an entry; letting go of the button takes it.
    if (request.textOf('type') === 'buttonup') this.take(session, view);
  }

  pressKey(session: SheetSession, view: SheetView, request: Request): void {
    // Other kinds of key events are passed over, so that one stroke does not act twice.
    if (request.textOf('type') !== 'input') return;
    const { code } = parseKey(request.numberOf('key'));
    if (code === Key.up) this.choose(view, Math.max(0, this.chosen - 1));
    else if (code === Key.down) this.choose(view, this.chosen + 1);
    else if (code === Key.enter) this.take(session, view);
    else if (code === Key.escape) this.close(view);
  }

  private choose(view: SheetView, index: number): void {
    // An index behind the end is ignored, which is why arrow down needs no limit of its own.
    if (index === this.chosen || index >= this.items.length) return;
    this.chosen = index;
    this.keepInView();
    this.tell(view, { action: 'invalidate' });
  }

  /** The entries before and behind the chosen one stay in sight as well, so that the mouse can reach them. */
  private keepInView(): void {
    const last = Math.max(0, this.items.length - mostItems);
    // With 20 items, `scrolled` 0 and entry 11 chosen, the inner maximum is 11 + 2 - 12 = 1, so
    // entries 1 to 12 are shown and 12 is in sight. Going up, `chosen - 1` pulls the list back in
    // the same way.
    const wanted = Math.min(this.chosen - 1, Math.max(this.scrolled, this.chosen + 2 - mostItems));
    // At the ends there is no neighbour to show, so the result is kept between 0 and `last`; a
    // `chosen` of -1 ends up at 0 as well.
    this.scrolled = Math.max(0, Math.min(last, wanted));
  }

  private take(session: SheetSession, view: SheetView): void {
    const value = this.items[this.chosen];
    this.close(view);
    // The sheet may have been removed while the list was open.
    if (value !== undefined && session.document.sheets.includes(this.sheet))
      session.edit(view, (editor) => editor.enter(this.sheet, this.place, value));
  }

  private tell(view: SheetView, record: object): void {
    view.send(`window: ${JSON.stringify({ id: String(this.id), ...record })}`);
  }
}

/** The page has closed a window. */
export function forgetWindow({ request, view }: SheetIncoming): void {
  forgetDialog({ request, view });
  // The page has closed it already, so the list is only dropped, without telling the page to close
  // it again.
  if (view.list?.id === Number.parseInt(request.rest, 10)) view.list = undefined;
}
