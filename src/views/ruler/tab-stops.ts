/*
 * Shows a paragraph's tab stops as markers in the ruler's strip and turns presses there into
 * commands to the core. A new list comes in through _updateTabStops, and draw builds the markers
 * that hit tests and dragging work on. A finished drag or a menu choice ends in changeTabStop,
 * which only sends a command: the list held here changes when the core reports a new one. Tab
 * stops are named by their index in that list, so a running drag and an open menu are ended before
 * the list is replaced.
 */
import { Gestures } from '../../kit/gestures';
import { openMenu, type Menu } from '../../kit/menu';
import { followPointer } from './follow-pointer';
import type { Ruler } from './ruler';

/** As the core numbers them. Tab stops of other kinds are not shown. */
const kinds = ['left', 'right', 'center', 'decimal'];

/** So far beside its marker one can still take hold of a tab stop. */
const reachPixels = 10;

interface TabStop {
  /** In 1/100 mm from the left margin. */
  position: number;
  /**
   * Index into kinds, or NaN if the core sent nothing that can be read as a number.
   */
  style: number;
}

interface TabStopMarker {
  element: HTMLElement;
  /**
   * Index in the core's whole list, not among the markers. With styles 0, 7 and 1 the markers
   * carry the numbers 0 and 2.
   */
  tabStopNumber: number;
  /** In CSS pixels from the left margin. */
  tabStopLocation: { left: number; center: number; right: number };
}

/** The tab stops of the paragraph at the caret. They can be dragged, inserted and deleted. */
export class TabStops {
  private tabs: TabStop[] = [];
  private tabStops: TabStopMarker[] = [];
  /**
   * The distance is in CSS pixels from where the pointer went down. It is kept so that a draw in
   * the middle of a drag puts the marker back where it was dragged to.
   */
  private drag: { control: AbortController; tabStopNumber: number; distance: number } | undefined;
  private menu: Menu | undefined;
  /** What the menu is about: a place in twips, or the number of a tab stop. */
  private currentPositionInTwips: number | undefined;
  private currentTabStopIndex: number | undefined;

  constructor(private readonly ruler: Ruler) {
    const { strip } = ruler;
    strip.addEventListener('pointerdown', (press) => this._initiateTabstopDrag(press));
    strip.addEventListener('contextmenu', (event) => this.openMenuAt(event.clientX, event.clientY));
    strip.addEventListener('pointermove', ({ clientX }) => {
      strip.style.cursor = this._getTabStopHit(this.placeOf(clientX)) ? 'move' : '';
    });
    new Gestures(strip, new AbortController().signal).on('press', ({ center, pointer }) => {
      if (pointer.pointerType !== 'mouse') this._onTabstopContainerLongPress(center);
    });
  }

  _updateTabStops({ tabstops }: Record<string, unknown>): void {
    const tabs = Array.isArray(tabstops) ? tabstops.map(readTabStop) : [];
    // An unchanged list leaves a running drag and an open menu alone.
    if (JSON.stringify(tabs) === JSON.stringify(this.tabs)) return;
    // The numbers that a drag or the menu would send are those of the list before.
    this.drag?.control.abort();
    this.menu?.close();
    this.tabs = tabs;
    this.ruler._updateBreakPoints();
  }

  draw(): void {
    const { strip, pixelsPerMm100 } = this.ruler;
    this.tabStops = [];
    strip.replaceChildren();
    for (const [tabStopNumber, { position, style }] of this.tabs.entries()) {
      const kind = kinds[style];
      if (!kind) continue;
      const element = document.createElement('div');
      element.className = `mivo-ruler-tabstop-${kind}`;
      // The element has to be in the document before it is measured, since offsetWidth is 0 for a
      // detached one.
      strip.append(element);
      // A position of 1000 at 0.04 pixels per unit has its center at 40. A marker 8 pixels wide
      // then reaches from 36 to 44.
      const center = position * pixelsPerMm100;
      const half = element.offsetWidth / 2;
      const tabStopLocation = { left: center - half, center, right: center + half };
      const marker = { element, tabStopNumber, tabStopLocation };
      this.tabStops.push(marker);
      place(marker, this.drag?.tabStopNumber === tabStopNumber ? this.drag.distance : 0);
    }
  }

  private _getTabStopHit(x: number): TabStopMarker | undefined {
    return findTabStop(this.tabStops, x);
  }

  private _initiateTabstopDrag(press: PointerEvent): void {
    const { ruler } = this;
    // Each press forgets the menu's last aim, and only the right button sets a new one below.
    // Without edit permission both stay undefined, and openMenuAt then opens nothing.
    this.currentPositionInTwips = this.currentTabStopIndex = undefined;
    if (!ruler.map.isPermissionEdit()) return;
    const x = this.placeOf(press.clientX);
    const hit = this._getTabStopHit(x);
    if (press.button === 2) this.aimMenu(x, hit);
    // A second pointer can't start another drag while one is running.
    if (press.button !== 0 || !hit || this.drag) return;

    const control = new AbortController();
    const drag = { control, tabStopNumber: hit.tabStopNumber, distance: 0 };
    this.drag = drag;
    const stop = (): void => {
      this.drag = undefined;
      this.draw();
    };
    const distanceAt = (clientX: number): number => clientX - press.clientX;
    followPointer(
      press,
      {
        move: (clientX) => this._moveTabstop(distanceAt(clientX)),
        end: (clientX) => {
          const distance = distanceAt(clientX);
          // A plain click sends no command.
          if (distance === 0) stop();
          else {
            this._moveTabstop(distance);
            // The drag is over before the command goes out, so the list that answers it finds none
            // to abort. Nothing is redrawn here: the marker stays where it was dropped until then.
            this.drag = undefined;
            // Reckoned from the center, not from the pointer. A marker centered at 40, gripped at
            // 43 and let go at 53, lands at 50.
            const position = ruler.toTwips(hit.tabStopLocation.center + distance);
            this.changeTabStop(drag.tabStopNumber, position, false);
          }
        },
        cancel: stop,
      },
      control,
    );
    // A finger is not expected to keep to so narrow a strip.
    if (press.pointerType === 'mouse')
      ruler.strip.addEventListener('pointerleave', () => control.abort(), { signal: control.signal });
  }

  private _moveTabstop(distance: number): void {
    const { drag } = this;
    // Looked up by number on each move, because a draw in between replaces the markers.
    const marker = this.tabStops.find(({ tabStopNumber }) => tabStopNumber === drag?.tabStopNumber);
    if (!drag || !marker) return;
    drag.distance = distance;
    place(marker, distance);
  }

  private _onTabstopContainerLongPress({ x, y }: { x: number; y: number }): void {
    if (!this.ruler.map.isPermissionEdit()) return;
    // The same touch may have begun a drag when it went down on a tab stop.
    this.drag?.control.abort();
    const inStrip = this.placeOf(x);
    this.aimMenu(inStrip, this._getTabStopHit(inStrip));
    // On the desktop the press opens the menu. Elsewhere it acts at once: it deletes the tab stop
    // that was hit, or inserts one at an empty place.
    if (mode.isDesktop()) this.openMenuAt(x, y);
    else if (this.currentTabStopIndex === undefined) this._insertTabstop();
    else this._deleteTabstop();
  }

  private aimMenu(x: number, hit: TabStopMarker | undefined): void {
    // Exactly one of the two fields is set, which is how the menu tells inserting from deleting.
    this.currentPositionInTwips = hit ? undefined : this.ruler.toTwips(x);
    this.currentTabStopIndex = hit?.tabStopNumber;
  }

  private openMenuAt(x: number, y: number): void {
    const entry =
      this.currentTabStopIndex === undefined
        ? { id: 'inserttabstop', text: _('Insert tabstop'), onSelect: () => this._insertTabstop() }
        : { id: 'removetabstop', text: _('Delete tabstop'), onSelect: () => this._deleteTabstop() };
    if (this.currentPositionInTwips === undefined && this.currentTabStopIndex === undefined) return;
    this.menu = openMenu({ x, y }, [entry], undefined, { label: _('Tab stops') });
  }

  private _insertTabstop(): void {
    // The index -1 goes with a new tab stop, as no entry of the list has it.
    if (this.currentPositionInTwips !== undefined) this.changeTabStop(-1, this.currentPositionInTwips, false);
    this.currentPositionInTwips = undefined;
  }

  private _deleteTabstop(): void {
    // The position is a mere filler when a tab stop is removed.
    if (this.currentTabStopIndex !== undefined) this.changeTabStop(this.currentTabStopIndex, 0, true);
    this.currentTabStopIndex = undefined;
  }

  private changeTabStop(index: number, positionTwips: number, isRemoved: boolean): void {
    this.ruler.map.sendVynCommand('.vyn:ChangeTabStop', {
      Index: { type: 'int32', value: index },
      Position: { type: 'int32', value: positionTwips },
      Remove: { type: 'boolean', value: isRemoved },
    });
  }

  private placeOf(clientX: number): number {
    return clientX - this.ruler.strip.getBoundingClientRect().left;
  }
}

/** The nearest one within reach. */
export function findTabStop<Marker extends Pick<TabStopMarker, 'tabStopLocation'>>(
  markers: readonly Marker[],
  x: number,
): Marker | undefined {
  const distanceTo = ({ tabStopLocation }: Marker): number => Math.abs(tabStopLocation.center - x);
  let nearest: Marker | undefined;
  for (const marker of markers) {
    const { left, right } = marker.tabStopLocation;
    const isInReach = x >= left - reachPixels && x <= right + reachPixels;
    // Reaches may overlap. With markers 8 wide at 40 and 52, x = 47 is in reach of both, and the
    // second wins with a distance of 5 against 7. On a tie the earlier one stays.
    if (isInReach && (!nearest || distanceTo(marker) < distanceTo(nearest))) nearest = marker;
  }
  return nearest;
}

/**
 * An entry that can't be read still yields a tab stop, so that the indexes after it keep matching
 * the core's. Its position falls back to 0, and a style of NaN keeps it from being drawn.
 */
function readTabStop(tabStop: unknown): TabStop {
  const { position, type } = (tabStop ?? {}) as Record<string, unknown>;
  return { position: parseInt(String(position), 10) || 0, style: parseInt(String(type), 10) };
}

/**
 * Moves only the element. tabStopLocation keeps the place before the drag, so distances are not
 * added up from move to move.
 */
function place({ element, tabStopLocation }: TabStopMarker, distance: number): void {
  element.style.left = `${tabStopLocation.left + distance}px`;
}
