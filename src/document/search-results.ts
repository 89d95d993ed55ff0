import type { Bounds } from '../base/geometry';
import type { Map } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';

export interface SearchResult {
  part: number;
  twipsRectangles: string;
  /** In core pixels. */
  rectangles: Bounds[];
}

/** What the core has found, and the grey marks over it. */
export class SearchResults {
  /** `_searchResults` of the layer: those of the last answer with more than one. */
  all: SearchResult[] | undefined;
  /** `_lastSearchResult` of the layer: the last one that came alone. */
  last: SearchResult | undefined;
  /** `_searchTerm` of the layer. */
  term: string | undefined;

  constructor(
    private readonly map: Map,
    private readonly layer: CanvasTileLayer,
  ) {}

  onSearchResultSelection(_message: string): void {}
  onSearchNotFoundMsg(_message: string): void {}
  drawSearchResults(): void {}
  clearSearchResults(): void {}
}
