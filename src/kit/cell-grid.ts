/** Grids of cells to choose from, such as shapes, colours and table sizes. */

export interface GridCell {
  /** Names the cell for screen readers, and is its tooltip. */
  name: string;
  id?: string;
  /** The name of its icon. */
  icon?: string;
  /** A CSS colour that fills it. */
  color?: string;
  /** Shown in the cell. */
  text?: string;
  checked?: boolean;
}

/** A heading above the rows that follow, or a row of cells. */
export type GridRow = { heading: string } | GridCell[];

export interface CellGridOptions {
  /** Names the grid for screen readers. */
  label: string;
  id?: string;
  className?: string;
  rows: GridRow[];
  onChoose(cell: GridCell, element: HTMLElement): void;
  /** The mouse or the keyboard is at another cell, or at none. Rows and columns count from 1. */
  onPoint?(at: { row: number; column: number } | undefined): void;
}

/** Its rows have the class "row" and its cells "col"; a row that holds a single cell is that cell in full width. */
export function createCellGrid(options: CellGridOptions): HTMLElement {
  throw new Error(`To come: ${options.label}`);
}
