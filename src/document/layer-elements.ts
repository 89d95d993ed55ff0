import type { DocumentMap } from '../map/map';

/** The elements of the page that the document's layer brings along. */
export class LayerElements {
  /** In the map's tile pane. */
  readonly container = document.createElement('div');
  /** Under the map's element, which is transparent and takes the input. */
  readonly canvasContainer = document.createElement('div');
  readonly canvas = document.createElement('canvas');
  /** These three are never seen: the style sheet tells in them how the canvas is to look. */
  readonly cellCursorStyle: HTMLElement;
  readonly selectionStyle: HTMLElement;
  readonly splitterStyle: HTMLElement;
  /** Holds the carets of all users. */
  readonly cursorOverlay: HTMLElement;

  constructor(map: DocumentMap) {
    this.container.className = 'map-layer';
    map.getPane('tilePane').append(this.container);
    this.canvasContainer.id = 'canvas-container';
    this.canvasContainer.className = 'canvas-container';
    this.canvas.id = 'document-canvas';
    this.canvasContainer.append(this.canvas);
    this.cellCursorStyle = this.add('cell-cursor-data');
    this.selectionStyle = this.add('selections-data');
    this.splitterStyle = this.add('splitters-data');
    this.cursorOverlay = this.add('cursor-overlay');
    document.getElementById('document-container')!.append(this.canvasContainer);
  }

  remove(): void {
    this.container.remove();
    this.canvasContainer.remove();
  }

  private add(className: string): HTMLElement {
    const element = document.createElement('div');
    element.className = className;
    this.canvasContainer.append(element);
    return element;
  }
}
