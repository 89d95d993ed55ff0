import type { Map } from '../map/map';
import type { CPointSet } from '../overlay/path';
import type { CSelections } from '../overlay/selections';
import type { CanvasTileLayer } from './canvas-tile-layer';

export interface ViewSelection {
  part: number;
  pointSet: CPointSet;
  selection?: CSelections;
}

/** What everybody else has selected. */
export class ViewSelections {
  /** By view id; `_viewSelections` of the layer. */
  readonly all: Record<number, ViewSelection> = {};

  constructor(
    private readonly map: Map,
    private readonly layer: CanvasTileLayer,
  ) {}

  onTextViewSelectionMsg(_message: string): void {}
  onUpdateTextViewSelection(_viewId: number): void {}
  remove(_viewId: number): void {}
}
