import { CanvasSectionObject, type SectionOptions } from './canvas-section-object';
import type { Pair } from './canvas-section';
import { CanvasSectionContainer } from './section-container';

let last: CanvasSectionContainer | undefined;

/** A container at the corner of a page of its own, where CSS pixels are core pixels. */
export function createTestContainer({ size = [1000, 600] as Pair, disableDrawing = false } = {}) {
  last?.dispose();
  document.body.innerHTML = '<canvas id="document-canvas" style="position: fixed; left: 0; top: 0"></canvas>';
  Object.assign(app, { dpiScale: 1, roundedDpiScale: 1, file: { viewedRectangle: [0, 0, 0, 0] } });
  const canvas = document.querySelector('canvas')!;
  const container = new CanvasSectionContainer(canvas, disableDrawing);
  container.onResize(...size);
  last = container;
  return container;
}

/** A section of 100 by 100 pixels at the top left, but for what `options` say. */
export function createTestSection(
  name: string,
  { boundTo, ...options }: Partial<SectionOptions> & { boundTo?: string } = {},
): CanvasSectionObject {
  const layout = {
    anchor: 'top left',
    position: [0, 0] as Pair,
    size: [100, 100] as Pair,
    expand: '',
    zIndex: 5,
    processingOrder: 1,
    drawingOrder: 1,
    interactable: true,
  };
  return new CanvasSectionObject({ name, ...layout, ...options }, boundTo);
}
