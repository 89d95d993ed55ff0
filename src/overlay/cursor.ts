import { Bounds, type Point } from '../base/geometry';
import type { DocumentMap } from '../map/map';

export interface CursorOptions {
  zIndex?: number;
  /** For the caret of this user. */
  blink?: boolean;
  color?: string;
  /** Whose caret it is. The name appears whenever the caret or the view moves. */
  headerName?: string;
  headerTimeout?: number;
}

const hiddenClass = 'blinking-cursor-hidden';

/** The point of each picture that points, in its pixels. */
const hotSpots: Readonly<Record<string, string>> = { fill: '7 16' };

/** A caret over the document: this user's own, or another's with colour and name. */
export class Cursor {
  /** Where the pictures for `getCustomCursor` are. */
  static imagePath = 'cursors';

  private readonly options: CursorOptions & { blink: boolean };
  private readonly container = document.createElement('div');
  private readonly line = document.createElement('div');
  private readonly header: HTMLElement | undefined;
  private headerTimer: ReturnType<typeof setTimeout> | undefined;
  /** Listens while the caret is on the page. */
  private hooks: AbortController | undefined;
  private visible = false;
  private isPageLeft = false;
  /** What the style sheet says. */
  private widthCssPixels: number | undefined;

  /** Place and size are core pixels of the document. */
  constructor(
    private position: Point,
    private size: Point,
    private readonly map: DocumentMap,
    options: CursorOptions = {},
  ) {
    this.options = { zIndex: 1000, headerTimeout: 3000, blink: false, ...options };
    const { headerName, color, zIndex } = this.options;
    this.container.className = 'caret';
    this.container.style.zIndex = String(zIndex);
    if (color) this.container.style.setProperty('--caret-color', color);
    if (headerName !== undefined) {
      this.header = document.createElement('div');
      this.header.className = 'caret-name';
      this.header.textContent = headerName;
      this.container.append(this.header);
    }
    this.line.className = 'caret-line';
    this.line.classList.toggle('blinking-cursor', this.options.blink);
    this.container.append(this.line);
  }

  static isCustomCursor(name: string): boolean {
    return Object.hasOwn(hotSpots, name);
  }

  /** The style value of a mouse pointer that is a picture of ours. */
  static getCustomCursor(name: string): string | undefined {
    if (!Cursor.isCustomCursor(name)) return undefined;
    return `url(${Cursor.imagePath}/${name}.png) ${hotSpots[name]}, default`;
  }

  // ---- On and off the page ----------------------------------------------------------------------------------

  add(): void {
    if (this.hooks) return;
    this.hooks = new AbortController();
    const { signal } = this.hooks;
    this.map.getCursorOverlayContainer()?.append(this.container);
    this.map.on('move', this.update, signal);
    this.map.on('splitposchanged', this.update, signal);
    window.addEventListener('blur', this.onFocusBlur, { signal });
    window.addEventListener('focus', this.onFocusBlur, { signal });
    window.addEventListener('resize', this.onResize, { signal });
    this.setMouseCursor();
    this.onResize();
    this.isPageLeft = !document.hasFocus();
    this.update();
  }

  remove(): void {
    if (!this.hooks) return;
    this.hooks.abort();
    this.hooks = undefined;
    this.visible = false;
    this.container.remove();
    clearTimeout(this.headerTimer);
    if (this.options.blink) this.map.mapPane.classList.remove('text-pointer');
  }

  isDomAttached(): boolean {
    return this.hooks !== undefined;
  }

  /** While the user can type, the mouse pointer tells that a click puts the caret elsewhere. */
  setMouseCursor(): void {
    if (this.hooks && this.options.blink) this.map.mapPane.classList.add('text-pointer');
  }

  // ---- Place ------------------------------------------------------------------------------------------------

  setPositionSize(position: Point, size: Point): void {
    this.position = position;
    this.size = size;
    this.update();
  }

  getPosition(): Point {
    return this.position;
  }

  /** It is on the page, and in sight. */
  isVisible(): boolean {
    return this.visible;
  }

  private readonly update = (): void => {
    if (!this.hooks) return;
    const place = this.findPlace();
    // While the user scrolls elsewhere, this comes in each display frame.
    if (!place && this.container.style.visibility === 'hidden') return;
    this.visible = place !== undefined;
    this.container.style.visibility = place ? 'visible' : 'hidden';
    // Others' carets show again when they move, also to who only watches.
    this.line.classList.toggle(hiddenClass, !place || (this.isPageLeft && this.options.blink));
    if (place) {
      this.container.style.left = `${place.x / app.dpiScale}px`;
      this.container.style.top = `${place.y / app.dpiScale}px`;
      this.line.style.height = `${Math.round(this.size.y) / app.dpiScale}px`;
      // Another animation that looks the same: the caret is seen at once wherever it comes.
      this.line.classList.toggle('blinking-anew');
    }
    this.showCursorHeader();
  };

  /** On the canvas. Whole pixels of the display, so that the line is as sharp as the text. */
  private findPlace(): Point | undefined {
    const { map, position, size } = this;
    const { painter } = map;
    if (!painter) return undefined;
    const caret = new Bounds(position, position.add(size));
    // A caret that is only partly in sight would stick out over what lies beside the pane.
    const frame = painter.paneFrames().find(({ area }) => area.contains(caret));
    if (!frame) return undefined;
    const place = position.subtract(frame.origin)._multiplyBy(frame.scale)._round();
    if (map.docLayer?.isSheetRTL()) place.x = map.getSize().x * app.dpiScale - place.x;
    return place._add(painter.getTileSectionPos());
  }

  // ---- Look -------------------------------------------------------------------------------------------------

  /** Of the whole: the line has an opacity of its own when it blinks. */
  setOpacity(opacity: number): void {
    this.container.style.opacity = String(opacity);
  }

  /** Shows whose caret it is, for a moment only, since the name covers text. */
  showCursorHeader(): void {
    if (!this.header) return;
    this.hideCursorHeader();
    if (!this.visible || this.map.painter?.isZooming) return;
    this.header.style.visibility = 'visible';
    this.headerTimer = setTimeout(() => this.hideCursorHeader(), this.options.headerTimeout);
  }

  hideCursorHeader(): void {
    clearTimeout(this.headerTimer);
    if (this.header) this.header.style.visibility = 'hidden';
  }

  /** Where nobody can type, nothing blinks. */
  private readonly onFocusBlur = ({ type }: Event): void => {
    this.isPageLeft = type === 'blur';
    this.line.classList.toggle(hiddenClass, this.isPageLeft || !this.visible);
  };

  /** As many pixels of any display, but never so few that one has to look for the caret. */
  private readonly onResize = (): void => {
    this.widthCssPixels ??= parseFloat(getComputedStyle(this.line).width);
    const ratio = window.devicePixelRatio;
    this.line.style.width = ratio === 1 ? '' : `${Math.max(1, this.widthCssPixels / ratio)}px`;
  };
}
