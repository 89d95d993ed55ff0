import { columnOfAddress, rowOfAddress } from '../../base/cell-address';
import { isAction, isSave, isSwitch } from '../../channel/delivery';
import type { OutgoingMessage } from '../../channel/transport';
import { VYNKey, VYNModifier } from '../../map/key-codes';
import type { MapEvents } from '../../map/events';
import type { Map as DocumentMap } from '../../map/map';
import { messageToGoToCell, messageToPress } from './cell-text';
import { isBlind, opensCell, restoreHeldText, withHeldText, withoutHeldText } from './held-text';
import { keysToStart, leadsOn, leadsOnward, lineAfter, type LineOfCells } from './line-of-cells';
import { markInText } from './moves-in-text';
import { sheetNameIn, sheetNamesOf, withSheetName } from './named-sheets';
import { isAnswered, pressKey, untilAnswered, untilNewsIsHere } from './nearby-text';
import { countEmptyCells, findNextCells, nextTextIn, writes } from './next-cells';
import { isDoubleClick } from './open-text';
import { isSameInput, mayEmpty, mayHold, OwnTexts } from './own-texts';
import {
  deletionIn,
  isCopy,
  isFormat,
  isPicture,
  isShortcut,
  isTyping,
  isUndoOrRedo,
  keyOf,
  type TypedText,
} from './typed-text';
import { wayToSelect } from './selected-cells';
import { listTyped } from './typed-summary';
import { isUnshared, isUserKnown } from './witnesses';
import { isForWindow, WrittenFormula } from './written-formula';

interface Start {
  viewId: number;
  sheetName: string;
  /** Of several cells, the first and the last one. */
  address: string;
  /** The one of these that one writes in. */
  cursor: readonly [column: number, row: number];
  /** What it held. */
  formula: string;
  line: LineOfCells;
  /** Nobody else had the document open, who could have moved the cell since. */
  isAlone: boolean;
}

/** A cell that the user has written in lately, and what: it tells whether others have moved the cells since. */
interface Landmark {
  sheetName: string;
  address: string;
  text: string;
}

export interface Journey {
  start: Start;
  landmark?: Landmark | undefined;
  /** All that was done since. */
  actions: OutgoingMessage[];
  /** So many of these, the last ones, have perhaps not arrived. */
  uncertainCount: number;
  /** We have moved the core's cursor on the way back, or to look ahead. */
  hasLeft?: boolean;
}

/**
 * Remembers a cell where the core and we were last at one, and what the user has done since. A text has to be searched
 * for the place of the last letters, but a cell has an address: after a lost connection, everything can be done again from
 * there, and what had arrived already is written over with the same.
 */
export class CellJourney {
  private address = '';
  /** Where that is, unless the user has gone to another sheet since. */
  private addressSheet: string | undefined;
  /** So many actions had arrived when the core told that, if none was under way. */
  private toldCount: number | undefined;
  private formula = '';
  /** Somebody writes in a cell. That is in no document yet, and a core may forget it. */
  private isWriting = false;
  /** After F2, or a double click. */
  private arrowsStayInText = false;
  private journey: Journey | undefined;
  private readonly bar = new WrittenFormula();
  private readonly ownTexts = new OwnTexts();
  /** Which cell was selected on each sheet that the user has left; empty where the core had yet to tell. */
  private readonly addresses = new Map<string, string>();
  /** Where the user was when the page looked at the next cells there, and the connection was lost meanwhile. */
  private strayed: { sheetName: string; address: string } | undefined;
  /** Where the core has been since we went back. */
  private sheetsOnWay = new Set<string>();
  private landmark: Landmark | undefined;
  /** The last text that the core has told of, and where it had its cursor by then. */
  private lastFilled: Landmark | undefined;
  /** Others have moved cells since we were last told where the core's cursor is, and went there by the address once more. */
  private isMisled = false;
  /** The core came back with its cursor in another place than the user's, as from a file that it has read anew. */
  private isCursorStrange = false;
  /** Of the last cell that was looked at, if the user had seen that text there. */
  private familiarText = '';

  constructor(private readonly map: DocumentMap) {}

  listen(signal: AbortSignal): void {
    const { map } = this;
    map.on('corecell', (cell) => this.onCell(cell), signal);
    map.on(
      'commandstatechanged',
      ({ commandName, state }) => {
        if (commandName === '.vyn:InsertMode') this.isWriting = state.trim() !== '' && state !== 'disabled';
      },
      signal,
    );
    map.on('docloaded', ({ status }) => status && this.bar.end(), signal);
    map.on('cellsmoved', () => this.onCellsMoved(), signal);
  }

  private onCellsMoved(): void {
    this.isMisled = true;
    this.landmark = undefined;
    this.lastFilled = undefined;
  }

  private onCell({ address, formula }: MapEvents['corecell']): void {
    if (address !== undefined) {
      const { isSettled, arrivedCount } = app.socket!.delivery;
      this.address = address;
      this.addressSheet = this.sheetName;
      this.toldCount = isSettled ? arrivedCount : undefined;
    }
    if (formula !== undefined) {
      this.formula = formula;
      // It may also be for the next cell, of which the core tells right afterwards.
      if (formula !== '')
        this.lastFilled = { sheetName: this.sheetName, address: this.address, text: formula };
      this.bar.onFormula(formula, this.isWriting);
    }
  }

  /** Where the core has its cursor. The page may show another sheet already. */
  private get sheetName(): string {
    return sheetNamesOf(this.map)[this.map.docLayer?.sheets?.corePart ?? 0] ?? '';
  }

  private get selection(): Pick<Start, 'address' | 'cursor'> {
    return { address: this.address, cursor: app.file.tabulo.cellCursor.address };
  }

  /** Tells the arrow keys that move in the text of a cell from those that lead to the next one. */
  markMove(message: OutgoingMessage): OutgoingMessage {
    const marked = this.arrowsStayInText ? markInText(message) : message;
    const isSheet = this.map.docLayer?.docType === 'spreadsheet';
    if (opensCell(message))
      this.arrowsStayInText = isSheet && (isDoubleClick(message) || !this.arrowsStayInText);
    else if (leadsOn(String(marked)) || keyOf(message) === VYNKey.ESCAPE) this.arrowsStayInText = false;
    return marked;
  }

  /** Called before each thing that the user does. */
  note(message: OutgoingMessage): void {
    this.settle();
    if (isSwitch(message)) {
      this.addresses.set(this.sheetName, this.knownAddress);
      this.addressSheet = undefined;
    } else if (isAction(message)) this.noteArrival();
    this.noteHeldText();
    this.journey?.actions.push(this.withHeldText(withSheetName(this.map, message)));
    this.ownTexts.note(message);
    const isInBar = this.map.coreWindows.isFormulaTyped && isForWindow(message);
    // The first letters may go to the cell, before the core has told that the line has the keyboard.
    if (isInBar || (isTyping(message) && !leadsOn(message))) this.noteInBar(message);
    else if (isAction(message)) this.bar.end();
  }

  /** One may have opened the cell before the core told what it holds. */
  private noteHeldText(): void {
    const { actions = [] } = this.journey ?? {};
    const last = actions.findLastIndex(isAction);
    if (isBlind(actions[last]) && this.isCellTold)
      actions[last] = withHeldText(String(withoutHeldText(actions[last]!)), this.formula);
  }

  /**
   * On another sheet, the way begins where the core has its cursor there. If it is slow to tell, that is where the user has
   * left it.
   */
  private noteArrival(): void {
    const way = this.journey?.actions.findLast(isAction);
    const sheetName = way && sheetNameIn(way);
    if (!sheetName) return;
    const address = sheetName === this.addressSheet ? this.address : this.addresses.get(sheetName);
    if (address) this.journey!.actions.push(messageToGoToCell(address));
  }

  /** Also for what is typed there before the page hears that the connection is gone. */
  noteInBar(message: OutgoingMessage): void {
    // What the core has told last may be for the cell before.
    const isOnWay = !app.socket!.delivery.isSettled && this.journey?.actions.map(String).some(leadsOn);
    this.bar.note(message, isOnWay ? '' : this.formula);
  }

  /** The connection is lost. Undefined when the user was in no cell. */
  end(): Journey | undefined {
    this.settle();
    const { journey, landmark } = this;
    this.journey = undefined;
    this.isWriting = false;
    return journey && { landmark, ...journey };
  }

  /** The text in the formula's line with the last letters, of which the core may have told nothing yet. */
  get writtenText(): TypedText {
    return this.bar.complete(this.formula);
  }

  /** Who opens a cell goes on in what it holds, unless that was written since the user has come there. */
  private withHeldText(message: OutgoingMessage): OutgoingMessage {
    if (!opensCell(message)) return message;
    const { start, actions } = this.journey!;
    // What was written before Escape is gone.
    const begin = actions.findLastIndex(
      (action) => leadsOn(String(action)) || keyOf(action) === VYNKey.ESCAPE,
    );
    if (actions.slice(begin + 1).some(writes)) return message;
    if (begin < 0) return withHeldText(message, start.formula);
    // A double click in an open cell selects a word. Right after the way to another one, that is not told yet.
    if (this.isWriting && isDoubleClick(message) && app.socket!.delivery.isNewsCertain) return message;
    return withHeldText(message, this.isCellTold ? this.formula : undefined);
  }

  private settle(): void {
    const { isNewsCertain, uncertainCommands } = app.socket!.delivery;
    const { journey } = this;
    if (journey && (journey.hasLeft || this.isWriting || endsInText(journey) || !isNewsCertain)) return;
    // The core tells nothing new of that, but what is pasted next may need it.
    if (journey && uncertainCommands.some(({ message }) => isCopy(message))) return;
    if (!this.isWriting) this.bar.end();
    const { address, formula, map, sheetName } = this;
    const layer = map.docLayer;
    const isInCell =
      layer?.docType === 'spreadsheet' &&
      app.file.tabulo.cellCursor.visible &&
      !layer.graphicSelection.isAny &&
      !this.isWriting;
    if (isInCell) this.ownTexts.see(`${sheetName}!${address}`, formula);
    const line = journey ? lineAfter(journey) : [];
    if (journey) this.noteLandmark(journey);
    this.journey = undefined;
    if (!isInCell || !sheetName || !address) return;
    const { viewId } = layer;
    const start = { viewId, sheetName, ...this.selection, formula, line, isAlone: map.isAlone };
    this.journey = { start, actions: [], uncertainCount: 0 };
  }

  private noteLandmark({ start, actions }: Journey): void {
    if (!actions.some(writes)) return;
    const text = nextTextIn(actions);
    const isPlain = !start.address.includes(':') && !inFirstCell(actions).some(opensCell);
    // Whoever has come back there may have written something else.
    const isKnown = text !== '' && isPlain && actions.every(staysOnward);
    this.landmark = isKnown
      ? { sheetName: start.sheetName, address: start.address, text }
      : this.findLastWritten(actions);
  }

  /** If the core has told of it. A text that only begins so is in the same place. */
  private findLastWritten(actions: readonly OutgoingMessage[]): Landmark | undefined {
    const last = actions.findLastIndex(writes);
    const begin = actions.slice(0, last).findLastIndex((action) => leadsOn(String(action))) + 1;
    const cell = actions.slice(begin);
    const { lastFilled } = this;
    if (!lastFilled || inFirstCell(cell).some(opensCell)) return undefined;
    return beginsWith(nextTextIn(cell), lastFilled.text) ? lastFilled : undefined;
  }

  /** What had arrived in the cell is not there any more. */
  private hasGone({ actions, uncertainCount }: Journey): boolean {
    const isWritten = nextTextIn(actions.slice(0, actions.length - uncertainCount)) !== '';
    return isWritten && this.formula === '' && !actions.some(mayEmpty);
  }

  /** Between two empty cells, only what stands elsewhere tells one from the other. */
  private async isLandmarkThere({ start, landmark }: Journey): Promise<boolean> {
    if (this.formula !== '' || landmark?.sheetName !== start.sheetName) return true;
    goTo(landmark.address);
    await untilNewsIsHere();
    // The core may have completed what was typed.
    return beginsWith(this.formula, landmark.text) || isSameInput(landmark.text, this.formula);
  }

  /**
   * Goes back to the cell over a new connection, unless it is `lost`. `unsure` when others may have moved the cells, so that
   * each has to be looked at before something is written there. Some of what has waited may have been done over a
   * connection that went again.
   */
  async goBack(
    journey: Journey,
    waiting: readonly OutgoingMessage[],
  ): Promise<'inPlace' | 'unsure' | 'lost'> {
    this.familiarText = '';
    this.isMisled = false;
    // The page may just be sending the core to the sheet in sight.
    await Promise.resolve();
    if (!(await isAnswered())) return 'lost';
    const isCursorThere = this.isCursorThere(journey);
    if (!journey.hasLeft) this.isCursorStrange = !this.isCursorKept(journey.start);
    // Others may have moved that, too.
    const start = isCursorThere ? { ...journey.start, ...this.selection } : journey.start;
    Object.assign(journey, { start, hasLeft: true, actions: withFirstText(journey) });
    if (!(await this.goToStart(journey, waiting))) return 'lost';
    this.sheetsOnWay = new Set([start.sheetName]);
    if (this.strayed?.sheetName === start.sheetName) this.strayed = undefined;
    // From here on, it is known again in which line of cells we are.
    this.journey = { start, actions: [], uncertainCount: 0 };
    // What is written now does not go on in what was written last.
    this.ownTexts.note(messageToGoToCell(start.address));
    return isCursorThere || isUnshared(this.map, start) ? 'inPlace' : 'unsure';
  }

  /** Since the user's last action. The core does not tell what has not changed. */
  private get isAddressTold(): boolean {
    const { isSettled, arrivedCount } = app.socket!.delivery;
    return isSettled && this.toldCount === arrivedCount;
  }

  private get isCellTold(): boolean {
    return this.isAddressTold || app.socket!.delivery.isNewsCertain;
  }

  private get knownAddress(): string {
    if (this.isAddressTold) return this.address;
    return this.journey && !this.journey.actions.some(mayLeaveCell) ? this.journey.start.address : '';
  }

  /**
   * On the sheet that this leads to. A core that still knows the user is there already, and so is any core that has been
   * there on this way. False when nobody knows where.
   */
  findPlaceOn(way: OutgoingMessage, next: readonly OutgoingMessage[], { start }: Journey): boolean {
    const name = sheetNameIn(way) ?? '';
    const hasOwnPlace = /^(mouse type=buttondown|vyn \.vyn:GoToCell) /.test(String(next.find(isAction)));
    const lastAddress = this.strayed?.sheetName === name ? this.strayed.address : undefined;
    if (lastAddress) this.strayed = undefined;
    const leftAddress = this.addresses.get(name);
    // The core has read the document anew, or it may have, and nobody has moved that cell.
    const mayBeAnew = this.isCursorStrange || isUnshared(this.map, start);
    const isKept = isUserKnown(this.map, start) && !(mayBeAnew && leftAddress);
    const isThere = !lastAddress && (isKept || this.sheetsOnWay.has(name));
    const address = hasOwnPlace || isThere ? undefined : (lastAddress ?? leftAddress);
    this.sheetsOnWay.add(name);
    if (address) goTo(address);
    return address !== '';
  }

  /** The core, and also the page, which sends it to the sheet that it shows. */
  private isOnSheet({ sheetName }: Start): boolean {
    const shownName = sheetNamesOf(this.map)[this.map.docLayer!.selectedPart];
    return this.sheetName === sheetName && shownName === sheetName;
  }

  /** A core that still knows the user has kept the cursor in the cell. */
  private isCursorThere({ start, actions, hasLeft }: Journey): boolean {
    const isKnown = isUserKnown(this.map, start) && this.isOnSheet(start);
    // It may have come back from another sheet just now, and not told where it is on this one.
    const isTold = this.addressSheet === start.sheetName;
    return isKnown && isTold && !hasLeft && !actions.some(mayLeaveCell) && this.isCursorKept(start);
  }

  /** A core that has read the sheet anew may give out the same number, and a cursor from the file. */
  private isCursorKept(start: Start): boolean {
    const { address } = start;
    if (this.address === address) return true;
    if (isUnshared(this.map, start) || this.address === 'A1') return false;
    return this.isNear(start);
  }

  /**
   * Looks at this cell before these actions are done there. `inPlace` when that shows that nothing has moved, `own` when they
   * write over another text of the user, and `strange` when that may be somebody else's.
   */
  look(actions: readonly OutgoingMessage[]): 'inPlace' | 'own' | 'strange' | 'unsure' {
    const { formula, ownTexts, familiarText } = this;
    if (this.isMisled) return 'strange';
    if (formula !== '' && isSameInput(nextTextIn(actions), formula)) return 'inPlace';
    const cell = `${this.sheetName}!${this.address}`;
    const next = actions.find((action) => writes(action) || leadsOn(String(action)));
    const isWritten = next !== undefined && writes(next);
    if (isWritten && !ownTexts.areIn(cell, formula))
      // If all had moved, this text would have been in the last cell, or that one here.
      return familiarText && familiarText !== formula ? 'inPlace' : 'strange';
    this.familiarText = ownTexts.wasSeen(cell, formula) ? formula : '';
    return isWritten && formula !== '' ? 'own' : 'unsure';
  }

  /**
   * These open a cell. So many belong to what was typed there, if it may have that already, or a newer text: all that has
   * arrived is in the document.
   */
  countDoubtful(actions: readonly OutgoingMessage[], hasArrived: boolean): number {
    const edit = inFirstCell(actions);
    if (this.formula === '' || this.isWriting || !edit.some(isTyping)) return 0;
    const held = this.formula.toUpperCase();
    const steps = edit.filter(isTyping);
    // The first letter is there before all others, unless it was deleted again.
    const inDoubt = steps.some(deletionIn) ? edit : steps.slice(0, 1);
    const typed = [...listTyped(inDoubt, 'text').toUpperCase().replaceAll('\n', '')];
    const isDoubtful = hasArrived || typed.length === 0 || typed.some((letter) => held.includes(letter));
    return isDoubtful ? edit.length : 0;
  }

  /**
   * How many of these actions can be done at once: all in this cell, which we have looked at, and in the next ones that are
   * empty. None when somebody has written in this one meanwhile, or when the connection is lost.
   */
  async countSafe(actions: readonly OutgoingMessage[], signal: AbortSignal): Promise<number> {
    const { journey, address, formula } = this;
    const cells = findNextCells(actions);
    // Who writes over a text is likely to do so in the next cell, too.
    if (!journey || this.isWriting || formula !== '' || cells.length === 1) return cells[0]!.length;
    const here = { ...this.selection, line: lineAfter(journey) };
    this.isMisled = false;
    journey.hasLeft = true;
    this.strayed = { sheetName: this.sheetName, address };
    this.goToLine(here);
    const counting = countEmptyCells(this.map, cells, signal);
    this.goToLine(here);
    await untilNewsIsHere();
    if (signal.aborted) return 0;
    this.strayed = undefined;
    journey.hasLeft = false;
    const isSafe = this.formula === '' && !this.isMisled;
    return isSafe ? cells.slice(0, 1 + (await counting)).flat().length : 0;
  }

  private async goToStart(journey: Journey, waiting: readonly OutgoingMessage[]): Promise<boolean> {
    const { start, actions } = journey;
    const part = sheetNamesOf(this.map).indexOf(start.sheetName);
    if (part < 0 || !this.map.isPermissionEdit()) return false;
    const wasOnSheet = this.isOnSheet(start);
    const isCellThere = this.address === start.address && this.formula === start.formula;
    const isThere = wasOnSheet && isCellThere && !this.isWriting;
    // It may have kept more than the cell, such as a selection.
    if (isThere && actions.length + start.line.length === 0) return true;
    if (this.isWriting) pressKey(VYNKey.ESCAPE);
    // The page may show this sheet while the core is still on another one.
    send(`setclientpart part=${part}`);
    const addressOnReturn = this.address;
    this.goToCell(start);
    const isAlone = isUnshared(this.map, start);
    await (isAlone ? untilAnswered() : untilNewsIsHere());
    // Others may just have moved the cell, and the core's cursor with it.
    const here = this.selection;
    this.isMisled = false;
    // Others have moved the cells, or written in this one. Theirs must not be written over.
    const isSame =
      isAlone ||
      (mayHold({ start, actions: [...actions, ...waiting] }, this.formula) &&
        !this.hasGone(journey) &&
        (await this.isLandmarkThere(journey)));
    if (!isSame) {
      if (wasOnSheet) goTo(addressOnReturn);
      return false;
    }
    if (!isAlone) Object.assign(start, here);
    this.goToLine(start);
    await untilAnswered();
    // The core may have yet to tell how far that has led. To go there by the address would end the line.
    if (this.address !== start.address) await untilNewsIsHere();
    if (this.address === start.address) return true;
    // Others have changed the sheet meanwhile.
    if (this.isMisled && this.isNear(start)) {
      Object.assign(start, this.selection);
      this.isMisled = false;
      return true;
    }
    this.goToCell(start);
    await untilAnswered();
    return true;
  }

  /** In the same row or column, where cells go when others put some in front of them or take some out. */
  private isNear({ address }: Start): boolean {
    return [columnOfAddress, rowOfAddress].some((partOf) => partOf(address) === partOf(this.address));
  }

  /** Lets the core know where Enter will lead from this cell. */
  private goToLine({ line, ...cell }: Pick<Start, 'address' | 'cursor' | 'line'>): void {
    // It may be in a line that was begun later. Enter ends that.
    pressKey(VYNKey.RETURN);
    this.goToCell(cell);
    keysToStart(line, this.map.docLayer!.isSheetRTL()).forEach((key) => pressKey(key));
    line.forEach(send);
  }

  private goToCell({ address, cursor }: Pick<Start, 'address' | 'cursor'>): void {
    const way = wayToSelect(address, cursor);
    goTo(way?.from ?? address);
    if (!way) return;
    const { right, down } = way;
    const isRight = right > 0 !== this.map.docLayer!.isSheetRTL();
    pressKey(VYNModifier.SHIFT | (isRight ? VYNKey.RIGHT : VYNKey.LEFT), Math.abs(right));
    pressKey(VYNModifier.SHIFT | (down > 0 ? VYNKey.DOWN : VYNKey.UP), Math.abs(down));
  }
}

/** Cores write some of it in capitals. */
function beginsWith(text: string, beginning: string): boolean {
  return text.toUpperCase().startsWith(beginning.toUpperCase());
}

/** Leads to no cell where one may have been before. */
function staysOnward(message: OutgoingMessage): boolean {
  const action = String(message);
  if (!isAction(message) || isFormat(message)) return true;
  return leadsOn(action) ? leadsOnward(action) : isTyping(message);
}

function mayLeaveCell(message: OutgoingMessage): boolean {
  return isAction(message) && !isFormat(message) && (!isTyping(message) || leadsOn(message));
}

/** Somebody writes, even if the core has yet to tell so. */
function endsInText({ actions }: Pick<Journey, 'actions'>): boolean {
  const last = actions.findLast((message) => !/^\w*(key|mouse) .*type=(up|move)/.test(String(message)));
  // Some characters go to a window as keys. Enter ends the text.
  return /^(textinput |windowkey .*type=input char=(?!0|13 ))/.test(String(last));
}

/** What may be in no cell: all that has perhaps not arrived, and what was being written there before. */
export function unfinished({ actions, uncertainCount }: Journey): OutgoingMessage[] {
  const places = [...actions.keys()].filter((index) => isAction(actions[index]!));
  const arrived = actions.slice(0, places[Math.max(0, places.length - uncertainCount)]);
  return actions.slice(arrived.findLastIndex((action) => leadsOn(String(action))) + 1);
}

/** What is done before one goes to the next cell. */
function inFirstCell(actions: readonly OutgoingMessage[]): readonly OutgoingMessage[] {
  const end = actions.findIndex((action) => leadsOn(String(action)));
  return actions.slice(0, end < 0 ? undefined : end);
}

/** Where Escape has not arrived, the core may have kept the letters before it, in place of what the first cell held. */
function withFirstText(journey: Journey): OutgoingMessage[] {
  const { start, actions } = journey;
  const escape = inFirstCell(actions).lastIndexOf(messageToPress(VYNKey.ESCAPE));
  const [first = ''] = actions;
  const isOverText = escape > 0 && (opensCell(first) || (isTyping(first) && !deletionIn(first)));
  const mayBeKept = isOverText && unfinished(journey).length === actions.length;
  return mayBeKept ? actions.with(escape, withHeldText(String(actions[escape]), start.formula)) : actions;
}

/** What can be done a second time without harm. */
export function repeatable(actions: readonly OutgoingMessage[]): OutgoingMessage[] {
  const firstChange = actions.findIndex(isTyping);
  const repeated = actions.filter((message, index) => {
    const text = String(message);
    if (isForWindow(message) || isSave(message) || isPicture(text)) return false;
    // Rather one too many than one too few: it does nothing unless more was left undone.
    if (text.startsWith('vyn .vyn:Redo')) return true;
    // It takes back what is done again before it, and nothing older.
    if (isUndoOrRedo(message)) return firstChange >= 0 && firstChange < index;
    if (text.startsWith('vyn ')) return /^vyn \.vyn:(GoToCell|SelectAll|Copy$|Paste)/.test(text);
    return !isShortcut(text);
  });
  return repeated.flatMap(restoreHeldText);
}

function goTo(address: string): void {
  send(messageToGoToCell(address));
}

/** What the page does by itself is no action of the user, and waits for none. */
function send(message: string): void {
  app.socket!.delivery.send(message);
}
