/*
 * Places three markers on the ruler's face from the indents the core reports, and turns a drag of
 * one of them into a command for the core. Each marker keeps its own place in pixels, which
 * drawing and dragging write and the command reads. While a marker is dragged, news from the core
 * moves only the other two.
 */
import type { Ruler } from './ruler';
import { readIndents } from './scale';

const stateName = '.vyn:LeftRightParaMargin';

interface Marker {
  element: HTMLElement;
  /** On the face. */
  x: number;
}

/** The three markers for the indents of the paragraph at the caret. */
export class IndentMarkers {
  private readonly firstLine: Marker;
  private readonly start: Marker;
  private readonly end: Marker;
  private readonly guide = document.createElement('div');
  /**
   * Set from the start of a drag to its stop. `draw` compares by identity, so it must be the very
   * object that `create` returned.
   */
  private dragged: Marker | undefined;

  constructor(private readonly ruler: Ruler) {
    this.firstLine = this.create('qo-fline-marker', 'mivo-ruler-indentation-marker-down');
    this.start = this.create('qo-pstart-marker', 'mivo-ruler-indentation-marker-up');
    this.end = this.create('qo-pend-marker', 'mivo-ruler-indentation-marker-up');
    this.guide.className = 'mivo-ruler-indentation-marker-center';
    this.guide.hidden = true;
    ruler.face.append(this.guide);
    ruler.map.on('commandstatechanged', ({ commandName }) => {
      if (commandName === stateName) this.draw();
    });
  }

  draw(): void {
    const { ruler } = this;
    const indents = readIndents(ruler.map.stateChangeHandler.getItemValue(stateName));
    // Without readable indents or a page record the markers stay where they are.
    if (!indents || !ruler.record) return;
    const { textPixelsPerMm100, textStart, textEnd } = ruler;
    const startX = textStart + indents.left * textPixelsPerMm100;
    // The first line counts from the start indent, not from the text's edge. With textStart 75,
    // left 1000, firstLine -500 and 0.04 pixels per unit, the start stands at 115 and the first
    // line at 95.
    const places: [Marker, number][] = [
      [this.start, startX],
      [this.firstLine, startX + indents.firstLine * textPixelsPerMm100],
      [this.end, textEnd - indents.right * textPixelsPerMm100],
    ];
    for (const [marker, x] of places) if (marker !== this.dragged) moveTo(marker, x);
  }

  private create(id: string, className: string): Marker {
    const element = document.createElement('div');
    element.id = id;
    element.className = className;
    const marker = { element, x: 0 };
    element.addEventListener('pointerdown', (press) => this.startDrag(marker, press));
    this.ruler.face.append(element);
    return marker;
  }

  private startDrag(marker: Marker, press: PointerEvent): void {
    const { ruler } = this;
    // The distance from the marker to the press, kept so that the marker does not jump under the
    // pointer. Pressed at 118 with the marker at 115, the grip is 3, and a pointer at 130 puts the
    // marker at 127.
    const grip = ruler.placeOf(press.clientX) - marker.x;
    ruler.startDrag(press, {
      start: () => {
        this.dragged = marker;
        this.guide.hidden = false;
        ruler.setActive(true);
      },
      move: (x) => {
        moveTo(marker, x - grip);
        this.guide.style.left = `${marker.x}px`;
      },
      stop: () => {
        this.dragged = undefined;
        this.guide.hidden = true;
        ruler.setActive(false);
      },
      // `stop` has run by now but leaves `marker.x` alone, so the last dragged place is still
      // there to send.
      drop: (isMoved) => {
        // Places are rounded on their way, so a mere click could change the indent a little.
        if (isMoved) this.tellCore(marker);
      },
    });
  }

  /**
   * Sends a distance in pixels, measured from the same base that `draw` uses for that marker. The
   * right indent counts inwards from the text's end, so moving its marker to the left makes the
   * value grow.
   */
  private tellCore(marker: Marker): void {
    const { ruler, firstLine, start } = this;
    if (marker === firstLine) ruler.send('ParagraphChangeState', 'FirstLineIndent', marker.x - start.x);
    else if (marker === start)
      ruler.send('ParagraphChangeState', 'LeftParaIndent', marker.x - ruler.textStart);
    else ruler.send('ParagraphChangeState', 'RightParaIndent', ruler.textEnd - marker.x);
  }
}

function moveTo(marker: Marker, x: number): void {
  marker.x = x;
  marker.element.style.left = `${x}px`;
}
