import { getPosition } from '../base/element-position';
import { Draggable } from './draggable';
import { Handler } from './handler';
import type { DocumentMap } from './map';

/** Pans the document with the pointer. */
export class Drag extends Handler {
  /** The touch handler drives it by hand. */
  readonly draggable: Draggable;

  constructor(map: DocumentMap) {
    super(map);
    this.draggable = new Draggable(map.mapPane, map.getContainer());
    this.draggable.map = map;
    this.draggable.on('down', () => void map.stop());
    this.draggable.on('dragstart', (event) => {
      map.fire('movestart', event);
      map.fire('dragstart', event);
    });
    this.draggable.on('predrag', () => this.stayInside());
    this.draggable.on('drag', (event) => {
      map.fire('move', event);
      map.fire('drag', event);
    });
    this.draggable.on('dragend', (event) => {
      map.fire('dragend', event);
      map.fire('moveend', {});
    });
    // One can zoom with the wheel while the button is held.
    map.on('viewreset', () => this.draggable.goOnFromHere());
    // Where one can edit, the mouse selects instead.
    map.on('updatepermission', ({ perm }) => {
      if (perm === 'edit' && mode.isDesktop()) this.disable();
      else this.enable();
    });
  }

  /** The last press has panned the document, so that the click after it is none. */
  moved(): boolean {
    return this.draggable.moved;
  }

  protected override addHooks(signal: AbortSignal): void {
    this.draggable.enable();
    signal.addEventListener('abort', () => this.draggable.disable());
  }

  /** Stops the view at the ends of what can be scrolled. An axis that does not move stays as it is. */
  private stayInside(): void {
    const map = this.map;
    const origin = map.getPixelOrigin();
    const range = map.getLayerMaxBounds().getSize()._subtract(map.getSize());
    const position = getPosition(map.mapPane);
    const { newPos: target } = this.draggable;
    for (const axis of ['x', 'y'] as const)
      if (target[axis] !== position[axis])
        target[axis] = Math.max(
          origin[axis] - Math.max(range[axis], 0),
          Math.min(origin[axis], target[axis]),
        );
  }
}
