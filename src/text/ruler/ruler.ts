import { Point } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import { Drag, type Dragged } from './drag';
import { IndentMarkers } from './indents';
import { Margins } from './margins';
import { numbersOf, readRulerRecord, scaleStart, type RulerRecord } from './scale';
import { TabStops } from './tab-stops';

/** From the document's edge to the page, in CSS pixels at 100 %, as long as the core has not told of its pages. */
const usualMarginPixels = 18;

/** A redraw waits so long for the next change of the document's size. */
const restMs = 300;

/** By so much the core may tell the width of one page differently. */
const roundingTwips = 20;

/**
 * The ruler above a text. It stands beside the map's element and not in it, so that nothing that is pressed here reaches
 * the document. What it shows always comes from the core, also after a drag.
 */
export class Ruler {
  map!: DocumentMap;
  /** Of the page at the caret; absent until the core has told. */
  record: RulerRecord | undefined;

  readonly root = createPart('mivo-ruler');
  /** As wide as the page. */
  readonly face = createPart('mivo-ruler-face', this.root);
  readonly marginLayer = createPart('mivo-ruler-marginwrapper', this.face);
  /** From margin to margin. */
  readonly strip = createPart('mivo-ruler-tabstopcontainer', this.marginLayer);
  private readonly scale = createPart(
    'mivo-ruler-breakcontainer',
    createPart('mivo-ruler-breakwrapper', this.face),
  );
  private margins!: Margins;
  private indents!: IndentMarkers;
  private tabStops!: TabStops;

  private timer: ReturnType<typeof setTimeout> | undefined;
  faceWidth = 0;
  /** From the left edge of the view to the page. */
  rulerOffset = 0;
  /** One thing at a time. */
  drag: Drag | undefined;

  /** One that is not displayed follows the document, too. */
  constructor(private readonly isDisplayed: boolean) {}

  onAdd(map: DocumentMap): HTMLElement {
    this.map = map;
    map.on('rulerupdate', (record) => this.onRecord(record));
    map.on('tabstoplistupdate', (list) => this.tabStops.onList(list));
    map.on('scrolllimits', () => this.drawSoon());
    map.on('moveend', () => this.followPage());
    map.on('updatepermission', () => this.onPermission());
    for (const element of [map.getContainer(), document.getElementById('document-container')])
      element?.classList.toggle('hasruler', this.isDisplayed);
    this.buildLayout();
    map.getContainer().before(this.root);
    return this.root;
  }

  private buildLayout(): void {
    const { root } = this;
    root.style.visibility = 'hidden';
    if (!this.isDisplayed) root.style.display = 'none';
    // The dialog for paragraphs has all of this in fields, which serve the keyboard better.
    root.ariaHidden = 'true';
    // The document keeps the keyboard.
    root.addEventListener('mousedown', (event) => event.preventDefault());
    root.addEventListener('contextmenu', (event) => event.preventDefault());
    this.margins = new Margins(this);
    this.tabStops = new TabStops(this);
    this.indents = new IndentMarkers(this);
  }

  // ---- Measures, in CSS pixels ------------------------------------------------------------------------------

  /** For 1/100 mm of the page and its margins: these end where the drawn page does. */
  get pagePixelsPerMm100(): number {
    return this.record ? this.faceWidth / this.record.pageWidth : 0;
  }

  /** For 1/100 mm of what stands in the text, as large as the document is shown. */
  get textPixelsPerMm100(): number {
    return (pixelsPerTwip() * 1440) / 2540;
  }

  /** Where the left margin ends, and the right one begins. */
  get textStart(): number {
    return this.pagePixelsPerMm100 * (this.record?.leftMargin ?? 0);
  }

  get textEnd(): number {
    return this.faceWidth - this.pagePixelsPerMm100 * (this.record?.rightMargin ?? 0);
  }

  toTwips(pixels: number): number {
    return pixels / pixelsPerTwip();
  }

  // ---- Drawing ----------------------------------------------------------------------------------------------

  onRecord(record: Record<string, unknown>): void {
    this.record = readRulerRecord(record) ?? this.record;
    if (!this.record) return;
    this.draw();
    this.root.style.visibility = '';
  }

  drawSoon(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.draw(), restMs);
  }

  draw(): void {
    const { record, strip, scale } = this;
    if (!record) return;
    this.faceWidth = this.findPage().width * pixelsPerTwip();
    this.face.style.width = `${this.faceWidth}px`;
    this.followPage();

    scale.style.marginLeft = `${scaleStart(record, this.pagePixelsPerMm100)}px`;
    const width = `${Math.max(0, this.pagePixelsPerMm100 * 1000 - 1)}px`;
    scale.replaceChildren(
      ...numbersOf(record, this.pagePixelsPerMm100).map((number) => {
        const division = createPart('mivo-ruler-maj');
        division.style.width = width;
        division.textContent = number;
        return division;
      }),
    );
    strip.style.left = `${this.textStart}px`;
    strip.style.right = `${this.faceWidth - this.textEnd}px`;
    this.tabStops.draw();
    this.margins.draw();
    this.indents.draw();
    // What is dragged stays with the pointer, whatever the core has told meanwhile.
    this.drag?.follow();
  }

  /** The page may lie elsewhere in the window. */
  followPage(): void {
    const { map, face } = this;
    if (!map.isViewSet || !map.docLayer) return;
    const corner = map.docLayer.twipsToLatLng(new Point(this.findPage().x, 0));
    this.rulerOffset = map.latLngToContainerPoint(corner).x;
    face.style.marginLeft = `${this.rulerOffset}px`;
    this.drag?.follow();
  }

  private onPermission(): void {
    if (!this.map.isPermissionEdit()) this.drag?.cancel();
    this.draw();
  }

  /** In twips of the document. */
  private findPage(): { x: number; width: number } {
    const pages = app.file.prosel.pageRectangleList;
    // Pages that lie crosswise are wider than the others.
    const widthTwips = ((this.record?.pageWidth ?? 0) * 1440) / 2540;
    const page = pages.find(([, , width]) => Math.abs(width - widthTwips) < roundingTwips) ?? pages[0];
    if (page) return { x: page[0], width: page[2] };
    const x = (usualMarginPixels * 1440) / 96;
    return { x, width: app.file.size.twips[0] - 2 * x };
  }

  // ---- Dragging ---------------------------------------------------------------------------------------------

  startDrag(press: PointerEvent, dragged: Dragged): void {
    if (press.button !== 0 || this.drag || !this.map.isPermissionEdit()) return;
    this.drag = new Drag(this, press, dragged);
  }

  /** On the page's ruler. */
  placeOf(clientX: number): number {
    return clientX - this.root.getBoundingClientRect().left - this.rulerOffset;
  }

  /** Meanwhile the mouse is none of the document's business. */
  setActive(isActive: boolean): void {
    this.map.rulerActive = isActive;
    // The lines that show where something will be go down to the end of the view.
    this.root.style.setProperty('--view-height', `${this.map.getContainer().clientHeight}px`);
  }

  /** The core takes lengths as parts of the page's width. */
  send(command: string, name: string, pixels: number): void {
    // Adding 0 makes 0 of -0.
    const change = { [name]: { type: 'string', value: pixels / this.faceWidth + 0 } };
    app.socket?.sendMessage(`vyn .vyn:${command} ${JSON.stringify(change)}`);
  }
}

function createPart(className: string, parent?: HTMLElement): HTMLElement {
  const part = document.createElement('div');
  part.className = className;
  parent?.append(part);
  return part;
}

function pixelsPerTwip(): number {
  return app.twipsToPixels / app.dpiScale;
}
