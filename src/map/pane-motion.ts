import { getPosition, keepPosition, setPosition } from '../base/element-position';
import { Point } from '../base/geometry';
import type { Coordinates } from './coordinates';

/** In CSS pixels. The caret's handle is smaller, wherever it has its point. */
const handleSize = 100;

/**
 * Moves all that lies over the document. That takes browsers a tenth of a phone's display frame, and mostly there is no more
 * than the caret's handle: as long as nothing of it is in sight, the pane itself stays behind.
 */
export class PaneMotion {
  /** Where one would see the pane now. */
  private shownAt = new Point(0, 0);
  private isBehind = false;
  /** What is new or comes to another place may be in sight. */
  private readonly changes = new MutationObserver(() => this.catchUp());

  constructor(private readonly map: Coordinates) {
    // So may be what has been beside the view.
    map.on('resize', () => this.catchUp());
  }

  moveTo(position: Point): void {
    const { mapPane } = this.map;
    keepPosition(mapPane, position);
    if (this.isAnySeenAt(position) || (!this.isBehind && this.isAnySeenAt(this.shownAt))) this.show();
    else if (!this.isBehind) {
      this.isBehind = true;
      this.changes.observe(mapPane, { subtree: true, childList: true, attributes: true });
    }
  }

  private isAnySeenAt(panePosition: Point): boolean {
    const { markerPane, overlayPane, popupPane, formfieldPane } = this.map.panes;
    // All else may be large, and is rare.
    if ([overlayPane, popupPane, formfieldPane].some((pane) => pane.hasChildNodes())) return true;
    const size = this.map.getSize();
    return [...markerPane.children].some((marker) => {
      if (!marker.classList.contains('caret-handle')) return true;
      const { x, y } = getPosition(marker).add(panePosition);
      return x > -handleSize && y > -handleSize && x < size.x + handleSize && y < size.y + handleSize;
    });
  }

  catchUp(): void {
    if (this.isBehind) this.show();
  }

  private show(): void {
    const { mapPane } = this.map;
    if (this.isBehind) this.changes.disconnect();
    this.isBehind = false;
    this.shownAt = getPosition(mapPane);
    setPosition(mapPane, this.shownAt);
  }
}
