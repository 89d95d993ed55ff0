import { Gestures } from '../../kit/gestures';
import { openMenu, type Menu, type MenuCommand } from '../../kit/menu';
import type { Ruler } from './ruler';

/** As the core numbers them. Tab stops of other kinds are not shown. */
const kinds = ['left', 'right', 'center', 'decimal'];

/** So far beside its marker one can still take hold of a tab stop. */
const reachPixels = 10;

interface TabStop {
  /** In 1/100 mm from the left margin. */
  position: number;
  style: number;
}

interface TabStopMarker {
  element: HTMLElement;
  tabStopNumber: number;
  /** In CSS pixels from the left margin. */
  tabStopLocation: { left: number; center: number; right: number };
}

/** The tab stops of the paragraph at the caret. They can be dragged, inserted and deleted. */
export class TabStops {
  private tabs: TabStop[] = [];
  private tabStops: TabStopMarker[] = [];
  /** Its number. */
  private dragged: number | undefined;
  private menu: Menu | undefined;

  constructor(private readonly ruler: Ruler) {
    const { strip } = ruler;
    strip.addEventListener('pointerdown', (press) => this.startDrag(press));
    strip.addEventListener('contextmenu', (event) => {
      // Fingers have told by their long press.
      if (event.pointerType !== 'touch') this.openMenu(event.clientX, event.clientY);
    });
    strip.addEventListener('pointermove', ({ clientX }) => {
      strip.style.cursor = this.tabStopAt(this.placeOf(clientX)) ? 'move' : '';
    });
    new Gestures(strip, new AbortController().signal).on('press', ({ center, pointer }) => {
      if (pointer.pointerType !== 'mouse') this.onLongPress(center);
    });
  }

  onList({ tabstops }: Record<string, unknown>): void {
    const tabs = Array.isArray(tabstops) ? tabstops.map(readTabStop) : [];
    if (JSON.stringify(tabs) !== JSON.stringify(this.tabs)) {
      // The numbers that a drag or the menu would send are those of the list before.
      if (this.dragged !== undefined) this.ruler.drag?.cancel();
      this.menu?.close();
    }
    this.tabs = tabs;
    // The same list again may mean that a tab stop has to go back to where it was.
    this.ruler.draw();
  }

  draw(): void {
    const { strip, textPixelsPerMm100 } = this.ruler;
    this.tabStops = [];
    strip.replaceChildren();
    for (const [tabStopNumber, { position, style }] of this.tabs.entries()) {
      const kind = kinds[style];
      if (!kind) continue;
      const element = document.createElement('div');
      element.className = `mivo-ruler-tabstop-${kind}`;
      strip.append(element);
      const center = position * textPixelsPerMm100;
      const half = element.offsetWidth / 2;
      const tabStopLocation = { left: center - half, center, right: center + half };
      const marker = { element, tabStopNumber, tabStopLocation };
      this.tabStops.push(marker);
      place(marker, center);
    }
  }

  private tabStopAt(x: number): TabStopMarker | undefined {
    return findTabStop(this.tabStops, x);
  }

  private startDrag(press: PointerEvent): void {
    const { ruler } = this;
    const x = this.placeOf(press.clientX);
    const hit = this.tabStopAt(x);
    if (!hit) return;
    const { tabStopNumber, tabStopLocation } = hit;
    const grip = x - tabStopLocation.center;
    const { offsetHeight: height } = ruler.strip;
    // A finger is not expected to keep to so narrow a strip.
    const isOnStrip = (inStrip: number, y: number): boolean =>
      press.pointerType === 'touch' ||
      (y >= 0 && y <= height && inStrip >= 0 && inStrip <= ruler.textEnd - ruler.textStart);
    let center: number | undefined;
    ruler.startDrag(press, {
      start: () => {
        this.dragged = tabStopNumber;
      },
      move: (onFace, y) => {
        const inStrip = onFace - ruler.textStart;
        center = isOnStrip(inStrip, y) ? inStrip - grip : undefined;
        this.moveDragged(center);
      },
      stop: () => {
        this.dragged = undefined;
      },
      drop: (isMoved) => {
        if (isMoved && center !== undefined) this.changeTabStop(tabStopNumber, ruler.toTwips(center));
      },
    });
  }

  /** Without a place, it goes back to where it was. */
  private moveDragged(center: number | undefined): void {
    const marker = this.tabStops.find(({ tabStopNumber }) => tabStopNumber === this.dragged);
    if (marker) place(marker, center ?? marker.tabStopLocation.center);
  }

  private onLongPress({ x, y }: { x: number; y: number }): void {
    this.ruler.drag?.cancel();
    if (mode.isDesktop()) this.openMenu(x, y);
    else this.commandAt(x).onSelect();
  }

  private openMenu(x: number, y: number): void {
    if (!this.ruler.map.isPermissionEdit()) return;
    this.menu = openMenu({ x, y }, [this.commandAt(x)], undefined, { label: _('Tab stops') });
  }

  /** A tab stop can be deleted, and elsewhere one can be inserted. */
  private commandAt(clientX: number): MenuCommand & { onSelect(): void } {
    const x = this.placeOf(clientX);
    const hit = this.tabStopAt(x);
    if (hit) {
      const onSelect = (): void => this.changeTabStop(hit.tabStopNumber);
      return { id: 'removetabstop', text: _('Delete tabstop'), onSelect };
    }
    const position = this.ruler.toTwips(x);
    const onSelect = (): void => this.changeTabStop(-1, position);
    return { id: 'inserttabstop', text: _('Insert tabstop'), onSelect };
  }

  /** Without a place, it goes. */
  private changeTabStop(index: number, positionTwips?: number): void {
    this.ruler.map.sendVynCommand('.vyn:ChangeTabStop', {
      Index: { type: 'int32', value: index },
      Position: { type: 'int32', value: positionTwips ?? 0 },
      Remove: { type: 'boolean', value: positionTwips === undefined },
    });
  }

  private placeOf(clientX: number): number {
    return this.ruler.placeOf(clientX) - this.ruler.textStart;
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
    if (isInReach && (!nearest || distanceTo(marker) < distanceTo(nearest))) nearest = marker;
  }
  return nearest;
}

function readTabStop(tabStop: unknown): TabStop {
  const { position, type } = (tabStop ?? {}) as Record<string, unknown>;
  return { position: parseInt(String(position), 10) || 0, style: parseInt(String(type), 10) };
}

function place({ element, tabStopLocation: { left, center } }: TabStopMarker, newCenter: number): void {
  element.style.left = `${left + newCenter - center}px`;
}
