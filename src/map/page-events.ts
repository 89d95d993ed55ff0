import type { EventHub } from '../base/event-hub';
import { Point, type LatLng } from '../base/geometry';
import type { MapEvents, PointerRecord } from './events';
import type { DocumentMap } from './map';
import { detectMultiClicks } from './multi-click';

/**
 * What hears of the pointer and of the clipboard: the map, or a shape or marker on it. `listens` and `fire` also
 * cover whatever the target passes its events on to.
 */
export interface EventTargetOnMap extends Pick<
  EventHub<Pick<MapEvents, RoutedType | 'preclick'>>,
  'listens' | 'fire'
> {
  /** Markers stand in one place, wherever on their picture the pointer is. */
  getMarkerPosition?(): LatLng;
  /** Present where the target itself can be dragged. */
  dragging?: { moved(): boolean };
  /** What a mouse does here, except for drags, is meant for the document below. */
  leavesClicks?: boolean;
}

const pointerTypes = [
  'click',
  'dblclick',
  'trplclick',
  'qdrplclick',
  'mousedown',
  'mouseup',
  'mouseover',
  'mouseout',
  'mousemove',
  'dragover',
  'drop',
] as const;
type PointerType = (typeof pointerTypes)[number] | 'preclick';
type ClipboardType = 'copy' | 'cut' | 'paste';
export type RoutedType = PointerType | ClipboardType;

/** Turns what happens to the map's element into events of the map, with positions in the document. */
export class PageEvents {
  /** Shapes and markers by their elements. */
  readonly targets = new Map<EventTarget, EventTargetOnMap>();
  private hooks: AbortController | undefined;
  /** Buttons that were pressed over the map and not released yet. */
  private readonly pressed = new Set<number>();
  /** The container point of the window's corner, kept while the pointer only moves: reading it costs a layout. */
  private corner: Point | undefined;

  constructor(
    private readonly map: DocumentMap,
    signal: AbortSignal,
  ) {
    this.listen(true);
    map.on('resize', () => (this.corner = undefined), signal);
    window.addEventListener('dragover', refuseDrop, { signal });
    signal.addEventListener('abort', () => {
      this.listen(false);
      this.targets.clear();
    });
  }

  /** Switched off where another handler takes all pointers. */
  listen(isOn: boolean): void {
    this.hooks?.abort();
    this.hooks = undefined;
    this.pressed.clear();
    if (!isOn) return;
    this.hooks = new AbortController();
    const { signal } = this.hooks;
    const container = this.map.getContainer();
    for (const type of pointerTypes)
      container.addEventListener(type, (event) => this.handle(event), { signal });
    detectMultiClicks(container, signal);
    container.addEventListener('mousedown', ({ button }) => this.pressed.add(button), { signal });
    // Nothing on the page may keep a release from us.
    for (const type of ['mousemove', 'mouseup'] as const)
      window.addEventListener(type, this.followPress, { signal, capture: true });
  }

  handle(event: Event): void {
    const { map } = this;
    map.notifyActive();
    if (!map.docLayer || !map.isViewSet) return;
    const type = event.type as RoutedType;
    const target = this.targetOf(event);
    if (type === 'click' || type === 'dblclick') this.turnToDocument();
    if ((type === 'mouseover' || type === 'mouseout') && !target && staysInside(event, map)) return;
    // The browser would drag pictures, select text and take the focus.
    if (type === 'mousedown') event.preventDefault();
    // A shape that is made smaller lies under the pointer no more.
    const isForMap = type === 'mousemove' && !target?.getMarkerPosition;
    this.fire((!isForMap && target) || map, event, type);
  }

  fire(target: EventTargetOnMap, event: Event, type: RoutedType): void {
    const { map } = this;
    if (map.uiManager.isUIBlocked()) return;
    if (!target.listens(type) && !(type === 'click' && target.listens('preclick'))) return;
    if (!(event instanceof MouseEvent)) {
      target.fire(type as ClipboardType, { originalEvent: event as ClipboardEvent });
      return;
    }
    const isAfterDrag = (target.dragging ?? map.dragging)?.moved();
    if (type === 'click' && event.isTrusted && isAfterDrag) return;
    const record = this.locate(target, event);
    if (type === 'click') target.fire('preclick', record);
    target.fire(type as PointerType, record);
  }

  private targetOf({ target: element }: Event): EventTargetOnMap | undefined {
    const target = element ? this.targets.get(element) : undefined;
    // The click after a drag means nothing.
    return target?.leavesClicks && !target.dragging?.moved() ? undefined : target;
  }

  /** Phones show their keyboard only for a field that gets the focus while a click is handled. */
  private turnToDocument(): void {
    if (this.map.isPermissionEdit()) {
      this.map.fire('editorgotfocus');
      this.map.focus();
    }
    this.map.fire('turntodocument');
  }

  private locate(target: EventTargetOnMap, event: MouseEvent): PointerRecord {
    const { map } = this;
    if (event.type !== 'mousemove') this.corner = undefined;
    this.corner ??= map.mouseEventToContainerPoint({ clientX: 0, clientY: 0 });
    const markerPosition = target.getMarkerPosition?.();
    const containerPoint = markerPosition
      ? map.latLngToContainerPoint(markerPosition)
      : new Point(event.clientX, event.clientY)._add(this.corner);
    const layerPoint = map.containerPointToLayerPoint(containerPoint);
    return { originalEvent: event, containerPoint, layerPoint, latlng: map.layerPointToLatLng(layerPoint) };
  }

  /** A drag that leaves the map is still ours, and so is its release. */
  private readonly followPress = (event: MouseEvent): void => {
    // While the UI is blocked nobody would hear of the release, so it waits.
    if (this.pressed.size === 0 || this.map.uiManager.isUIBlocked()) return;
    if (event.type === 'mouseup') this.pressed.delete(event.button);
    else if (event.buttons === 0) this.makeUpForRelease(event);
    if (!this.map.getContainer().contains(event.target as Node)) this.handle(event);
  };

  /** The browser does not tell of a release over a window of the system, say. */
  private makeUpForRelease({ target, clientX, clientY }: MouseEvent): void {
    for (const button of [...this.pressed])
      target?.dispatchEvent(
        new MouseEvent('mouseup', { bubbles: true, view: window, button, clientX, clientY }),
      );
  }
}

/** Where nobody takes it, the browser would open a file or a link in place of the page. Fields take texts by themselves. */
function refuseDrop(event: DragEvent): void {
  const { dataTransfer, target } = event;
  if (event.defaultPrevented || !dataTransfer) return;
  const isField = target instanceof Element && target.matches('input, textarea');
  if (isField && !dataTransfer.types.includes('Files')) return;
  event.preventDefault();
  dataTransfer.dropEffect = 'none';
}

function staysInside(event: Event, map: DocumentMap): boolean {
  const { relatedTarget } = event as MouseEvent;
  return relatedTarget instanceof Node && map.getContainer().contains(relatedTarget);
}
