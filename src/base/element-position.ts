import { Point } from './geometry';

const positions = new WeakMap<Element, Point>();

/** Moves an element by a translation and remembers it, so that reading it back costs no layout. */
export function setPosition(element: HTMLElement | SVGSVGElement, position: Point): void {
  keepPosition(element, position);
  element.style.transform = `translate(${position.x}px, ${position.y}px)`;
}

/** For whoever moves the element later, or not at all while nobody would see it. */
export function keepPosition(element: Element, position: Point): void {
  positions.set(element, position.clone());
}

/** Where `setPosition` has put the element. */
export function getPosition(element: Element): Point {
  return positions.get(element)?.clone() ?? new Point(0, 0);
}
