/*
 * Shades both page margins and lets their inner edges be dragged, with a tooltip that tells the
 * place in centimetres. Widths come from the ruler's record, so drawing needs one to be there. A
 * drag changes only the handle and its tooltip, and on release the core is told by how much the
 * margin has grown.
 */
import type { Ruler } from './ruler';
import { writeCentimetres } from './scale';

type Side = 'left' | 'right';

interface Margin {
  side: Side;
  /** Shades the margin, and stays while its handle is dragged. */
  cover: HTMLElement;
  handle: HTMLElement;
  tooltip: HTMLElement;
}

/** The margins of the page, and the handles that drag them. */
export class Margins {
  /** They come with the first record of the core. */
  private margins: Margin[] = [];

  constructor(private readonly ruler: Ruler) {}

  draw(): void {
    // Created once and only resized afterwards, so an element under the pointer survives a redraw
    // in the middle of a drag.
    if (this.margins.length === 0) this.margins = [this.create('left'), this.create('right')];
    for (const { side, cover, handle } of this.margins) {
      // A negative width is invalid in CSS and would be ignored, leaving the old width in place.
      cover.style.width = handle.style.width = `${Math.max(0, this.widthOf(side))}px`;
      handle.style.cursor = this.ruler.map.isPermissionEdit() ? cursorOf(side) : 'default';
    }
  }

  private create(side: Side): Margin {
    const { face, marginLayer } = this.ruler;
    const cover = document.createElement('div');
    cover.className = `mivo-ruler-margin mivo-ruler-${side}`;
    face.append(cover);
    const handle = document.createElement('div');
    handle.className = `mivo-ruler-drag mivo-ruler-${side}`;
    handle.dataset.title = side === 'left' ? _('Left Margin') : _('Right Margin');
    const tooltip = document.createElement('div');
    tooltip.className = side === 'left' ? 'mivo-ruler-ltooltip' : 'mivo-ruler-rtooltip';
    handle.append(tooltip);
    marginLayer.append(handle);
    const margin = { side, cover, handle, tooltip };
    handle.addEventListener('pointerdown', (press) => this.startDrag(margin, press));
    return margin;
  }

  /** In pixels. */
  private widthOf(side: Side): number {
    const { record, pagePixelsPerMm100 } = this.ruler;
    return pagePixelsPerMm100 * (side === 'left' ? record!.leftMargin : record!.rightMargin);
  }

  private startDrag(margin: Margin, press: PointerEvent): void {
    // Fingers are too broad for the edge of a margin.
    if (press.pointerType === 'touch' || globalThis.ThisIsTheiOSApp) return;
    const { ruler } = this;
    const { side, handle } = margin;
    // Turns a place on the face into a margin's width. On a face of 600 pixels, 530 means 530 for
    // the left margin and 70 for the right one.
    const widthAt = (x: number): number => (side === 'left' ? x : ruler.faceWidth - x);
    // How far the press lay from the margin's edge, counted as width. A right margin of 75 pressed
    // at 530 gives 70 - 75 = -5, and moving to 500 then makes it 100 + 5 = 105.
    const grip = widthAt(ruler.placeOf(press.clientX)) - this.widthOf(side);
    let width = 0;
    ruler.startDrag(press, {
      start: () => {
        handle.classList.add('is-dragged');
        ruler.face.style.cursor = cursorOf(side);
        ruler.setActive(true);
      },
      move: (x) => {
        width = widthAt(x) - grip;
        this.moveMargin(margin, width);
      },
      stop: () => {
        handle.classList.remove('is-dragged');
        ruler.face.style.cursor = 'default';
        ruler.setActive(false);
      },
      drop: (isMoved) => {
        // Compares with the record as it is at the release, which the core may have changed since
        // the press. A mere click still sends a growth of 0.
        const growth = isMoved ? width - this.widthOf(side) : 0;
        ruler.send('RulerChangeState', side === 'left' ? 'Margin1' : 'Margin2', growth);
      },
    });
  }

  private moveMargin({ side, handle, tooltip }: Margin, width: number): void {
    const { record, pagePixelsPerMm100 } = this.ruler;
    const length = width / pagePixelsPerMm100;
    // The left tooltip tells the margin's width, the right one the distance of its edge from the
    // page's left side: a right margin of 2000 on a page of 21000 reads "19 cm".
    tooltip.textContent = writeCentimetres(side === 'left' ? length : record!.pageWidth - length);
    // An offset may be negative, unlike the width below.
    tooltip.style[side] = `${width - 25}px`;
    handle.style.width = `${Math.max(0, width)}px`;
  }
}

function cursorOf(side: Side): string {
  return side === 'left' ? 'e-resize' : 'w-resize';
}
