import { EventHub } from '../../base/event-hub';
import type { LatLng } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import type { PaneName } from '../../map/panes';
import type { Layer } from '../../map/parts';
import { PathNodes, type VectorNode } from './path-nodes';
import type { SVGRenderer } from './svg-renderer';
import type { VectorRenderer } from './vector-renderer';

export interface VectorOptions {
  /** For this shape alone. */
  renderer?: VectorRenderer;
  /** Where the shape lies, when not in the overlay pane. */
  pane?: PaneName;
  /** Over frozen panes, the shape stays where it is in the view. */
  fixed?: boolean;
}

/** What a renderer needs to know of whatever it draws. */
export type DrawnLayer = Pick<VectorLayer<unknown>, 'options' | 'addPathNode' | 'getPathNode'>;

/** What the SVG renderers draw: a shape, or a group. */
export abstract class VectorLayer<Events> extends EventHub<Events> implements Layer {
  readonly nodes = new PathNodes();
  map: DocumentMap | undefined;
  renderer: VectorRenderer | undefined;

  abstract readonly options: VectorOptions;

  abstract onAdd(map: DocumentMap): void;
  abstract onRemove(map: DocumentMap): void;

  /** Draws it anew, at its positions in the document. */
  abstract redraw(): void;

  /** Puts every position elsewhere for good. */
  abstract transformPositions(change: (position: LatLng) => LatLng): void;

  addPathNode(node: VectorNode, renderer: SVGRenderer): void {
    this.nodes.add(node, renderer);
  }

  getPathNode(renderer: SVGRenderer): VectorNode | undefined {
    return this.nodes.getPathNode(renderer);
  }

  addClass(name: string): void {
    this.nodes.addClass(name);
  }

  setCursorType(cursor: string): void {
    this.nodes.setCursorType(cursor);
  }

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
