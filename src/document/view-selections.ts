import { limitParts } from '../base/core-numbers';
import type { Bounds } from '../base/geometry';
import type { DocumentMap } from '../map/map';
import { PointSet } from '../overlay/on-canvas/point-set';
import { SelectionPaths } from '../overlay/on-canvas/selections';
import type { CanvasTileLayer } from './canvas-tile-layer';
import { outlineOf } from './selection-outline';
import { StyleData } from '../canvas/style-data';

export interface ViewSelection {
  /** Where the view last had something selected. */
  part: number;
  pointSet: PointSet;
  /** In twips from the top of its part. What has just gone stays until all news that came with that is handled. */
  areas: Bounds[];
  /** Made when something is first shown. */
  selection?: SelectionPaths;
}

/** The text that everybody else has selected, each in the colour of its user. */
export class ViewSelections {
  /** By view id. */
  readonly all: Record<number, ViewSelection> = {};

  constructor(
    map: DocumentMap,
    private readonly layer: CanvasTileLayer,
  ) {
    // Another part shows others.
    map.on('updateparts', () => this.updateAll(), layer.ended.signal);
  }

  onMessage(message: string): void {
    const { layer } = this;
    const { viewId, selection, ...answer } = JSON.parse(message.slice('textviewselection: '.length));
    const id = Number(viewId);
    const part = limitParts(Number(answer.part));
    if (!layer.viewList.hasOther(id)) return;
    const rectangles = layer.getTextSelectionRectangles(selection);
    const record = (this.all[id] ??= { part, pointSet: new PointSet(), areas: [] });
    if (rectangles.length > 0) Object.assign(record, { part, areas: rectangles });
    else {
      layer.textAbove.onDeselected(id);
      queueMicrotask(() => record.pointSet.empty() && (record.areas = []));
    }
    const start = layer.fileBasedView.startOfPart(record.part);
    const places = rectangles.map((rectangle) => rectangle.add(start));
    record.pointSet = places.length > 0 ? outlineOf(places, layer) : new PointSet();
    this.update(id);
    layer.replay.save(message, id);
  }

  update(viewId: number): void {
    const { layer } = this;
    const record = this.all[viewId];
    if (!record) return;
    if (!layer.viewList.showsPart(record.part) || record.pointSet.empty()) record.selection?.clear();
    else if (record.selection) record.selection.setPointSet(record.pointSet);
    else
      record.selection = new SelectionPaths(layer.canvasOverlay, {
        kind: 'text',
        styleData: new StyleData(layer.elements.selectionStyle),
        viewId,
        pointSet: record.pointSet,
      });
  }

  private updateAll(): void {
    for (const viewId of Object.keys(this.all)) this.update(Number(viewId));
  }

  remove(viewId: number): void {
    this.all[viewId]?.selection?.remove();
    delete this.all[viewId];
  }
}
