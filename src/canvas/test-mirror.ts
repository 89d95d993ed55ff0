/*
 * Converts the places of sections from core pixels on the canvas to CSS pixels in the window, and
 * gives them to `div` elements, reusing one where `getTestDiv` returns it.
 */
import type { CanvasSection } from './canvas-section';
import { CSections } from './sections-table';

/** Puts an invisible element where each section is, since a test that drives the page can't look into the canvas. */
export function mirrorSections(sections: readonly CanvasSection[], canvas: HTMLCanvasElement): void {
  const corner = canvas.getBoundingClientRect();
  for (const section of sections) {
    const element = section.getTestDiv() ?? createMirror(section);
    const [x, y] = section.myTopLeft;
    const [width, height] = section.size;
    // With the canvas at 10, an `x` of 300 and a `dpiScale` of 2, this is 10 + 150 = 160px.
    element.style.left = `${Math.round(corner.left + x / app.dpiScale)}px`;
    element.style.top = `${Math.round(corner.top + y / app.dpiScale)}px`;
    element.style.width = `${Math.round(width / app.dpiScale)}px`;
    element.style.height = `${Math.round(height / app.dpiScale)}px`;
    if (section.name !== CSections.Tiles.name) continue;
    // The text tells the place in the document, not in the window, and its numbers stay in core
    // pixels.
    const [left, top] = section.documentTopLeft.map(Math.round);
    element.textContent = JSON.stringify({ top, left, width: Math.round(width), height: Math.round(height) });
  }
}

function createMirror(section: CanvasSection): HTMLElement {
  const element = document.createElement('div');
  element.id = `test-div-${section.name}`;
  element.ariaHidden = 'true';
  element.style.position = 'fixed';
  element.style.zIndex = '-1';
  document.body.append(element);
  return element;
}
