import { parseCoreJson } from '../base/core-json';
import { colourOfView } from '../base/view-colours';
import type { DocumentMap } from '../map/map';
import type { ViewInfo } from '../map/views';
import type { CanvasTileLayer } from './canvas-tile-layer';

/** Keeps the map's list of views in line with the core's. */
export class ViewList {
  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
  ) {}

  /** Messages about others may come when they have left already, and ours may come back to us. */
  hasOther(viewId: number): boolean {
    return viewId !== this.layer.viewId && this.map.hasInfoForView(viewId);
  }

  /** Whether we see what others do there. */
  showsPart(part: number): boolean {
    const { layer } = this;
    return layer.isText() || app.file.fileBasedView || part === layer.selectedPart;
  }

  onMessage(message: string): void {
    const { map } = this;
    const views = readViews(message.slice('viewinfo: '.length));
    map.fire('viewinfo', views);
    for (const info of views) if (!map.hasInfoForView(info.id)) this.add(info);
    const present = new Set(views.map(({ id }) => Number(id)));
    for (const id of this.listedIds()) if (!present.has(id)) this.remove(id);
    map.fire('updateviewslist');
  }

  add(info: ViewInfo): void {
    // In a text, black is the colour of somebody who has written nothing yet.
    if (info.color === 0 && !this.layer.isText()) info.color = colourOfView(info.id);
    this.map.addView(info);
    this.layer.viewCursors.update(info.id);
  }

  /** Whatever shows the view goes with it. */
  remove(viewId: number): void {
    const { layer } = this;
    layer.viewSelections.remove(viewId);
    layer.viewCursors.remove(viewId);
    layer.graphicViewSelections.remove(viewId);
    layer.replay.forgetView(viewId);
    this.map.removeView(viewId);
  }

  /** Our own, too: the connection is gone. */
  removeAll(): void {
    this.layer.painter.sections.pauseDrawing();
    for (const id of this.listedIds()) this.remove(id);
    this.layer.painter.sections.resumeDrawing();
  }

  private listedIds(): number[] {
    return Object.keys(this.map.viewInfo).map(Number);
  }
}

/** Everybody who draws or names a view counts on these fields. What names no view at all is left out. */
function readViews(text: string): ViewInfo[] {
  const views = parseCoreJson(text) as (Partial<ViewInfo> | null)[];
  return views.flatMap((view) => {
    const id = Number(view?.id ?? Number.NaN);
    if (!Number.isInteger(id)) return [];
    const { userid, username, userextrainfo, color } = view!;
    return {
      ...view,
      id,
      userid: String(userid ?? ''),
      username: String(username ?? ''),
      userextrainfo: typeof userextrainfo === 'object' && userextrainfo ? userextrainfo : undefined,
      color: Number.isInteger(Number(color ?? NaN)) ? Number(color) : colourOfView(id),
    };
  });
}
