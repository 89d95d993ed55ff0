/*
 * Shows a popup at a path for a limited time, driven by the path's events. Opening starts a timer
 * that closes the popup even if the pointer stays, and leaving the path starts it anew. The popup
 * and the timer are shared by all of this, so at most one of each is in use.
 */
import type { Point } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import type { CanvasPath } from './path';
import { Popup, type PopupOptions } from '../popup';

const shownForMs = 3000;

/** Tells what a path is, such as the name of the user whose cursor it shows. */
export class HoverPopup {
  private popup: Popup | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly path: CanvasPath) {}

  bind(content: string | Node, options?: PopupOptions): void {
    const isFirst = !this.popup;
    if (!this.popup || options) {
      // The old one would stay on the map with nobody to close it.
      this.close();
      this.popup = new Popup(options);
    }
    this.popup.setContent(content);
    // The listeners look up the current popup when they run, so they are added once; adding them
    // at each call would pile them up.
    if (!isFirst) return;
    this.path.on('add', () => this.open());
    this.path.on('remove', this.close);
    this.path.on('mouseenter', ({ position }) => this.open(position));
    this.path.on('mouseleave', this.closeSoon);
  }

  /**
   * An arrow function, because it is passed on without its object as a listener and to
   * `setTimeout`.
   */
  readonly close = (): void => {
    clearTimeout(this.timer);
    this.popup?.close();
  };

  follow(): void {
    const map = this.path.getMap();
    if (!map || !this.popup?.isOpen()) return;
    if (this.path.getBounds().isValid()) this.place(map, this.popup);
    else this.close();
  }

  open(position?: Point): void {
    const { path, popup } = this;
    const map = path.getMap();
    // An open popup stays where it is, and its timer is not restarted.
    if (!popup || popup.isOpen() || !map || !path.getBounds().isValid()) return;
    this.place(map, popup, position);
    map.addLayer(popup);
    this.closeSoon();
  }

  private place(map: DocumentMap, popup: Popup, position = this.path.getBounds().getCenter()): void {
    popup.setLatLng(map.unproject(position.divideBy(app.dpiScale)));
  }

  private readonly closeSoon = (): void => {
    clearTimeout(this.timer);
    this.timer = setTimeout(this.close, shownForMs);
  };
}
