/*
 * Keeps a caret, a name and a selection for each other view that has sent something, and hands the
 * selections to the painter as highlights. The map's own list decides who exists: a message for a
 * view that is not on it, or for our own, is dropped, so update() has to bring a view in first.
 * Changed selections call for a redraw, while carets are elements of the overlay and move without
 * one.
 */
import { readRectangles, type Rectangle } from '../../base/geometry';
import { QOUtil } from '../../base/qo-util';
import type { Map as DocumentMap } from '../../map/map';
import type { ViewInfo } from '../../map/views';
import type { Caret, CaretOverlay } from './caret-overlay';
import { scrollIntoView, type CaretMessage } from './own-caret';
import type { Highlight } from './page-canvas';

const nameMs = 3000;

interface OtherView {
  caret: Caret;
  name: HTMLElement;
  nameTimer?: ReturnType<typeof setTimeout>;
  selection: Rectangle[];
  color: string;
}

/** The carets and selections of everybody else, each in the colour of its user. */
export class OtherViews {
  private readonly views = new Map<number, OtherView>();

  constructor(
    private readonly map: DocumentMap,
    private readonly overlay: CaretOverlay,
    private readonly redraw: () => void,
  ) {}

  /**
   * The 40 is hexadecimal, 64 of 255, so about a quarter of the colour covers the text.
   */
  get highlights(): Highlight[] {
    // The last two digits make the colour transparent.
    return [...this.views.values()].map(({ selection, color }) => ({
      areas: selection,
      color: `${color}40`,
    }));
  }

  /** Brings the map's list of views in line with the core's, our own view included. */
  update(list: ViewInfo[]): void {
    for (const info of list) if (!this.map.hasInfoForView(info.id)) this.map.addView(info);
    const present = new Set(list.map(({ id }) => id));
    // Object.values() makes an array of its own, so views can go from the map's list during the
    // loop.
    for (const { id } of Object.values(this.map._viewInfo)) if (!present.has(id)) this.remove(id);
  }

  /**
   * Goes by the map's list, since a view that has sent nothing has no record here but must leave
   * the map too.
   */
  removeAll(): void {
    for (const { id } of Object.values(this.map._viewInfo)) this.remove(id);
  }

  moveCaret({ viewId, rectangle }: CaretMessage): void {
    const id = Number(viewId);
    const [area] = readRectangles(String(rectangle));
    const view = this.viewOf(id);
    if (!area || !view) return;
    view.caret.moveTo(area);
    // Set before following, because goTo() does not scroll to a hidden caret.
    view.caret.element.hidden = this.map.isViewReadOnly(id);
    this.showName(view);
    const layer = this.map._docLayer;
    if (layer?._followThis === id && (layer._followUser || layer._followEditor)) this.goTo(id);
  }

  showCaret(viewId: number, isVisible: boolean): void {
    const view = this.views.get(viewId);
    if (view) view.caret.element.hidden = !isVisible;
  }

  select(viewId: number, selection: Rectangle[]): void {
    const view = this.viewOf(viewId);
    if (!view) return;
    view.selection = selection;
    this.redraw();
  }

  /**
   * A caret that has had no place yet is hidden and lies at 0, 0; without this check the view
   * would jump there.
   */
  goTo(viewId: number): void {
    const view = this.views.get(viewId);
    if (!view || view.caret.element.hidden) return;
    scrollIntoView(this.map, view.caret.area);
    this.showName(view);
  }

  /**
   * Makes the record at the first message. Its caret stays hidden until a place comes, since a
   * selection may come before that.
   */
  private viewOf(id: number): OtherView | undefined {
    if (id === this.map._docLayer?._viewId || !this.map.hasInfoForView(id)) return undefined;
    let view = this.views.get(id);
    if (!view) {
      const color = QOUtil.rgbToHex(this.map.getViewColor(id));
      const caret = this.overlay.add('view-caret');
      caret.element.hidden = true;
      caret.element.style.setProperty('--view-color', color);
      const name = document.createElement('span');
      name.textContent = this.map.getViewName(id);
      caret.element.append(name);
      view = { caret, name, selection: [], color };
      this.views.set(id, view);
    }
    return view;
  }

  /** For a moment only, since it covers text. */
  private showName(view: OtherView): void {
    view.name.hidden = false;
    // Each move starts the time anew: after moves at 0 and 2 seconds, the name goes at 5.
    clearTimeout(view.nameTimer);
    view.nameTimer = setTimeout(() => (view.name.hidden = true), nameMs);
  }

  private remove(id: number): void {
    const view = this.views.get(id);
    if (view) {
      clearTimeout(view.nameTimer);
      this.overlay.remove(view.caret);
      this.views.delete(id);
      this.redraw();
    }
    this.map.removeView(id);
  }
}
