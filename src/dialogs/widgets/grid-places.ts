import type { WidgetNode } from '../nodes';

/** A widget in a grid. Its column and row count from 0; both are missing where it has no place of its own. */
export interface GridChild extends WidgetNode {
  left?: number;
  top?: number;
  /** So many columns wide. */
  width?: number;
}

/**
 * No dialog has more. A broken place would fill the page with empty cells, so it counts as none: its widget then stands
 * below the others.
 */
const mostColumns = 50;
const mostRows = 500;

export function countColumns(children: readonly GridChild[]): number {
  return countOf(children.map(columnOf));
}

export function countRows(children: readonly GridChild[]): number {
  return countOf(children.map(rowOf));
}

export function childAt(children: readonly GridChild[], row: number, column: number): GridChild | undefined {
  return children.find((child) => rowOf(child) === row && columnOf(child) === column);
}

function countOf(places: (number | undefined)[]): number {
  return Math.max(0, ...places.map((place) => place ?? 0)) + 1;
}

function columnOf({ left }: GridChild): number | undefined {
  return within(mostColumns, left);
}

function rowOf({ top }: GridChild): number | undefined {
  return within(mostRows, top);
}

function within(count: number, place = -1): number | undefined {
  return place >= 0 && place < count ? place : undefined;
}
