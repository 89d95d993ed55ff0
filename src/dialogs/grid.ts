import type { WidgetNode } from './nodes';

/** A widget in a grid. Its column and row count from 0; both are missing where it has no place of its own. */
export interface GridChild extends WidgetNode {
  left?: number | string;
  top?: number | string;
  /** So many columns wide. */
  width?: number | string;
}

export function _getGridColumns(children: readonly GridChild[]): number {
  return countOf(children.map(({ left }) => left));
}

export function _getGridRows(children: readonly GridChild[]): number {
  return countOf(children.map(({ top }) => top));
}

export function _getGridChild(
  children: readonly GridChild[],
  row: number,
  column: number,
): GridChild | undefined {
  return children.find(({ top, left }) => toInteger(top) === row && toInteger(left) === column);
}

function countOf(places: (number | string | undefined)[]): number {
  return Math.max(0, ...places.map(toInteger).filter((place) => !Number.isNaN(place))) + 1;
}

function toInteger(value: number | string | undefined): number {
  return Number.parseInt(String(value), 10);
}
