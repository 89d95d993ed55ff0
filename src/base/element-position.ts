import { Point } from './geometry';

const positions = new WeakMap<Element, Point>();

/** Moves an element by a translation and remembers it, so that reading it back costs no layout. */
export function setPosition(element: HTMLElement | SVGSVGElement, position: Point): void {
  keepPosition(element, position);
  element.style.transform = `translate(${position.x}px, ${position.y}px)`;
}

/** Only remembers the position, for an element that is moved later, or not while it is out of sight. */
export function keepPosition(element: Element, position: Point): void {
  positions.set(element, position.clone());
}

/** The position that was remembered last. */
export function getPosition(element: Element): Point {
  return positions.get(element)?.clone() ?? new Point(0, 0);
}
