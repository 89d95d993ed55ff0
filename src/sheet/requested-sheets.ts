import { untilNewsIsHere } from '../channel/answers';
import type { Map as DocumentMap } from '../map/map';
import { PartWish } from '../pages/part-wish';
import type { SheetLayer } from './sheet-layer';

/** A core that has not gone there by then will not go. */
const patienceMs = 5000;

const aboutPlaces =
  /^(cell(cursor|address|formula|selectionarea|autofillarea)|textselection):|^commandvalues:.*"\.vyn:(CellCursor|SheetGeometryData)"/;

/**
 * The sheets that the user has gone to and the core has not. What it tells until then is about sheets that the user has
 * left, and must not take anybody back.
 */
export class RequestedSheets {
  /** In the order in which the core will get there. */
  private parts: number[] = [];
  /** The last one, until the core has heard its number and told what came of that. */
  private last: PartWish | undefined;
  /** The connection, and what was asked for with it. */
  private isLost = false;
  /** What one types waits until the core has told which cell is selected on this sheet. */
  private holdingFor: PartWish | undefined;
  /** Some of that may have been about the new sheet already. */
  private hasMissedPlaces = false;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: SheetLayer,
  ) {
    const { signal } = layer.ended;
    map.on('docloaded', ({ status }) => !status && (this.isLost = true), signal);
    signal.addEventListener('abort', () => clearTimeout(this.timer));
  }

  get isUnderWay(): boolean {
    return this.parts.length > 0;
  }

  add(part: number): void {
    const wish = PartWish.for(part, this.layer.sheetNames);
    this.expect(wish);
    const { socket } = app;
    // Where nobody answers, it would wait in vain.
    if (!socket?.connected() || !socket.delivery.hasAnswered) return;
    // Where nothing was typed, it does not matter which cell is selected.
    if (this.holdingFor && !socket.turns.isHolding) this.holdingFor = wish;
    else
      socket.turns.take(
        () => this.holdKeys(wish),
        (message) => String(message).startsWith('setclientpart '),
      );
  }

  /**
   * Otherwise, keys could reach another sheet whose number this was, and after an outage nobody would know for which cell
   * they were.
   */
  private async holdKeys(wish: PartWish): Promise<void> {
    this.holdingFor = wish;
    let told: PartWish | undefined;
    while (told !== this.holdingFor) {
      told = this.holdingFor;
      await this.untilPlaceIsTold(told);
    }
    this.holdingFor = undefined;
  }

  /** The core names the selected cell when it gets there. Some may not if it is called as the one before. */
  private async untilPlaceIsTold({ part }: PartWish): Promise<void> {
    const { map, layer } = this;
    const wait = new AbortController();
    await new Promise<void>((resolve) => {
      map.on('corecell', ({ address }) => address && layer.corePart === part && resolve(), wait.signal);
      map.on('docloaded', () => resolve(), wait.signal);
      void untilNewsIsHere().then(resolve);
    });
    wait.abort();
  }

  /**
   * The sheet that the user has gone to, when the core has to hear of it once more: others have added, deleted or moved
   * sheets before it knew the number, or it never will. `knownPart` is where it is, unless it has forgotten the user.
   */
  findAgain(names: readonly string[], knownPart: number | undefined): PartWish | undefined {
    const { selectedPart, sheetNames } = this.layer;
    const { isLost, isUnderWay } = this;
    // Whatever a core that has been away takes for the user's sheet, it is the one in sight.
    if (isLost) this.last = PartWish.for(selectedPart, sheetNames);
    const { last } = this;
    const wish = last && (isLost || !last.isOver) ? last.among(names, sheetNames, knownPart) : undefined;
    if (isLost) {
      this.parts = [];
      // Where the sheet itself is gone or has another name, the core decides.
      this.isLost = wish !== undefined && wish.part !== knownPart;
      return this.isLost ? wish : undefined;
    }
    const isThere = !isUnderWay && wish?.part === knownPart;
    return wish?.part === last?.part || isThere ? undefined : wish;
  }

  askAgain(wish: PartWish): void {
    const message = `setclientpart part=${wish.part}`;
    // At once: behind the first keys that wait, it would end the cell in the middle of its text.
    if (this.isLost) app.socket?.delivery.send(message);
    else if (this.holdingFor) app.socket?.turns.goAhead(() => app.socket?.sendMessage(message));
    else app.socket?.sendMessage(message);
    this.isLost = false;
    this.expect(wish);
    this.layer.geometryUpdates.refreshView({}, true);
  }

  private expect(wish: PartWish): void {
    this.parts.push(wish.part);
    this.last = wish;
    this.wait();
    wish.awaitNews();
  }

  /** The core has gone elsewhere by itself, such as back to where a formula is written. */
  forgetLast(): void {
    this.last = undefined;
  }

  /** The core has gone to a sheet. */
  onArrival(part: number): void {
    const index = this.parts.indexOf(part);
    if (index >= 0) this.parts.splice(0, index + 1);
    if (this.isUnderWay) return;
    clearTimeout(this.timer);
    if (!this.hasMissedPlaces) return;
    this.hasMissedPlaces = false;
    this.layer.geometryUpdates.refreshView({}, true);
    this.layer.requestCellCursor();
  }

  /** Cores that do not say where they go tell it with the next status. Tells whether that is about the right sheet. */
  isUpToDate(statusPart: number): boolean {
    if (this.parts[0] === statusPart) this.onArrival(statusPart);
    return !this.isUnderWay;
  }

  /** Whether the message tells where things are on a sheet that the user has left. */
  isOutdated(message: string): boolean {
    const isOutdated = this.isUnderWay && aboutPlaces.test(message);
    this.hasMissedPlaces ||= isOutdated;
    return isOutdated;
  }

  private wait(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      // While the connection is away, nobody refuses anything.
      if (!app.socket?.connected()) return;
      // A busy core has not even heard of it.
      if (this.last?.isOver === false) return this.wait();
      this.parts = [];
      this.layer.handleStatusAgain();
    }, patienceMs);
  }
}
