/*
 * Checks what reaches the canvas and when. Pixels read back from it show the order, background,
 * border and clearing of sections. A mocked `onDraw`, or a log of calls, shows how often and in
 * what order things happen around pauses, disabling and pending scrolls. The counts are exact, so
 * a draw too many fails just like a missing one.
 */
import { expect, test, vi } from 'vitest';
import type { CanvasSectionContainer } from './section-container';
import { createTestContainer, createTestSection } from './test-container';

function colorAt(container: CanvasSectionContainer, x: number, y: number): string {
  // `getImageData` ignores the transform of the context, so x and y count from the corner of the
  // canvas, not of a section.
  const [red, green, blue] = container.getContext().getImageData(x, y, 1, 1).data;
  return `${red},${green},${blue}`;
}

function addCounter(container: CanvasSectionContainer) {
  const onDraw = vi.fn<(elapsedMs?: number) => void>();
  container.addSection(createTestSection('counter', { onDraw }));
  // Draws caused by adding the section are forgotten, so that the tests count from zero.
  onDraw.mockClear();
  return onDraw;
}

test('sections are drawn from their corner, one over the other, with background and border', () => {
  const container = createTestContainer();
  container.setClearColor('white');
  // The result is a function and not an arrow, since `this` must be the section whose `onDraw` is
  // called.
  const fill = (color: string) =>
    function (this: { context: CanvasRenderingContext2D }): void {
      this.context.fillStyle = color;
      this.context.fillRect(0, 0, 10, 10);
    };
  const place = { position: [50, 50] as [number, number], backgroundColor: 'blue', borderColor: 'lime' };
  // It is added first but has the higher drawing order, so its red must cover the black of
  // `lower`.
  container.addSection(createTestSection('upper', { ...place, drawingOrder: 3, onDraw: fill('red') }));
  container.addSection(createTestSection('lower', { ...place, drawingOrder: 2, onDraw: fill('black') }));
  container.addSection(createTestSection('hidden', { ...place, drawingOrder: 4, showSection: false }));
  expect(colorAt(container, 40, 40)).toBe('255,255,255');
  expect(colorAt(container, 55, 55)).toBe('255,0,0');
  expect(colorAt(container, 100, 100)).toBe('0,0,255');
  expect(colorAt(container, 50, 100)).toBe('0,255,0');

  container.setZoomChanged(true);
  container.removeSection('upper');
  container.removeSection('lower');
  // Without `upper`, the black of `lower` was drawn. Removing `lower` as well leaves it standing,
  // because nothing is cleared while `isZoomChanged` is set.
  expect(colorAt(container, 55, 55)).toBe('0,0,0');
  container.setZoomChanged(false);
  container.requestReDraw();
  expect(colorAt(container, 55, 55)).toBe('255,255,255');
});

test('what asks for a redraw during a pause is drawn once, at its end', () => {
  const container = createTestContainer();
  const onDraw = addCounter(container);
  container.setDirty();
  container.pauseDrawing();
  container.resumeDrawing();
  expect(onDraw, 'only marks of the pause itself count').not.toHaveBeenCalled();

  container.pauseDrawing();
  container.pauseDrawing();
  container.requestReDraw();
  container.reNewAllSections();
  // Two pauses are open, so this resume draws nothing. The next one draws once for both requests,
  // and a third has no pause left to end.
  container.resumeDrawing();
  expect(onDraw).not.toHaveBeenCalled();
  container.resumeDrawing();
  container.resumeDrawing();
  expect(onDraw).toHaveBeenCalledTimes(1);
});

test('batches of messages are drawn together, with the next display frame', async () => {
  const container = createTestContainer();
  const onDraw = addCounter(container);
  for (let batch = 0; batch < 2; batch += 1) {
    container.pauseDrawing();
    container.pauseDrawing();
    container.requestReDraw();
    // With `true` the draw is put off. Each batch pauses twice and resumes once, yet the frame
    // still brings the one draw.
    container.resumeDrawing(true);
  }
  expect(onDraw).not.toHaveBeenCalled();
  await new Promise(requestAnimationFrame);
  expect(onDraw).toHaveBeenCalledTimes(1);
});

test('a scroll request that waited is carried out before the picture is drawn, even if it pauses drawing', () => {
  const container = createTestContainer();
  const order: string[] = [];
  const scroll = createTestSection('scroll', { onDraw: () => order.push('draw') });
  const completePendingScroll = (): void => {
    // If a draw came first, this would keep 'scroll' out of the log, and the comparison below
    // would fail.
    if (order.length > 0) return;
    order.push('scroll');
    container.pauseDrawing();
    container.resumeDrawing();
  };
  container.pauseDrawing();
  container.addSection(Object.assign(scroll, { completePendingScroll }));
  container.resumeDrawing();
  expect(order).toEqual(['scroll', 'draw']);
});

test('a disabled canvas stays as it is until it is enabled', () => {
  const container = createTestContainer({ disableDrawing: true });
  const onDraw = addCounter(container);
  container.pauseDrawing();
  container.requestReDraw();
  container.resumeDrawing();
  expect(onDraw).not.toHaveBeenCalled();
  container.enableDrawing();
  container.enableDrawing();
  expect(onDraw).toHaveBeenCalledTimes(1);

  container.disableDrawing();
  container.pauseDrawing();
  // Enabling during a pause draws nothing yet, but it is reason enough for a draw at the resume,
  // without any request.
  container.enableDrawing();
  expect(onDraw).toHaveBeenCalledTimes(1);
  container.resumeDrawing();
  expect(onDraw).toHaveBeenCalledTimes(2);
});
