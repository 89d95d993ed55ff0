import type { RoutedType } from '../../map/page-events';
import type { MapEvents } from '../../map/events';
import type { DocumentMap } from '../../map/map';
import { VectorLayer } from './vector-layer';
import { getRenderer, type VectorRenderer } from './vector-renderer';

/** How a shape looks, and whether the pointer finds it. */
export interface PathOptions {
  stroke: boolean;
  /** Of the outline, and of the inside where `fillColor` says nothing. */
  color: string;
  /** The width of the outline in CSS pixels. */
  weight: number;
  opacity: number;
  fill: boolean;
  fillColor?: string;
  fillOpacity: number;
  /** Style classes of the nodes, with blanks between them. */
  className?: string;
  /** Hears of the pointer, which then does not reach what lies below. */
  interactive: boolean;
}

const defaults: PathOptions = {
  stroke: true,
  color: '#3388ff',
  weight: 3,
  opacity: 1,
  fill: false,
  fillOpacity: 0.2,
  interactive: true,
};

/** What the pointer does on a shape. */
export type PathEvents = Pick<MapEvents, RoutedType | 'preclick'>;

/** A shape over the document that is an element of the page. Its positions are those of the map. */
export abstract class SVGPath extends VectorLayer<PathEvents> {
  readonly options: PathOptions;
  private hooks: AbortController | undefined;

  constructor(options: Partial<PathOptions> = {}) {
    super();
    this.options = { ...defaults, ...options };
  }

  onAdd(map: DocumentMap): void {
    const renderer = getRenderer(map);
    this.attach(map, renderer);
    renderer.addPath(this);
    this.hooks = new AbortController();
    map.on('viewreset', () => this.redraw(), this.hooks.signal);
  }

  onRemove(): void {
    this.hooks?.abort();
    this.renderer?.removePath(this);
    this.detach();
  }

  /** For a group that puts the nodes into its own. */
  attach(map: DocumentMap, renderer: VectorRenderer): void {
    this.map = map;
    this.renderer = renderer;
    renderer.initPath(this);
    this.redraw();
  }

  detach(): void {
    this.nodes.clear();
    this.map = undefined;
    this.renderer = undefined;
  }

  redraw(): void {
    if (this.map) this.renderer?.setPath(this, this.toPathData(this.map));
  }

  /** In layer pixels. */
  protected abstract toPathData(map: DocumentMap): string;

  /** How far from what is painted a pointer still hits it, in CSS pixels. */
  clickTolerance(): number {
    const { stroke, weight } = this.options;
    return (stroke ? weight / 2 : 0) + (Browser.touch ? 10 : 0);
  }
}
