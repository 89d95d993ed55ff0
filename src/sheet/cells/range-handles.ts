/*
 * Lets a finger drag either end of the selected cells. A drag goes to the core as a moved end of
 * the selection, with the edge scroller started before and ended after it. The handles' resting
 * places come from update(), which reads the layer's cursor and range; it runs after a drag, on
 * 'userplace', and when other code calls it.
 */
import type { LatLngBounds } from '../../base/lat-lng-bounds';
import type { DocumentMap } from '../../map/map';
import { EdgeScroll } from '../../overlay/edge-scroll';
import type { SheetLayer } from '../sheet-layer';
import { toCorner } from './cell-range';
import { CornerHandle } from './corner-handle';

/** Phones and tablets: what one drags to select more or fewer cells. */
export class RangeHandles {
  readonly start: CornerHandle;
  readonly end: CornerHandle;
  private readonly edgeScroll: EdgeScroll;

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: SheetLayer,
  ) {
    this.edgeScroll = new EdgeScroll(map, layer.ended.signal);
    this.start = this.create('start');
    this.end = this.create('end');
    map.on('userplace', () => this.update(), layer.ended.signal);
  }

  private create(type: 'start' | 'end'): CornerHandle {
    const handle = new CornerHandle(this.map, type === 'start' ? 1 : -1);
    const tellCore = (): void => {
      const { x, y } = this.layer.latLngToTwips(handle.target);
      this.layer.textSelections.moveEnd(type, x, y);
    };
    handle.on('dragstart', () => {
      this.edgeScroll.start();
      tellCore();
    });
    handle.on('drag', ({ originalEvent }) => {
      // When follow() returns false, this drag event sends nothing to the core from here.
      if (this.edgeScroll.follow(handle, originalEvent)) tellCore();
    });
    handle.on('dragend', () => {
      this.edgeScroll.end();
      this.map.focus();
      // The dropped place is read and sent before update() puts the handles at the corners of the
      // selection known here.
      tellCore();
      this.update();
    });
    return handle;
  }

  /** Puts them in their place, or takes them away. */
  update(): void {
    const { layer } = this;
    const { cursor, range } = layer.cells;
    // A range goes before the cursor's cell. With no range and no corePixels this is falsy, and
    // both handles go.
    const selected: LatLngBounds | undefined = range.area ?? (cursor.corePixels && cursor.bounds);
    // Handles would cover the text of a cell that one writes in, and readers have no selection.
    const { isCursorVisible, textInput } = this.map;
    const isWriting = isCursorVisible || layer.isWriting;
    const isWanted = !isWriting && !textInput.isPlaceless && this.map.isPermissionEdit();
    if (mode.isDesktop() || !selected || !toCorner(range.toPixels(selected)) || !isWanted) {
      this.start.remove();
      this.end.remove();
      return;
    }
    this.start.placeAt(selected.getNorthWest());
    this.end.placeAt(selected.getSouthEast());
  }
}
