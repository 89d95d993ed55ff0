/*
 * Draws the formula's window onto a context: a white ground, the signs of the two buttons unless
 * on a phone, the arrow, and last the visible lines of text. All numbers are pixels of the window
 * itself, so the caller has to set any shift or scale beforehand. The clip around the text is
 * never lifted, so buttons and arrow must come before it, and the context stays clipped for the
 * caller.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import { drawnText } from '../../shared/fonts';
import type { Rectangle } from '../../shared/rectangle';
import type { SheetView } from '../sheet-view';
import { buttonWidth, type FormulaWindow } from './formula-window';
import { formulaFont, lineHeight } from './formula-window-lines';

const ink = '#1f2328';
const quietInk = '#57606a';
const baselinePixels = 15;

export function paintFormulaWindow(context: SKRSContext2D, view: SheetView): void {
  const { formulaWindow: window } = view;
  const isEdited = view.edit !== undefined;
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, window.width, window.height);
  context.font = formulaFont;
  if (!view.isPhone) {
    const [first, second] = isEdited ? ['✗', '✓'] : ['Σ', '='];
    context.textAlign = 'center';
    context.fillStyle = quietInk;
    context.fillText(first!, buttonWidth / 2, baselinePixels + 1);
    context.fillText(second!, buttonWidth * 1.5, baselinePixels + 1);
    context.textAlign = 'left';
  }
  paintArrow(context, window);
  const { x, y, width, height } = window.textArea;
  context.beginPath();
  context.rect(x, y, width + 2, height);
  context.clip();
  for (const [i, line] of window.shownLines.entries()) {
    let end = x;
    for (const { text, color = ink } of line) {
      // The colours of references show only during an edit; otherwise all pieces are drawn in
      // plain ink.
      context.fillStyle = isEdited ? color : ink;
      context.fillText(drawnText(text), end, y + i * lineHeight + baselinePixels);
      // The next piece starts where this one ends, so what is measured must be the very string
      // that was drawn, in the same font.
      end += context.measureText(drawnText(text)).width;
    }
  }
}

/** Opens the window to several lines, or closes it. */
function paintArrow(context: SKRSContext2D, { width, isExpanded }: FormulaWindow): void {
  // The sign of the height turns the arrow round: with 2 its ends are at y 10 and its tip at 14,
  // pointing down; with -2 the ends are at 14 and the tip at 10.
  const middle: Rectangle = { x: width - buttonWidth / 2, y: 12, width: 4, height: isExpanded ? -2 : 2 };
  context.strokeStyle = quietInk;
  context.lineWidth = 1.5;
  context.beginPath();
  context.moveTo(middle.x - middle.width, middle.y - middle.height);
  context.lineTo(middle.x, middle.y + middle.height);
  context.lineTo(middle.x + middle.width, middle.y - middle.height);
  context.stroke();
}
