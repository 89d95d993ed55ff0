import type { Rectangle } from '../../base/geometry';
import type { Map } from '../../map/map';
import { cssPixelsPerTwip } from './units';

/** Holds the carets of all users and moves with the document. */
export class CaretOverlay {
  readonly element = document.createElement('div');
  private readonly carets = new Set<Caret>();

  constructor(readonly map: Map) {
    this.element.className = 'cursor-overlay';
    map.getContainer().append(this.element);
  }

  add(className: string): Caret {
    const caret = new Caret(this, className);
    this.carets.add(caret);
    this.element.append(caret.element);
    return caret;
  }

  remove(caret: Caret): void {
    this.carets.delete(caret);
    caret.element.remove();
  }

  /** Goes with each painted picture, so that carets and text move as one. */
  follow(): void {
    const { x, y } = this.map._getTopLeftPoint();
    this.element.style.translate = `${-x}px ${-y}px`;
  }

  /** Everything has another place at another zoom level. */
  placeAll(): void {
    for (const caret of this.carets) caret.moveTo(caret.area);
  }
}

export class Caret {
  readonly element = document.createElement('div');
  /** In twips. */
  area: Rectangle = [0, 0, 0, 0];

  constructor(
    private readonly overlay: CaretOverlay,
    className: string,
  ) {
    this.element.className = className;
  }

  moveTo(area: Rectangle): void {
    this.area = area;
    const scale = cssPixelsPerTwip(this.overlay.map.getZoom());
    const [x, y, , height] = area.map((twips) => Math.round(twips * scale)) as Rectangle;
    this.element.style.translate = `${x}px ${y}px`;
    this.element.style.height = `${height}px`;
  }
}
