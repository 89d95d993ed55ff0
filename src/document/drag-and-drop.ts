import type { PointerRecord } from '../map/events';
import type { Map } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';

/** Pastes what is dropped on the document. */
export class DragAndDrop {
  constructor(
    private readonly map: Map,
    private readonly layer: CanvasTileLayer,
  ) {}

  /** For the map's events `dragover`, `drop` and `dragstart`. */
  readonly onDragOver = (_event: PointerRecord<DragEvent>): void => {};
  readonly onDrop = (_event: PointerRecord<DragEvent>): void => {};
  readonly onDragStart = (): void => {};
}
