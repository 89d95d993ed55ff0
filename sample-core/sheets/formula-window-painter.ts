/*
 * Answers the page's request for a picture of the formula's window. The request is checked, a
 * canvas of the wanted size is shifted and scaled to the wanted part, the window is drawn on it,
 * and a line of text with the PNG behind it is sent. Everything happens in one go, so pictures
 * leave in the order in which they were asked for.
 */
import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import type { Request } from '../protocol/request';
import { drawnText } from '../shared/fonts';
import type { Rectangle } from '../shared/rectangle';
import { buttonWidth, type FormulaWindow, formulaWindowId } from './formula-window';
import { formulaFont, lineHeight } from './formula-window-lines';
import type { SheetView } from './sheet-view';

const ink = '#1f2328';
const quietInk = '#57606a';
const baselinePixels = 15;
/** Pages keep pictures by their names, also when this core was started anew meanwhile. */
let lastImage = Date.now();

/** Answers "paintwindow 7 rectangle=0,0,600,24 dpiscale=1". The rectangle is in pixels of the screen. */
export function paintWindow({ request, view }: { request: Request; view: SheetView }): void {
  // The id comes first in the rest of the request; other windows are not answered here.
  if (Number.parseInt(request.rest, 10) !== formulaWindowId) return;
  // Numbers that are absent become 0, and a width or height of 0 is turned down below, before a
  // canvas is made.
  const [x = 0, y = 0, width = 0, height = 0] = request.numbersOf('rectangle').map(Math.round);
  const scale = Math.min(8, Math.max(1, request.numberOf('dpiscale')));
  // The limits keep one request from claiming a canvas of any size.
  if (width < 1 || height < 1 || width > 16_384 || height > 4096) return;
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  // The shift comes before the scale because x and y are already pixels of the screen. With x 100
  // and a scale of 2, the window's pixel 60 lands at 120 - 100 = 20; the other way round, the
  // shift would be doubled.
  context.translate(-x, -y);
  context.scale(scale, scale);
  paint(context, view.formulaWindow, view.edit !== undefined, !view.isPhone);
  // At once, or an older picture could come after this one.
  const image = canvas.toBuffer('image/png');
  // The line break ends the readable part, and the bytes of the picture start right behind it. The
  // hash is a running number, not made from the content, so each picture has a new one.
  const line =
    `windowpaint: id=${formulaWindowId} width=${width} height=${height}` +
    ` rectangle=${x},${y},${width},${height} hash=${++lastImage}\n`;
  view.send(Buffer.concat([Buffer.from(line), image]));
}

function paint(
  context: SKRSContext2D,
  window: FormulaWindow,
  isEdited: boolean,
  hasButtonsBefore: boolean,
): void {
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, window.width, window.height);
  context.font = formulaFont;
  if (hasButtonsBefore) {
    const [first, second] = isEdited ? ['✗', '✓'] : ['Σ', '='];
    context.textAlign = 'center';
    context.fillStyle = quietInk;
    context.fillText(first!, buttonWidth / 2, baselinePixels + 1);
    // The middle of the second button: 1.5 times 24 is 36.
    context.fillText(second!, buttonWidth * 1.5, baselinePixels + 1);
    context.textAlign = 'left';
  }
  // The arrow lies outside the area of the text, so it must be drawn before the clip cuts
  // everything else off.
  paintArrow(context, window);
  const { x, y, width, height } = window.textArea;
  context.beginPath();
  context.rect(x, y, width + 2, height);
  context.clip();
  for (const [i, line] of window.shownLines.entries()) {
    let end = x;
    for (const { text, color = ink } of line) {
      context.fillStyle = isEdited ? color : ink;
      context.fillText(drawnText(text), end, y + i * lineHeight + baselinePixels);
      // Widths add up along the line, so each piece is placed behind all those before it.
      end += context.measureText(drawnText(text)).width;
    }
  }
}

/** Opens the window to several lines, or closes it. */
function paintArrow(context: SKRSContext2D, { width, isExpanded }: FormulaWindow): void {
  // The middle of the last button, 12 pixels from the right edge. A negative height swaps the ends
  // and the tip, so that the arrow of an open window points up.
  const middle: Rectangle = { x: width - buttonWidth / 2, y: 12, width: 4, height: isExpanded ? -2 : 2 };
  context.strokeStyle = quietInk;
  context.lineWidth = 1.5;
  context.beginPath();
  context.moveTo(middle.x - middle.width, middle.y - middle.height);
  context.lineTo(middle.x, middle.y + middle.height);
  context.lineTo(middle.x + middle.width, middle.y - middle.height);
  context.stroke();
}
