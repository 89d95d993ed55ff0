import { EventHub } from '../../src/base/event-hub';
import type { LatLng } from '../../src/base/geometry';
import { LatLngBounds } from '../../src/base/lat-lng-bounds';
import { Delivery, isByUser } from '../../src/channel/delivery';
import { Turns } from '../../src/channel/turns';
import type { MapEvents } from '../../src/map/events';
import type { Map as DocumentMap } from '../../src/map/map';
import { ConnectionGap } from '../../src/typing/lost-connection/connection-gap';
import type { TypedMessages } from '../../src/typing/typed-messages';
import type { Line } from './line';

/** What the page does about a lost connection, with no more around it than it asks of the map and the channel. */
export class BarePage extends EventHub<MapEvents> {
  isAlone = true;
  isCursorVisible = false;
  docLoadedOnce = false;
  readonly coreWindows = { isFormulaTyped: false };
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
    graphicSelection: { isAny: false },
    sheets: undefined as { sheetNames: string[] } | undefined,
    isSheetRTL: () => false,
    latLngToTwips: ({ lat, lng }: LatLng) => ({ x: lng, y: -lat }),
  };

  readonly delivery = new Delivery((message) => this.line?.send(message));
  readonly turns = new Turns((message) => this.sendMessage(String(message)));
  readonly gap: ConnectionGap;
  line: Line | undefined;
  private isSelected = false;

  constructor(signal: AbortSignal) {
    super();
    Object.assign(app, { socket: this, file: { tabulo: { cellCursor: { visible: true } } } });
    this.gap = new ConnectionGap(this as unknown as DocumentMap, {} as TypedMessages, () => {});
    this.gap.listen(signal);
  }

  isPermissionEdit = (): boolean => true;
  isPresentationOrDrawing = (): boolean => this.docLayer.docType === 'presentation';
  connected = (): boolean => this.line !== undefined;

  sendMessage(message: string): void {
    if (isByUser(message) && this.delivery.holdBack(message)) return;
    this.delivery.note(message);
    this.line?.send(message);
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
      const [fields = '', ...sheetNames] = rest.split('\n');
      const { type, viewid } = Object.fromEntries(fields.split(' ').map((field) => field.split('=')));
      this.docLoadedOnce = true;
      this.fire('docloaded', { status: true });
      Object.assign(this.docLayer, { docType: type, viewId: Number(viewid), sheets: { sheetNames } });
    },
    viewinfo: (rest) => (this.isAlone = JSON.parse(rest).length < 2),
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
    textselectioncontent: (content) => this.fire('selectioncontent', { content }),
    celladdress: (address) => this.fire('celladdress', { address }),
    cellformula: (formula) => this.fire('cellformula', { formula }),
    statechanged: (rest) => {
      const [commandName = '', state = ''] = rest.split('=');
      this.fire('commandstatechanged', { commandName, state });
    },
  };
}

function boundsOf(rectangle: string): LatLngBounds | undefined {
  if (rectangle === 'EMPTY') return undefined;
  const [x = 0, y = 0, width = 0, height = 0] = rectangle.split(',').map(Number);
  return new LatLngBounds({ lat: -y, lng: x }, { lat: -y - height, lng: x + width });
}
