import { Point } from '../base/geometry';
import type { LatLngBounds } from '../base/lat-lng-bounds';
import type { DocumentMap } from '../map/map';
import { Marker } from '../overlay/marker';

/** On a touch screen one drags the caret with it. */
export class CaretHandle extends Marker {
  private caretHeightTwips = 0;

  constructor() {
    super({ lat: 0, lng: 0 }, { className: 'caret-handle', draggable: true, leavesClicks: true });
    this.on('dragend', () => this.moveCaret());
  }

  showBelow(caret: LatLngBounds, map: DocumentMap): void {
    const top = map.docLayer!.latLngToTwips(caret.getNorthWest());
    const bottom = map.docLayer!.latLngToTwips(caret.getSouthWest());
    this.caretHeightTwips = bottom.y - top.y;
    this.setLatLng(caret.getSouthWest());
    map.addLayer(this);
  }

  /** The core knows clicks. */
  private moveCaret(): void {
    const layer = this.getMap()?.docLayer;
    if (!layer) return;
    // The handle hangs between two lines and means the upper one, also when a finger does not stay quite level.
    const place = layer.latLngToTwips(this.getLatLng()).subtract(new Point(0, this.caretHeightTwips / 2));
    for (const type of ['buttondown', 'buttonup'] as const) layer.inputForwarding.postMouse(type, place);
  }
}
