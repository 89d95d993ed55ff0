import { EventHub } from '../../base/event-hub';
import type { LatLng } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import type { Layer } from '../../map/parts';
import type { SVGRenderer } from './svg-renderer';
import type { VectorRenderer } from './vector-renderer';

/** What a renderer needs to know of whatever it draws. */
export type DrawnLayer = Pick<VectorLayer<unknown>, 'nodes'>;

/** What the SVG renderers draw: a shape, or a group. */
export abstract class VectorLayer<Events> extends EventHub<Events> implements Layer {
  /** One for each renderer that draws it, in the order of the panes. */
  readonly nodes = new Map<SVGRenderer, SVGGraphicsElement>();
  map: DocumentMap | undefined;
  renderer: VectorRenderer | undefined;

  abstract onAdd(map: DocumentMap): void;
  abstract onRemove(map: DocumentMap): void;

  /** Draws it anew, at its positions in the document. */
  abstract redraw(): void;

  /** Puts every position elsewhere for good. */
  abstract transformPositions(change: (position: LatLng) => LatLng): void;

  bringToFront(): void {
    this.renderer?.bringToFront(this);
  }

  /** Shows it transformed, while its positions stay. */
  showTransformed(matrix: DOMMatrix): void {
    this.renderer?.transform(this, matrix);
  }

  /** Shows it at its positions again. */
  showInPlace(): void {
    this.renderer?.transform(this, undefined);
    this.redraw();
  }
}
