import { parseCoreJson } from '../base/core-json';
import { limitParts } from '../base/core-numbers';
import { type Bounds, Point } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import type { PaintedDocument } from '../canvas/painted-document';
import type { DocumentMap } from '../map/map';
import { PathGroupType, type PathOptions } from '../overlay/on-canvas/path';
import { CanvasPolygon } from '../overlay/on-canvas/polygon';
import type { CanvasTileLayer } from './canvas-tile-layer';
import { SearchRequests } from './search-requests';
import { outlineOf, readSelectionRectangles } from './selection-outline';
import { SearchStart } from './search-start';
import { jumpTo } from './view-jump';

export interface SearchResult {
  part: number;
  /** "x, y, width, height", with semicolons between several. */
  twipsRectangles: string;
  /** The same in CSS pixels at the zoom level of the search. */
  rectangles: Bounds[];
}

const look: PathOptions = {
  name: 'search-result',
  groupType: PathGroupType.TextSelection,
  fillColor: '#cccccc',
  fillOpacity: 0.25,
  opacity: 0.25,
};

interface SearchAnswer {
  searchString: string;
  highlightAll?: boolean;
  searchResultSelection: { part: number | string; rectangles: string }[];
}

/** What the core has found, and the grey marks over it. The match that one is at is selected like other text. */
export class SearchResults {
  /** The results of the last answer that had several. */
  all: SearchResult[] | undefined;
  /** The last one that came alone. */
  last: SearchResult | undefined;
  term: string | undefined;

  readonly requests = new SearchRequests();
  readonly start: SearchStart;

  /** It is on a part that the core has yet to show. */
  private awaited: SearchResult | undefined;
  private marked: SearchResult[] = [];
  private marks: CanvasPolygon[] = [];

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
  ) {
    this.start = new SearchStart(map, layer);
    // Marks are drawn in pixels.
    map.on('zoomend', () => this.mark(this.marked), layer.ended.signal);
    // Another part shows others.
    map.on('updateparts', () => this.onParts(), layer.ended.signal);
    map.on('documentaway', () => this.requests.giveUp(), layer.ended.signal);
  }

  onMessage(message: string): void {
    const answer = parseCoreJson(message.slice('searchresultselection: '.length)) as SearchAnswer;
    const { searchString, highlightAll, searchResultSelection } = answer;
    const results = searchResultSelection.map(({ part, rectangles }) =>
      this.createResult(limitParts(Number(part)), rectangles),
    );
    const found = results.length === 1 ? results[0] : undefined;
    this.start.onAnswer(results.length > 0);
    if (this.requests.isAnswerOutdated) {
      this.requests.finish(found);
      return;
    }
    if (results.length > 1) {
      this.clear();
      this.all = results;
      this.goToFirst(results[0]!);
      this.drawSearchResults();
    } else if (found) {
      this.last = found;
      this.drawSearchResults();
      this.bringIntoView(found);
    }
    this.term = searchString;
    // Only now: who searches goes on typing in the search field while the part changes.
    this.requests.finish(found);
    this.map.fire('search', { originalPhrase: searchString, count: results.length, highlightAll, results });
  }

  onNotFoundMessage(message: string): void {
    const isOutdated = this.requests.isAnswerOutdated;
    this.start.onAnswer(false);
    this.requests.finish();
    if (isOutdated) return;
    this.clear();
    this.map.fire('search', { originalPhrase: message.slice('searchnotfound: '.length), count: 0 });
  }

  private onParts(): void {
    this.drawSearchResults();
    // Who writes follows the cursor there.
    if (this.awaited && !this.map.isPermissionEdit()) this.bringIntoView(this.awaited);
  }

  /** The core tells nothing of a caret that stays where it was, though the user may have scrolled away from it. */
  private bringIntoView(result: SearchResult): void {
    const { layer, map } = this;
    const isHere = result.part === layer.selectedPart;
    this.awaited = isHere ? undefined : result;
    const area = this.areaOf(result);
    if (!area || app.file.fileBasedView || !isHere) return;
    if (!layer.getPaneLatLngRectangles().some((pane) => pane.contains(area)))
      layer.ownSteps.follow(() => jumpTo(map, area));
  }

  /** Goes to the part with the place, or to the place itself where the view is too small for a part. */
  showInWholeDocument(result: SearchResult): void {
    const { layer, map } = this;
    map.docLayer?.slides?.scrolling.goTo(result.part);
    const { partWidthTwips = 0, partHeightTwips = 0 }: PaintedDocument = layer;
    const part = map.project(layer.twipsToLatLng(new Point(partWidthTwips, partHeightTwips)));
    const view = map.getSize();
    const area = this.areaOf(result);
    if (area && (part.x > view.x || part.y > view.y)) jumpTo(map, area);
  }

  private areaOf({ twipsRectangles }: SearchResult): LatLngBounds | undefined {
    const [place] = readSelectionRectangles(twipsRectangles);
    return (
      place && new LatLngBounds(this.layer.twipsToLatLng(place.min), this.layer.twipsToLatLng(place.max))
    );
  }

  /** Marks what was found in the part that is shown now. Who scrolls through all parts has no such one. */
  private drawSearchResults(): void {
    if (app.file.fileBasedView) return;
    const { map, layer, all = [], last } = this;
    // Readers see no cell cursor, which would be at the match.
    const isCursorHidden = layer.isSpreadsheet() && !map.isPermissionEdit();
    const results = last && isCursorHidden ? [...all, last] : all;
    this.mark(results.filter(({ part }) => part === layer.selectedPart));
  }

  clear(): void {
    if (this.term) this.layer.textSelections.text.clear();
    this.last = this.awaited = undefined;
    this.all = undefined;
    this.term = undefined;
    this.mark([]);
  }

  private createResult(part: number, rectangles: string): SearchResult {
    const twipsRectangles = app.file.fileBasedView
      ? readSelectionRectangles(rectangles)
          .map((rectangle) => rectangle.add(this.layer.fileBasedView.startOfPart(part)).toCoreString())
          .join('; ')
      : rectangles;
    return {
      part,
      twipsRectangles,
      rectangles: this.layer.twipsRectanglesToPixelBounds(twipsRectangles),
    };
  }

  private goToFirst(result: SearchResult): void {
    const { part } = result;
    if (app.file.fileBasedView) this.map.docLayer?.slides?.scrolling.goTo(part);
    else if (part !== this.layer.selectedPart) this.map.setPart(part);
    // Who searches in a dialog of the core stays there.
    else this.bringIntoView(result);
  }

  private mark(results: SearchResult[]): void {
    const { layer, marks } = this;
    this.marked = results;
    if (marks.length === 0 && results.length === 0) return;
    const overlay = layer.canvasOverlay;
    layer.painter.sections.pauseDrawing();
    for (const mark of marks) overlay.removePath(mark);
    this.marks = results.map(({ twipsRectangles }) => {
      const outline = outlineOf(readSelectionRectangles(twipsRectangles), layer);
      return new CanvasPolygon(outline, { ...look, weight: 2 * app.dpiScale });
    });
    for (const mark of this.marks) overlay.initPath(mark);
    layer.painter.sections.resumeDrawing();
  }
}
