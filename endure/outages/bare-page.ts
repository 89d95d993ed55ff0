/*
 * Acts as the page between user and core without a browser, so that the page's own code for lost
 * connections can run against it. What the user does goes from act to sendMessage, where the gate
 * may hold it back, then into the delivery's notes and out on the line. What the core says goes to
 * hear, which picks a handler by the message's first word; handlers set the fields that the page's
 * code reads and fire the events it listens for. Nothing gets out before connect, and the layer
 * has neither sheets nor slides before the first status.
 */
import { setMaxListeners } from 'node:events';
import { vi } from 'vitest';
import { usualColumnTwips, usualRowTwips } from '../../sample-core/sheets/model/sheet';
import { EventHub } from '../../src/base/event-hub';
import { Bounds, type LatLng } from '../../src/base/geometry';
import { LatLngBounds } from '../../src/base/lat-lng-bounds';
import { Delivery } from '../../src/channel/delivery';
import { kindOf, noteWindow } from '../../src/channel/message-kinds';
import { SilenceWatch } from '../../src/channel/silence-watch';
import { Turns } from '../../src/channel/turns';
import { isDeletion, onDeletion, TakenText } from '../../src/document/deletion';
import { tellIfSorted } from '../../src/sheet/cells/rows-of-others';
import type { MapEvents } from '../../src/map/events';
import type { CommandArguments } from '../../src/map/command-sender';
import type { DocumentMap } from '../../src/map/map';
import { WayToPart } from '../../src/pages/way-to-part';
import { hasJustResized } from '../../src/sheet/own-sizes';
import { ActionGate } from '../../src/typing/place/action-gate';
import type { TypedMessages } from '../../src/typing/typed-messages';
import type { Line } from './line';

// There is no page to show them in.
vi.mock('../../src/typing/place/offer-note', () => import('./offer'));
vi.mock('../../src/typing/place/held-text', () => import('./offer'));

/** The sheets, or the slides by what the core calls them. */
interface Parts {
  sheetNames: string[];
  hiddenSheets: number[];
  way: WayToPart;
  selectSheet(part: number, isCoreThere?: boolean): void;
  selectSlide(part: number, isCoreThere?: boolean): void;
  placeNamedIn(message: string): { x: number; y: number } | undefined;
  finishWriting(): void;
  watchCellAt(): () => Promise<boolean>;
}

/** What the page does about a lost connection, with no more around it than it asks of the map and the channel. */
export class BarePage extends EventHub<MapEvents> {
  /**
   * True until viewinfo lists two or more views, and again from each disconnect on.
   */
  isAlone = true;
  readonly connection = { outage: 'away' };
  readonly options = { doc: 'Document' };
  readonly wopi = { DisableInactiveMessages: true };
  views: number[] = [];
  hasInfoForView = (id: number): boolean => this.views.includes(id);
  /**
   * Built anew at each read, with the same user for every id, so views differ by their ids alone.
   */
  get viewInfo(): object {
    return Object.fromEntries(this.views.map((id) => [id, { userid: 'ann', username: 'Ann' }]));
  }
  isCursorVisible = false;
  /**
   * Set by the first status and kept through later outages.
   */
  docLoadedOnce = false;
  readonly coreWindows = {};
  /** What the page has said that it could not do. */
  notice: string | undefined;
  readonly uiManager = { showSnackbar: (notice: string) => (this.notice = notice) };
  readonly docLayer = {
    docType: '',
    viewId: -1,
    selectedPart: 0,
    partCount: 0,
    ownCaret: { bounds: undefined as LatLngBounds | undefined, isVisible: () => this.isCursorVisible },
    textSelections: { text: { empty: () => !this.isSelected } },
    graphicSelection: { clearUntold() {} },
    // Who searches keeps the keyboard, and here is none to give elsewhere.
    searchResults: { requests: { isAnyPending: true } },
    sheets: undefined as Parts | undefined,
    slides: undefined as Parts | undefined,
    // Latitude grows upwards and twips grow downwards, hence the sign: lat -300 and lng 100 give x
    // 100 and y 300. boundsOf goes the other way.
    latLngToTwips: ({ lat, lng }: LatLng) => ({ x: lng, y: -lat }),
  };

  /**
   * Goes straight to transmit: by way of sendMessage, its messages could be held back by the gate
   * and would be noted as well.
   */
  readonly delivery = new Delivery((message) => this.transmit(message));
  readonly turns = new Turns((message) => this.sendMessage(String(message)));
  /**
   * Takes the delivery as it is built, so it has to stand below it.
   */
  private readonly silenceWatch = new SilenceWatch(this.delivery, {
    isAnswerDue: () => true,
    onSilence: (isSilent) => this.fire('linesilent', { isSilent }),
    onDeath: () => this.disconnect(),
  });
  readonly gate: ActionGate;
  readonly way: WayToPart;
  line: Line | undefined;
  /** So long after the news, the new picture comes. */
  paintingMs = 0;
  private isSelected = false;
  private isWriting = false;
  /** When others have sorted last, as the picture would show. */
  sortedMs = 0;
  /**
   * Where invalidatecursor last put a caret, whichever view it named. It is kept over an outage.
   */
  private caret: Bounds | undefined;
  /** What others have selected, by the ids of their views. */
  private readonly selectedByOthers: Record<string, Bounds[]> = {};
  private readonly caretsOfOthers: Record<string, Bounds> = {};
  private readonly takenText = new TakenText(() => onDeletion(this as unknown as DocumentMap));
  private readonly shapesOfOthers: Record<string, string> = {};
  /** By their addresses. */
  selectedCells = '';
  /**
   * One object serves both kinds of document: a status hangs it into the layer as sheets or as
   * slides.
   */
  private readonly sheets: Parts;

  constructor(signal: AbortSignal) {
    super();
    // Much listens for as long as a page lives. Node takes more than ten for a leak.
    setMaxListeners(0, signal);
    // The app is global, so the page built last takes the place of one built before.
    Object.assign(app, { socket: this, file: { fileBasedView: false } });
    this.gate = new ActionGate(this as unknown as DocumentMap, {} as TypedMessages);
    // To look for unsent work all the time takes most of it, and there is no status line to tell of that.
    this.gate.unsentWork.watch = () => {};
    this.gate.listen(signal);
    // Names and part are fetched by a function, since this.sheets is only set further down and
    // both change later.
    this.way = new WayToPart(
      this as unknown as DocumentMap,
      () => ({
        names: this.sheets.sheetNames,
        part: this.docLayer.selectedPart,
        selected: [this.docLayer.selectedPart],
      }),
      signal,
      // As the layer of a sheet does when the core seems to be elsewhere.
      () => {
        if (this.docLayer.sheets && this.way.corePart !== this.docLayer.selectedPart)
          this.onParts(this.lastStatus);
      },
    );
    const show = (part: number, isCoreThere = false): void => {
      this.docLayer.selectedPart = part;
      if (!isCoreThere) this.way.follow();
    };
    const { way } = this;
    this.sheets = {
      ...{ sheetNames: [], hiddenSheets: [], way },
      ...{ selectSheet: show, selectSlide: show, placeNamedIn, finishWriting() {} },
      // Nobody here changes how large a row is.
      watchCellAt: () => () => Promise.resolve(false),
    };
  }

  isPermissionEdit = (): boolean => true;
  isPresentationOrDrawing = (): boolean => this.docLayer.docType === 'presentation';
  leaveFollowed = (): void => {};
  getCurrentPartNumber = (): number => this.docLayer.selectedPart;
  /**
   * Tells true even when the gate has held the command back or there is no line.
   */
  sendVynCommand = (command: string, args?: CommandArguments): boolean => {
    this.sendMessage(`vyn ${command}${args ? ` ${JSON.stringify(args)}` : ''}`);
    return true;
  };
  connected = (): boolean => this.line !== undefined;

  get isAway(): boolean {
    return this.gate.isAway;
  }

  /**
   * Copies the gate's answers at each read, so whoever keeps the object keeps old answers.
   */
  get textInput() {
    return { abortComposition() {}, isPlaceless: this.gate.isPlaceless, isCutOff: this.gate.isCutOff };
  }

  /** The core has all that the user did, and nothing waits. */
  get isAtRest(): boolean {
    return !(this.isAway || this.way.isUnderWay || this.turns.waiting.length) && this.delivery.isSettled;
  }

  /** The slide or sheet in sight. Undefined while it is yet to be seen where a new one is. */
  get partInSight(): string | undefined {
    return this.way.isPartComing ? undefined : this.sheets.sheetNames[this.docLayer.selectedPart];
  }

  get partNames(): readonly string[] {
    return this.sheets.sheetNames;
  }

  /** What the user does. Another sheet or slide is shown at once. */
  act(message: string): void {
    // Asked before sending. While away, no other part is shown here. Otherwise 'setclientpart
    // part=2' shows part 2 and lets the way follow.
    const isSwitch = message.startsWith('setclientpart ') && !this.gate.isAway;
    this.sendMessage(message);
    if (!isSwitch) return;
    this.sheets.selectSheet(Number(message.split('=')[1]));
  }

  sendMessage(message: string): void {
    // What is held back is neither noted nor sent. Messages of the kind 'own' pass without asking
    // the gate.
    if (kindOf(message) !== 'own' && this.gate.holdBack(message)) return;
    this.silenceWatch.wake();
    this.delivery.note(message);
    this.transmit(message);
  }

  private transmit(message: string): void {
    // Without a line the message goes nowhere, but sendMessage has noted it by then, and the
    // silence watch starts all the same.
    this.line?.send(message);
    this.silenceWatch.start();
  }

  connect(line: Line): void {
    this.delivery.startAnew();
    this.silenceWatch.hear();
    this.line = line;
  }

  /**
   * Drops the line without closing it, so whoever wants to close it has to take it from the page
   * first. The line is gone before the event is fired, so listeners find connected() false.
   */
  disconnect(): void {
    this.silenceWatch.cancel();
    this.line = undefined;
    this.isAlone = true;
    this.fire('docloaded', { status: false });
  }

  hear(message: string): void {
    this.silenceWatch.hear();
    // A name, an optional colon and blank, then all the rest with its line breaks: 'celladdress:
    // B2' gives 'celladdress' and 'B2'. Names without a handler are passed over.
    const [, name = '', rest = ''] = /^(\w+):? ?([^]*)/.exec(message)!;
    this.answers[name]?.(rest);
  }

  private readonly answers: Record<string, (rest: string) => void> = {
    pong: () => this.delivery.onPong(),
    status: (rest) => {
      const { type, viewid } = fieldsOf(rest);
      this.docLoadedOnce = true;
      // Fired before the type, the view's id and the parts are set, so listeners still find the
      // values from before.
      this.fire('docloaded', { status: true });
      Object.assign(this.docLayer, { docType: type, viewId: Number(viewid) });
      if (type === 'spreadsheet') this.docLayer.sheets = this.sheets;
      if (type === 'presentation') this.docLayer.slides = this.sheets;
      this.onParts(rest);
    },
    statusupdate: (rest) => this.onParts(rest),
    // The number stands after the last equals sign. Slides follow the core unless a switch is
    // under way; for sheets only the core's place is noted.
    setpart: (rest) => {
      const part = Number(rest.split('=').at(-1));
      this.way.corePart = part;
      if (this.isPresentationOrDrawing() && !this.way.isUnderWay) this.docLayer.selectedPart = part;
    },
    viewinfo: (rest) => {
      this.views = JSON.parse(rest).map(({ id }: { id: number | string }) => Number(id));
      this.isAlone = this.views.length < 2;
      this.fire('updateviewslist');
    },
    cursorvisible: (rest) => {
      this.isCursorVisible = rest === 'true';
      // News of the cursor also ends the text selection, until textselection tells of another.
      this.isSelected = false;
      this.fire('caretallowed', { isAllowed: this.isCursorVisible });
    },
    invalidatecursor: (rest) => {
      const { viewId, rectangle } = JSON.parse(rest);
      this.docLayer.ownCaret.bounds = boundsOf(rectangle);
      const now = Bounds.parse(rectangle)!;
      // The first place counts as no move, since before and now are the same then.
      const before = this.caret ?? now;
      this.caret = now;
      const selected = this.selectedByOthers[viewId] ?? [];
      if (isDeletion({ before, now, selected })) onDeletion(this as unknown as DocumentMap);
      // One's own moves go to the taken text in any case, those of others only while they have
      // nothing selected. The check comes after that, so that it knows of the move.
      if (Number(viewId) === this.docLayer.viewId) this.takenText.onOwnMove(before, now);
      else if (selected.length === 0) this.takenText.onMoveBy(Number(viewId), before, now);
      this.takenText.check(Number(viewId), this.caretsOfOthers[viewId]);
      this.fire('caretplaced', { before: before.min.y, now: now.min.y });
    },
    textviewselection: (rest) => {
      const { viewId, selection } = JSON.parse(rest);
      this.selectedByOthers[viewId] = Bounds.parseArray(selection)!;
    },
    textselection: (rest) => (this.isSelected = rest !== 'EMPTY'),
    graphicselection: (rest) => {
      this.fire('coreshape');
      // The page takes what is selected for the shape then.
      if (!rest.startsWith('EMPTY') || !this.isSelected) this.fire('selectioncontent', { content: '' });
    },
    textselectioncontent: (content) => this.fire('selectioncontent', { content }),
    invalidatesheetgeometry: () => void (hasJustResized() || this.fire('cellsmoved')),
    invalidatetiles: (rest) => {
      const { part = '', ...area } = fieldsOf(rest);
      const [x = 0, y = 0, width = 0, height = 0] = ['x', 'y', 'width', 'height'].map((name) =>
        Number(area[name]),
      );
      const isInSight = this.docLayer.docType === 'text' || Number(part) === this.docLayer.selectedPart;
      // For a text this is false, and spreading false adds nothing, so the band has no sides and
      // only a top and a bottom.
      const sides = this.docLayer.docType !== 'text' && { left: x, right: x + width };
      const band = { top: y, bottom: y + height, ...sides };
      if (isInSight) this.fire('repainted', band);
      // Both quotients have to be above 1.5. An area 765 high and 2550 wide gives min(3, 2) = 2
      // and counts as changed rows; one 255 high gives 1 at most, however wide it is.
      if (isInSight && this.docLayer.sheets && Math.min(height / 255, width / 1275) > 1.5) {
        // Fixed now, so that a later change of paintingMs does not move it.
        const paintedMs = Date.now() + this.paintingMs;
        this.fire('rowschanged');
        void tellIfSorted(this as unknown as DocumentMap, this.isWriting, {
          isPainted: () => Date.now() >= paintedMs,
          haveSorted: () => Date.now() < this.sortedMs + 1000,
        });
      }
      // Comes for areas out of sight, too, and even with paintingMs 0 not before the handler has
      // returned.
      setTimeout(() => this.fire('picturecame', band), this.paintingMs);
    },
    graphicviewselection: (rest) => {
      const { viewId, selection } = JSON.parse(rest);
      // Both the place that the shape has left and the one it has come to are told. With no
      // earlier place, or one that is not four numbers, height falls back to 0 and nothing is
      // fired.
      for (const place of [this.shapesOfOthers[viewId], selection]) {
        const [left = 0, top = 0, width = 0, height = 0] = String(place).split(',').map(Number);
        if (height) this.fire('othersmoved', { top, bottom: top + height, left, right: left + width });
      }
      this.shapesOfOthers[viewId] = selection;
    },
    invalidateviewcursor: (rest) => {
      const { viewId, rectangle } = JSON.parse(rest);
      const now = Bounds.parse(rectangle)!;
      const before = this.caretsOfOthers[viewId];
      const { y: top } = now.min;
      // Only a change of line counts. 2 * top - now.max.y is one caret height above the top: a
      // caret from 1000 to 1300 gives 700, or less if it stood higher before. All below may have
      // moved, so there is no lower end.
      if (this.docLayer.docType === 'text' && before?.min.y !== top)
        this.fire('othersmoved', {
          top: Math.min(2 * top - now.max.y, before?.min.y ?? top),
          bottom: Infinity,
        });
      this.caretsOfOthers[viewId] = now;
      this.takenText.check(Number(viewId), now);
    },
    celladdress: (address) => {
      this.selectedCells = address;
      this.fire('corecell', { address });
    },
    window: (rest) => {
      const { id, action, type } = JSON.parse(rest);
      if (action === 'created') noteWindow(Number(id), type === 'tabulo-input-win');
    },
    cellformula: (formula) => this.fire('corecell', { formula }),
    statechanged: (rest) => {
      const [command, state] = rest.split('=');
      const isAboutCell = command === '.vyn:InsertMode' && this.docLayer.sheets;
      if (!isAboutCell) return;
      // '.vyn:InsertMode=' with nothing behind it means that nobody writes in the cell any more.
      this.isWriting = state !== '';
      this.fire('cellwriting', { isWriting: this.isWriting });
    },
  };

  /**
   * Kept so that the way can have the list gone through again without a new message from the core.
   */
  private lastStatus = '';

  private onParts(status: string): void {
    this.lastStatus = status;
    const part = Number(fieldsOf(status)['current']);
    const isText = this.docLayer.docType === 'text';
    // A text is all on one.
    const names = isText ? ['Text'] : status.split('\n').slice(1);
    // The way is asked before the names are replaced, so the function it was given still yields
    // the old list to compare with.
    Object.assign(this.docLayer, { selectedPart: this.way.onList(names, part), partCount: names.length });
    Object.assign(this.sheets, { sheetNames: names });
  }
}

/** As the sheet's layer does it. */
function placeNamedIn(message: string): { x: number; y: number } | undefined {
  const [, what, number] = /^vyn \.vyn:Select(Row|Column)\b.*?"value":(\d+)/.exec(message) ?? [];
  // Half a row further is the middle: value 3 gives 3.5 usual rows. Without a match this is NaN,
  // but the function returns before using it.
  const middle = Number(number) + 0.5;
  if (!what) return undefined;
  return what === 'Row' ? { x: 1, y: middle * usualRowTwips } : { x: middle * usualColumnTwips, y: 1 };
}

/**
 * Reads the first line only: 'type=text current=0' gives type 'text' and current '0'. The values
 * stay strings.
 */
function fieldsOf(status: string): Record<string, string> {
  const [fields = ''] = status.split('\n');
  return Object.fromEntries(fields.split(' ').map((field) => field.split('=')));
}

/**
 * '100,200,10,300' reaches from lat -200 to -500 and from lng 100 to 110.
 */
function boundsOf(rectangle: string): LatLngBounds | undefined {
  if (rectangle === 'EMPTY') return undefined;
  const [x = 0, y = 0, width = 0, height = 0] = rectangle.split(',').map(Number);
  return new LatLngBounds({ lat: -y, lng: x }, { lat: -y - height, lng: x + width });
}
