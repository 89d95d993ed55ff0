/*
 * Paints the windows that a page shows beside the cells, which are the formula window and the open
 * list of a view, and passes mouse and keys on to them. The id in a request decides which one is
 * meant: the formula window has a fixed id, and a list counts only while it is the one open in
 * that view. Pictures go back as PNG, each under a new number.
 */
import { createCanvas } from '@napi-rs/canvas';
import { pressKey } from './cell-keys';
import { formulaWindowId } from './formula-line/formula-window';
import { pressMouseInFormula } from './formula-line/formula-window-answers';
import { paintFormulaWindow } from './formula-line/formula-window-painter';
import type { SheetIncoming } from './sheet-answers';

/** Pages keep pictures by their names, also when this core was started anew meanwhile. */
let lastImage = Date.now();

/** Answers "paintwindow 7 rectangle=0,0,600,24 dpiscale=1". The rectangle is in pixels of the screen. */
export function paintWindow({ request, view }: SheetIncoming): void {
  const id = Number.parseInt(request.rest, 10);
  const list = view.list?.id === id ? view.list : undefined;
  if (!list && id !== formulaWindowId) return;
  const [x = 0, y = 0, width = 0, height = 0] = request.numbersOf('rectangle').map(Math.round);
  // Held between 1 and 8, so 0.5 paints as 1 and 20 as 8.
  const scale = Math.min(8, Math.max(1, request.numberOf('dpiscale')));
  // Checked before the canvas takes memory for its pixels. Missing numbers became 0 above and end
  // here too, without an answer.
  if (width < 1 || height < 1 || width > 16_384 || height > 4096) return;
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  // Moved before it is scaled, since x and y are in screen pixels already. With x=100 and a scale
  // of 2, what lies at 60 is painted at 60 * 2 - 100 = 20.
  context.translate(-x, -y);
  context.scale(scale, scale);
  if (list) list.paint(context);
  else paintFormulaWindow(context, view);
  // At once, or an older picture could come after this one.
  const image = canvas.toBuffer('image/png');
  const line =
    `windowpaint: id=${id} width=${width} height=${height}` +
    ` rectangle=${x},${y},${width},${height} hash=${++lastImage}\n`;
  // The line break ends the text, and the bytes of the picture follow in the same message.
  view.send(Buffer.concat([Buffer.from(line), image]));
}

export function pressMouseInWindow(incoming: SheetIncoming): void {
  const { request, session, view } = incoming;
  const id = request.numberOf('id');
  if (id === formulaWindowId) pressMouseInFormula(incoming);
  else if (view.list?.id === id) view.list.pressMouse(session, view, request);
}

export function pressKeyInWindow(incoming: SheetIncoming): void {
  const { request, session, view } = incoming;
  // Keys for any other id, the formula window's included, are handled like keys pressed in the
  // cells.
  if (view.list?.id === request.numberOf('id')) view.list.pressKey(session, view, request);
  else pressKey(incoming);
}
