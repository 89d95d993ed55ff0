/*
 * Measures the traffic of tiles and shows it in a panel of lines and in marks over the tiles. The
 * layer reports changes, tiles, cancellations, protocol messages and pongs; each report is dropped
 * while the switch is off, and otherwise updates counters and lines. Times come from two queues,
 * one of key presses and one of pings, whose oldest entry is taken when a change or a pong
 * arrives. Panel and marks are made when it is first switched on and are only hidden later, while
 * the counters start anew each time.
 */
import type { Bounds } from '../base/geometry';
import { setLogging } from '../base/logging';
import { Log } from '../base/message-log';
import { CSections } from '../canvas/sections-table';
import type { ServerCommand } from '../channel/server-command';
import type { DocumentMap } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';
import { DebugPanel, type DebugSwitch } from './debug-panel';
import type { Tile } from './tile';
import { TileMarks } from './tile-marks';
import { TimeRecord } from './time-record';
import { TypingSimulator } from './typing-simulator';

/**
 * The panel makes its lines from these names, and `write` accepts no others.
 */
const lineNames = ['tileCombine', 'fromKeyInputToInvalidate', 'ping', 'loadCount', 'postMessage'] as const;
const mostMessages = 5;
/**
 * The labels also serve to find a switch again when it is ticked by code, so both places must use
 * the same constant.
 */
const tileOverlays = 'Tile overlays';
const screenOverlays = 'Screen overlays';
const tracing = 'Performance Tracing';
/**
 * Messages that count as a key press, such as "textinput id=0 text=a". Other key types do not
 * match, so that one press is not timed twice.
 */
const typed = /^(textinput|removetextcontext|key type=input) /;

/**
 * Shows developers which tiles are asked for, painted and changed, and how long that takes. While it is off, nothing
 * of it is there, and its `on…` methods do nothing.
 */
export class TileDebugging {
  isOn = false;
  /** When we told the core of keys whose effect has not shown yet, in milliseconds. */
  private keypressQueue: number[] = [];
  /** When the core was asked for signs of life that have not come yet. */
  private pingQueue: number[] = [];
  private pingTimes = new TimeRecord();
  /** What the core last said that it has painted. */
  private renderCount = 0;
  private keyTimes = new TimeRecord();
  private requested = 0;
  private received = 0;
  /**
   * Shown with the next write of the totals, not at once.
   */
  private cancelled = 0;
  /**
   * Numbers the changes in the list, starting from 0.
   */
  private changeCount = 0;
  /** The newest comes first. */
  private messages: string[] = [];
  private readonly typing: TypingSimulator;
  /**
   * Set by the first `init` and kept from then on, so whatever runs after a check of `isOn` can
   * rely on it.
   */
  private shown: { panel: DebugPanel; marks: TileMarks } | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
  ) {
    this.typing = new TypingSimulator(layer);
    // Answers that the connection took along would have all later ones counted from earlier questions.
    map.on('docloaded', () => (this.pingQueue = []), layer.ended.signal);
  }

  toggle(): void {
    if (this.isOn) this.switchOff();
    else this.init();
    // Recording belongs to the socket and goes on regardless of this switch, so the box is set to
    // what is really happening.
    this.shown?.panel.tick(tracing, app.socket?.traces.isRecording ?? false);
    // Comes last, so that after switching on, these tiles are counted from zero.
    this.layer.requestNewTiles();
  }

  /** Switches it on, with nothing counted yet. */
  init(): void {
    this.isOn = true;
    Log.isTileDebugOn = true;
    this.keypressQueue = [];
    this.pingQueue = [];
    this.pingTimes = new TimeRecord();
    this.keyTimes = new TimeRecord();
    this.messages = [];
    this.requested = this.received = this.cancelled = this.changeCount = this.renderCount = 0;
    // Made once. A later start finds the same panel again, with the other boxes as the user left
    // them.
    this.shown ??= {
      panel: new DebugPanel(lineNames, this.switches()),
      marks: new TileMarks(this.map, this.layer),
    };
    this.showOverlays(true);
    if (this.layer.isSpreadsheet()) this.showGridOnTop(true);
  }

  /** What else was ticked goes on. */
  private switchOff(): void {
    this.isOn = false;
    Log.isTileDebugOn = false;
    this.showOverlays(false);
    if (this.layer.isSpreadsheet()) this.showGridOnTop(false);
  }

  /** For when the layer goes. */
  remove(): void {
    // The panel may never have been made, hence the optional calls. The typing has to be stopped
    // by itself, as it does not depend on `isOn`.
    this.isOn = false;
    Log.isTileDebugOn = false;
    this.typing.stop();
    this.shown?.panel.remove();
    this.shown?.marks.element.remove();
  }

  private showOverlays(isShown: boolean): void {
    const { panel } = this.shown!;
    panel.tick(tileOverlays, isShown);
    panel.tick(screenOverlays, isShown);
    panel.showSwitches(isShown);
  }

  private showGridOnTop(isOnTop: boolean): void {
    const { sections: container, gridSection: grid } = this.layer.painter;
    // Without a grid section there is nothing to recolour or to reorder.
    if (!grid) return;
    const { drawingOrder, drawingOrderDebug } = CSections.TabuloGrid;
    grid.color = isOnTop ? 'blue' : '#c0c0c0';
    if (isOnTop) this.layer.painter.addSplitsSection();
    else container.removeSection(CSections.Debug.Splits.name);
    grid.setDrawingOrder(isOnTop ? drawingOrderDebug : drawingOrder);
  }

  /**
   * Called while `shown` is still being made. The callbacks may use it all the same, because they
   * read it only when a box changes.
   */
  private switches(): DebugSwitch[] {
    const { map, layer } = this;
    const { painter } = layer;
    return [
      { label: tileOverlays, change: (isOn) => (this.shown!.marks.element.hidden = !isOn) },
      { label: screenOverlays, change: (isOn) => this.shown!.panel.showLines(isOn) },
      { label: 'Show Clipboard', change: (isOn) => map.textInput.debug(isOn) },
      { label: 'Always active', change: (isOn) => (map.debugAlwaysActive = isOn) },
      { label: 'Typing', change: (isOn) => (isOn ? this.typing.start() : this.typing.stop()) },
      {
        label: 'Tiles device pixel grid',
        change: (isOn) => {
          if (isOn) painter.addTilePixelGridSection();
          else painter.sections.removeSection(CSections.Debug.TilePixelGrid.name);
        },
      },
      { label: 'Sidebar Rerendering', change: (isOn) => (map.debugSidebar = isOn) },
      { label: tracing, change: (isOn) => app.socket?.traces.record(isOn) },
      { label: 'Protocol logging', change: setLogging },
    ];
  }

  // ---- What happens while it is on --------------------------------------------------------------------------

  /** `tiles` are those in sight that show the change. */
  onInvalidated(part: number, areaTwips: Bounds, message: string, tiles: readonly Tile[]): void {
    if (!this.isOn) return;
    const { marks } = this.shown!;
    // Changes are marked even if no tile in sight shows them.
    marks.addChange(part, areaTwips);
    // Newest first and at most five: the change numbered 5 pushes out number 0.
    this.messages = [`${this.changeCount}: ${message}`, ...this.messages].slice(0, mostMessages);
    this.changeCount += 1;

    // Takes the oldest key press only. If two keys were sent before one change, the second is
    // timed by the change after it.
    const pressedMs = this.keypressQueue.shift();
    if (pressedMs !== undefined) {
      const times = this.keyTimes.add(Date.now() - pressedMs);
      this.write('fromKeyInputToInvalidate', `Elapsed time between key input and next invalidate: ${times}`);
    }
    // One entry for each ping, taken out in the same order by `onPong`. The time it takes tells
    // how long the core was busy with what came before.
    this.pingQueue.push(Date.now());
    app.socket?.sendMessage('ping');

    // The filter does the marking as well, and only tiles for which it returns true are counted.
    this.requested += tiles.filter((tile) => marks.markInvalid(tile)).length;
    // Changes out of sight stay in the list and appear with the next one that touches a tile in
    // sight.
    if (tiles.length > 0) this.write('tileCombine', this.messages.join('\n'));
    this.writeTotals();
  }

  onTile(tile: Tile, { renderid }: ServerCommand): void {
    if (!this.isOn) return;
    // A tile is counted only if the marks accept it; they are also told whether it came from the
    // cache.
    if (this.shown!.marks.markReceived(tile, renderid === 'cached')) this.received += 1;
    this.writeTotals();
  }

  onCancelled(tileCount: number): void {
    if (this.isOn) this.cancelled += tileCount;
  }

  /** The core has been told of another view. */
  onViewTold(): void {
    if (this.isOn) this.shown!.marks.clear();
  }

  onProtocolMessage(direction: string, message: string): void {
    if (!this.isOn) return;
    this.write('postMessage', `${direction}: ${message}`);
    // Only what we send can be a key press, so incoming messages are shown but not timed.
    if (direction === 'OUTGOING' && typed.test(message)) this.keypressQueue.push(Date.now());
  }

  /**
   * The core sends a running total, so the tiles since the last pong are the difference: 7 and
   * then 12 gives 5. After a fresh start the first difference is the whole total.
   */
  onPong(renderCount: number): void {
    if (!this.isOn) return;
    const askedMs = this.pingQueue.shift();
    if (askedMs !== undefined) {
      const times = this.pingTimes.add(Date.now() - askedMs);
      const newCount = renderCount - this.renderCount;
      this.write('ping', `Server ping time: ${times}. Rendered tiles: ${renderCount}, last: ${newCount}`);
    }
    // Kept even when no question was waiting, or the next difference would include these tiles
    // again.
    this.renderCount = renderCount;
  }

  private write(line: (typeof lineNames)[number], text: string): void {
    this.shown!.panel.write(line, text);
  }

  private writeTotals(): void {
    const { requested, received, cancelled } = this;
    this.write(
      'loadCount',
      `Total of requested tiles: ${requested}, received: ${received}, cancelled: ${cancelled}`,
    );
  }
}
