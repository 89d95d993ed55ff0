import { EventHub } from '../../src/base/event-hub';
import type { LatLng } from '../../src/base/geometry';
import { LatLngBounds } from '../../src/base/lat-lng-bounds';
import { Delivery } from '../../src/channel/delivery';
import { kindOf } from '../../src/channel/message-kinds';
import { Turns } from '../../src/channel/turns';
import type { MapEvents } from '../../src/map/events';
import type { Map as DocumentMap } from '../../src/map/map';
import { RequestedSheets } from '../../src/sheet/requested-sheets';
import type { SheetLayer } from '../../src/sheet/sheet-layer';
import { ConnectionGap } from '../../src/typing/lost-connection/connection-gap';
import type { TypedMessages } from '../../src/typing/typed-messages';
import type { Line } from './line';

/** What the page does about a lost connection, with no more around it than it asks of the map and the channel. */
export class BarePage extends EventHub<MapEvents> {
  isAlone = true;
  readonly connection = { outage: 'away' };
  readonly wopi = { DisableInactiveMessages: true };
  views: number[] = [];
  hasInfoForView = (id: number): boolean => this.views.includes(id);
  isCursorVisible = false;
  docLoadedOnce = false;
  private readonly states: Record<string, string> = {};
  readonly stateChangeHandler = { getItemValue: (command: string) => this.states[command] };
  readonly coreWindows = { isFormulaTyped: false };
  /** What the page has said that it could not do. */
  notice: string | undefined;
  readonly uiManager = { showSnackbar: (notice: string) => (this.notice = notice) };
  readonly docLayer = {
    docType: '',
    viewId: -1,
    selectedPart: 0,
    ownCaret: { bounds: undefined as LatLngBounds | undefined },
    textSelections: {
      start: undefined as LatLngBounds | undefined,
      end: undefined as LatLngBounds | undefined,
      text: { empty: () => !this.isSelected },
    },
    graphicSelection: new BareSelection(),
    sheets: { sheetNames: [] as string[], corePart: 0 },
    slides: undefined as { slideIds: string[] } | undefined,
    isSheetRTL: () => false,
    latLngToTwips: ({ lat, lng }: LatLng) => ({ x: lng, y: -lat }),
  };

  readonly delivery = new Delivery((message) => this.line?.send(message));
  readonly turns = new Turns((message) => this.sendMessage(String(message)));
  readonly gap: ConnectionGap;
  private readonly requestedSheets: RequestedSheets;
  line: Line | undefined;
  private isSelected = false;

  constructor(signal: AbortSignal) {
    super();
    Object.assign(app, {
      socket: this,
      file: { tabulo: { cellCursor: { visible: true, address: [0, 0] } } },
    });
    this.gap = new ConnectionGap(this as unknown as DocumentMap, {} as TypedMessages, () => {});
    this.gap.listen(signal);
    this.requestedSheets = this.createRequestedSheets(signal);
  }

  private createRequestedSheets(signal: AbortSignal): RequestedSheets {
    const { docLayer } = this;
    const { sheets } = docLayer;
    const layer = {
      ended: { signal },
      get selectedPart() {
        return docLayer.selectedPart;
      },
      get sheetNames() {
        return sheets.sheetNames;
      },
      get corePart() {
        return sheets.corePart;
      },
      geometryUpdates: { refreshView() {} },
      requestCellCursor() {},
      handleStatusAgain() {},
    };
    return new RequestedSheets(this as unknown as DocumentMap, layer as unknown as SheetLayer);
  }

  isPermissionEdit = (): boolean => true;
  isPresentationOrDrawing = (): boolean => this.docLayer.docType === 'presentation';
  connected = (): boolean => this.line !== undefined;

  /** What the user does. Another sheet or slide is shown at once. */
  act(message: string): void {
    const isOnSlide = this.isPresentationOrDrawing();
    const isSwitch = message.startsWith('setclientpart ');
    if (isSwitch && isOnSlide && this.isCursorVisible) this.sendMessage('resetselection');
    this.sendMessage(message);
    if (!isSwitch) return;
    const part = Number(message.split('=')[1]);
    if (part !== this.docLayer.selectedPart && !isOnSlide) this.requestedSheets.add(part);
    this.docLayer.selectedPart = part;
  }

  sendMessage(message: string): void {
    if (kindOf(message) !== 'own' && (this.turns.holdBack(message) || this.delivery.holdBack(message)))
      return;
    this.delivery.note(message);
    this.line?.send(message);
  }

  /** Until the core is on another sheet. */
  get isHoldingKeys(): boolean {
    return this.turns['waiting'] !== undefined;
  }

  connect(line: Line): void {
    this.delivery.startAnew();
    this.line = line;
  }

  disconnect(): void {
    this.line?.close();
    this.line = undefined;
    this.isAlone = true;
    this.fire('docloaded', { status: false });
  }

  hear(message: string): void {
    const [, name = '', rest = ''] = /^(\w+):? ?([^]*)/.exec(message)!;
    this.answers[name]?.(rest);
  }

  private readonly answers: Record<string, (rest: string) => void> = {
    pong: () => this.delivery.onPong(),
    status: (rest) => {
      const { type, viewid, current } = fieldsOf(rest);
      const isUserKnown = Number(viewid) === this.docLayer.viewId;
      this.docLoadedOnce = true;
      this.docLayer.graphicSelection.heard = '';
      this.fire('docloaded', { status: true });
      Object.assign(this.docLayer, { docType: type, viewId: Number(viewid) });
      if (type === 'spreadsheet') this.onSheets(rest, isUserKnown);
      if (type === 'presentation') this.onSlides(rest, Number(current));
    },
    statusupdate: (rest) => this.docLayer.docType === 'spreadsheet' && this.onSheets(rest),
    setpart: (rest) => {
      const part = Number(rest.split('=').at(-1));
      if (this.isPresentationOrDrawing()) this.docLayer.selectedPart = part;
      else {
        this.docLayer.sheets.corePart = part;
        this.requestedSheets.onArrival(part);
      }
    },
    viewinfo: (rest) => {
      this.views = JSON.parse(rest).map(({ id }: { id: number | string }) => Number(id));
      this.isAlone = this.views.length < 2;
      this.fire('updateviewslist');
    },
    cursorvisible: (rest) => {
      this.isCursorVisible = rest === 'true';
      this.isSelected = false;
    },
    invalidatecursor: (rest) => {
      this.docLayer.ownCaret.bounds = boundsOf(JSON.parse(rest).rectangle);
      this.fire('caretplaced');
    },
    textselectionstart: (rest) => (this.docLayer.textSelections.start = boundsOf(rest)),
    textselectionend: (rest) => (this.docLayer.textSelections.end = boundsOf(rest)),
    textselection: (rest) => (this.isSelected = rest !== 'EMPTY'),
    graphicselection: (rest) => {
      this.docLayer.graphicSelection.hear(rest);
      // The page takes what is selected for the shape then.
      if (!rest.startsWith('EMPTY') || !this.isSelected) this.fire('selectioncontent', { content: '' });
    },
    textselectioncontent: (content) => this.fire('selectioncontent', { content }),
    invalidatesheetgeometry: () => this.fire('cellsmoved'),
    celladdress: (address) => this.fire('corecell', { address }),
    cellformula: (formula) => this.fire('corecell', { formula }),
    statechanged: (rest) => {
      const [commandName = '', state = ''] = rest.split('=');
      this.states[commandName] = state;
      this.fire('commandstatechanged', { commandName, state });
    },
  };

  private onSlides(status: string, part: number): void {
    const { selectedPart } = this.docLayer;
    this.docLayer.slides = { slideIds: status.split('\n').slice(1) };
    // A core that knows nobody who comes back begins at the first one.
    if (part !== selectedPart) this.delivery.lead(`setclientpart part=${selectedPart}`);
  }

  private onSheets(status: string, isUserKnown = true): void {
    const part = Number(fieldsOf(status).current);
    const sheetNames = status.split('\n').slice(1);
    this.docLayer.sheets.corePart = part;
    const wish = this.requestedSheets.findAgain(sheetNames, isUserKnown ? part : undefined);
    this.docLayer.sheets.sheetNames = sheetNames;
    if (wish) this.requestedSheets.askAgain(wish);
    if (wish || this.requestedSheets.isUpToDate(part)) this.docLayer.selectedPart = wish?.part ?? part;
  }
}

/** The shape that the core has told of. */
class BareSelection {
  heard = '';

  hear(text: string): void {
    this.heard = text;
  }

  get isAny(): boolean {
    return this.heard.includes('{');
  }

  clearUntold(): void {}
}

function fieldsOf(status: string): Record<string, string> {
  const [fields = ''] = status.split('\n');
  return Object.fromEntries(fields.split(' ').map((field) => field.split('=')));
}

function boundsOf(rectangle: string): LatLngBounds | undefined {
  if (rectangle === 'EMPTY') return undefined;
  const [x = 0, y = 0, width = 0, height = 0] = rectangle.split(',').map(Number);
  return new LatLngBounds({ lat: -y, lng: x }, { lat: -y - height, lng: x + width });
}
