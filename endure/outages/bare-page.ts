import { EventHub } from '../../src/base/event-hub';
import type { LatLng } from '../../src/base/geometry';
import { LatLngBounds } from '../../src/base/lat-lng-bounds';
import { Delivery } from '../../src/channel/delivery';
import { kindOf } from '../../src/channel/message-kinds';
import { SilenceWatch } from '../../src/channel/silence-watch';
import { Turns } from '../../src/channel/turns';
import type { MapEvents } from '../../src/map/events';
import type { DocumentMap } from '../../src/map/map';
import { WayToPart } from '../../src/pages/way-to-part';
import { ConnectionGap } from '../../src/typing/lost-connection/connection-gap';
import type { TypedMessages } from '../../src/typing/typed-messages';
import type { Line } from './line';

interface Sheets {
  sheetNames: string[];
  corePart: number;
}

/** What the page does about a lost connection, with no more around it than it asks of the map and the channel. */
export class BarePage extends EventHub<MapEvents> {
  isAlone = true;
  readonly connection = { outage: 'away' };
  readonly wopi = { DisableInactiveMessages: true };
  views: number[] = [];
  hasInfoForView = (id: number): boolean => this.views.includes(id);
  isCursorVisible = false;
  docLoadedOnce = false;
  readonly textInput = { abortComposition() {} };
  readonly coreWindows = { isFormulaTyped: false };
  /** What the page has said that it could not do. */
  notice: string | undefined;
  readonly uiManager = { showSnackbar: (notice: string) => (this.notice = notice) };
  readonly docLayer = {
    docType: '',
    viewId: -1,
    selectedPart: 0,
    ownCaret: { bounds: undefined as LatLngBounds | undefined },
    textSelections: { text: { empty: () => !this.isSelected } },
    graphicSelection: { clearUntold() {} },
    sheets: undefined as Sheets | undefined,
    latLngToTwips: ({ lat, lng }: LatLng) => ({ x: lng, y: -lat }),
  };

  readonly delivery = new Delivery((message) => this.line?.send(message));
  readonly turns = new Turns((message) => this.sendMessage(String(message)));
  private readonly silenceWatch = new SilenceWatch(this.delivery, {
    isAnswerDue: () => true,
    onSilence: (isSilent) => this.fire('linesilent', { isSilent }),
    onDeath: () => this.disconnect(),
  });
  readonly gap: ConnectionGap;
  readonly way: WayToPart;
  line: Line | undefined;
  private isSelected = false;
  private readonly sheets: Sheets = { sheetNames: [], corePart: 0 };

  constructor(signal: AbortSignal) {
    super();
    Object.assign(app, { socket: this });
    this.gap = new ConnectionGap(this as unknown as DocumentMap, {} as TypedMessages);
    this.gap.listen(signal);
    this.way = new WayToPart(
      this as unknown as DocumentMap,
      () => ({
        names: this.sheets.sheetNames,
        part: this.docLayer.selectedPart,
        selected: [this.docLayer.selectedPart],
      }),
      signal,
    );
  }

  isPermissionEdit = (): boolean => true;
  isPresentationOrDrawing = (): boolean => this.docLayer.docType === 'presentation';
  connected = (): boolean => this.line !== undefined;

  get isAway(): boolean {
    return this.gap.isAway;
  }

  /** What the user does. Another sheet or slide is shown at once. */
  act(message: string): void {
    const isSwitch = message.startsWith('setclientpart ') && !this.gap.isAway;
    this.sendMessage(message);
    if (!isSwitch) return;
    this.docLayer.selectedPart = Number(message.split('=')[1]);
    this.way.follow();
  }

  sendMessage(message: string): void {
    if (kindOf(message) !== 'own' && this.gap.holdBack(message)) return;
    this.silenceWatch.wake();
    this.delivery.note(message);
    this.line?.send(message);
    this.silenceWatch.start();
  }

  connect(line: Line): void {
    this.delivery.startAnew();
    this.silenceWatch.hear();
    this.line = line;
  }

  disconnect(): void {
    this.silenceWatch.cancel();
    this.line = undefined;
    this.isAlone = true;
    this.fire('docloaded', { status: false });
  }

  hear(message: string): void {
    this.silenceWatch.hear();
    const [, name = '', rest = ''] = /^(\w+):? ?([^]*)/.exec(message)!;
    this.answers[name]?.(rest);
  }

  private readonly answers: Record<string, (rest: string) => void> = {
    pong: () => this.delivery.onPong(),
    status: (rest) => {
      const { type, viewid } = fieldsOf(rest);
      this.docLoadedOnce = true;
      this.fire('docloaded', { status: true });
      Object.assign(this.docLayer, { docType: type, viewId: Number(viewid) });
      if (type === 'spreadsheet') this.docLayer.sheets = this.sheets;
      this.onParts(rest);
    },
    statusupdate: (rest) => this.onParts(rest),
    setpart: (rest) => {
      const part = Number(rest.split('=').at(-1));
      this.sheets.corePart = part;
      if (this.isPresentationOrDrawing() && !this.way.isUnderWay) this.docLayer.selectedPart = part;
    },
    viewinfo: (rest) => {
      this.views = JSON.parse(rest).map(({ id }: { id: number | string }) => Number(id));
      this.isAlone = this.views.length < 2;
      this.fire('updateviewslist');
    },
    cursorvisible: (rest) => {
      this.isCursorVisible = rest === 'true';
      this.isSelected = false;
      this.fire('caretallowed', { isAllowed: this.isCursorVisible });
    },
    invalidatecursor: (rest) => {
      this.docLayer.ownCaret.bounds = boundsOf(JSON.parse(rest).rectangle);
      this.fire('caretplaced');
    },
    textselection: (rest) => (this.isSelected = rest !== 'EMPTY'),
    graphicselection: (rest) => {
      // The page takes what is selected for the shape then.
      if (!rest.startsWith('EMPTY') || !this.isSelected) this.fire('selectioncontent', { content: '' });
    },
    textselectioncontent: (content) => this.fire('selectioncontent', { content }),
    invalidatesheetgeometry: () => {
      this.fire('cellsmoved');
      this.fire('contentmoved', { top: -Infinity });
    },
    invalidatetiles: (rest) => {
      const [, top = 0, height = 0] = /y=(\d+) .*height=(\d+)/.exec(rest)?.map(Number) ?? [];
      if (this.docLayer.docType === 'text') this.fire('contentmoved', { top, bottom: top + height });
    },
    celladdress: (address) => this.fire('corecell', { address }),
    cellformula: (formula) => this.fire('corecell', { formula }),
    statechanged: (rest) => {
      const [command, state] = rest.split('=');
      const isAboutCell = command === '.vyn:InsertMode' && this.docLayer.sheets;
      if (isAboutCell) this.fire('cellwriting', { isWriting: state !== '' });
    },
  };

  private onParts(status: string): void {
    if (this.docLayer.docType === 'text') return;
    const part = Number(fieldsOf(status)['current']);
    const names = status.split('\n').slice(1);
    this.docLayer.selectedPart = this.way.find(names, part);
    Object.assign(this.sheets, { sheetNames: names, corePart: part });
  }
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
