import { waitForAnswer, untilTold } from '../../channel/answers';
import type { Actions } from '../../channel/delivery';
import { isTyping } from '../../channel/message-kinds';
import type { OutgoingMessage } from '../../channel/transport';
import type { DocumentMap } from '../../map/map';
import { CaretSearch } from './caret-search';
import type { LostCells, TypedCells } from './typed-cells';

/** A core that still waits for the last connection by then may do so for minutes. */
const longestDoubtMs = 15_000;
/** Nobody opens a document, writes in it and leaves in less time. */
const shortestVisitMs = 20_000;

/** Where the user was when a connection was lost, and what was under way there. Finds that place again. */
export class LostPlace {
  /** What was typed since. */
  readonly waiting: OutgoingMessage[] = [];
  /** Something has come to nothing that nobody can offer, such as a deletion. */
  hasLostStep = false;
  private readonly viewId: number;
  /** Who the page has been for the core since, whenever it may have written something. */
  private readonly viewIds = new Set<number>();
  /** All that the core had to tell by then was here. */
  private readonly toldMs: number;
  private readonly actions: Actions;
  private readonly caret: CaretSearch;
  /** What was typed in a sheet. */
  private readonly cells: LostCells | undefined;
  /** Some of what has to be typed again may be in the document already. */
  readonly mayBeThere: boolean;

  /** To create it makes the channel and the sheet forget all that was under way. */
  constructor(
    private readonly map: DocumentMap,
    /** Until when others had the document open, too. */
    private readonly othersMs: () => number,
    private readonly typedCells: TypedCells,
  ) {
    const { delivery } = app.socket!;
    const { hasToldAll } = delivery;
    this.viewId = this.currentViewId;
    this.viewIds.add(this.viewId);
    this.toldMs = delivery.toldMs;
    this.cells = typedCells.end(this.isAlone);
    this.actions = delivery.startAnew();
    // Some cores enter what somebody was writing in a cell, and others drop it.
    this.mayBeThere = this.cells?.wasWriting || this.uncertain.some(isTyping);
    this.caret = new CaretSearch(map, this.actions, hasToldAll, this.isAlone);
  }

  /** Who the page is for the core. */
  private get currentViewId(): number {
    return this.map.docLayer?.viewId ?? -1;
  }

  /** What was under way, and may have arrived. */
  get uncertain(): readonly string[] {
    return this.actions.uncertain;
  }

  /** What has to be typed again. */
  get missing(): readonly OutgoingMessage[] {
    return this.cells ? this.cells.steps.slice(this.cells.doneCount) : this.uncertain;
  }

  /** Without a caret, there was no place to lose. */
  get wasThere(): boolean {
    return this.cells !== undefined || this.caret.place !== undefined;
  }

  /**
   * The document is back. Returns what is still to be typed where the caret is then; undefined when its place is not proven. What
   * waits in a sheet is typed in the same go.
   */
  async find(signal: AbortSignal): Promise<readonly OutgoingMessage[] | undefined> {
    const { map, actions, caret, cells, waiting } = this;
    let isCaretTold = false;
    map.on('caretplaced', () => (isCaretTold = true), signal);
    const isOver = (await waitForAnswer()) && (await this.isLastViewGone(signal));
    if (signal.aborted) return undefined;
    if (!isCaretTold) caret.open();
    if (!isOver) return undefined;
    if (cells) {
      const isComplete = !this.mayBeThere && this.uncertain.length + waiting.length === 0;
      if (isComplete && this.typedCells.isStillAt(cells)) return [];
      // If the line fails in the middle of it, all begins anew with what was lost at first.
      const typed = { ...cells, steps: [...cells.steps, ...waiting] };
      const { length } = waiting;
      const hasPlace = await this.typedCells.typeAgain(typed);
      // That has taken a moment, in which more may have been typed.
      waiting.splice(0, length);
      Object.assign(cells, typed);
      return hasPlace ? [] : undefined;
    }
    const count = await caret.run(this.currentViewId === this.viewId);
    if (count === undefined || !map.isPermissionEdit()) return undefined;
    app.socket!.delivery.remember([...actions.arrived, ...actions.uncertain.slice(0, count)]);
    return actions.uncertain.slice(count).filter(isTyping);
  }

  /** Asked anew each time: a laptop may sleep in the middle of the search. */
  private readonly isAlone = (): boolean =>
    this.othersMs() < this.toldMs && Date.now() - this.toldMs < shortestVisitMs;

  /**
   * What was said over the last connection may still arrive as long as the core has not noticed that it is gone. The page is
   * somebody else for it then, and the last one is still there.
   */
  private async isLastViewGone(signal: AbortSignal): Promise<boolean> {
    const { map, viewIds } = this;
    await untilTold();
    if (this.uncertain.length === 0 && !this.cells) return true;
    // The line may fail once more before the place is found.
    viewIds.add(this.currentViewId);
    const isThere = (): boolean =>
      [...viewIds].some((id) => id !== this.currentViewId && map.hasInfoForView(id));
    const gone = new Promise<void>((resolve) => {
      if (!isThere()) resolve();
      map.on('updateviewslist', () => isThere() || resolve(), signal);
    });
    await Promise.race([gone, new Promise((resolve) => setTimeout(resolve, longestDoubtMs))]);
    return !isThere();
  }
}
