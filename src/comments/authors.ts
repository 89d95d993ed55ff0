import { toHexColour } from '../base/view-colours';
import type { CanvasTileLayer } from '../document/canvas-tile-layer';

/** Of somebody who is not here now. */
const usualColor = '#43ACE8';

/** What is known of those who have written the comments. */
export class Authors {
  private readonly pictures = new Map<string, string>();

  constructor(private readonly docLayer: CanvasTileLayer) {}

  get ownName(): string {
    const { map, viewId } = this.docLayer;
    return map.hasInfoForView(viewId) ? map.getViewName(viewId) : '';
  }

  colorOf(author: string): string {
    const { map } = this.docLayer;
    const viewId = map.getViewId(author);
    return viewId < 0 ? usualColor : toHexColour(map.getViewColor(viewId));
  }

  /** Also of somebody who has been here and is gone. */
  pictureOf(author: string): string | undefined {
    const picture = this.docLayer.map.viewInfoByUserName[author]?.userextrainfo?.avatar;
    if (picture) this.pictures.set(author, picture);
    return this.pictures.get(author);
  }
}
