import { createIcon } from './icon';
import { enableTooltip } from './tooltip';

/** Something to choose, such as a shape, a colour or the size of a table. */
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
  const { label, id, className, rows, onChoose, onPoint } = options;
  const grid = document.createElement('div');
  grid.className = `cell-grid ${className ?? ''}`;
  if (id) grid.id = id;
  grid.role = 'grid';
  grid.ariaLabel = label;
  const cellOf = new Map<HTMLElement, GridCell>();
  const buttons: HTMLElement[][] = [];
  for (const cells of rows) {
    if (!Array.isArray(cells)) {
      grid.append(createHeading(cells.heading));
      continue;
    }
    const row = document.createElement('div');
    row.className = 'row';
    row.role = 'row';
    const rowButtons = cells.map((cell) => createCell(cell, !onPoint));
    cells.forEach((cell, index) => cellOf.set(rowButtons[index]!, cell));
    buttons.push(rowButtons);
    row.append(...rowButtons);
    grid.append(row);
  }
  const current = [...cellOf].find(([, { checked }]) => checked)?.[0] ?? buttons[0]?.[0];
  if (current) current.tabIndex = 0;

  const cellAt = (target: EventTarget | null): HTMLElement | null =>
    target instanceof Element ? target.closest<HTMLElement>('.col') : null;
  grid.addEventListener('click', ({ target }) => {
    const element = cellAt(target);
    const cell = element && cellOf.get(element);
    if (cell) onChoose(cell, element);
  });
  grid.addEventListener('keydown', (event) => moveByKey(event, buttons));
  grid.addEventListener('focusin', ({ target }) => {
    for (const button of cellOf.keys()) button.tabIndex = button === target ? 0 : -1;
  });
  // With `onPoint`, the caller itself shows what the pointer is at.
  if (!onPoint) {
    enableTooltip(grid);
    return grid;
  }
  const point = ({ target }: Event): void => {
    const element = cellAt(target);
    const row = buttons.findIndex((cells) => element && cells.includes(element));
    if (element && row >= 0) onPoint({ row: row + 1, column: buttons[row]!.indexOf(element) + 1 });
  };
  grid.addEventListener('pointerover', point);
  grid.addEventListener('focusin', point);
  grid.addEventListener('pointerleave', () => onPoint(undefined));
  return grid;
}

function createHeading(text: string): HTMLElement {
  const row = document.createElement('div');
  row.className = 'row-header';
  row.role = 'row';
  const heading = document.createElement('span');
  heading.role = 'columnheader';
  heading.textContent = text;
  row.append(heading);
  return row;
}

function createCell(cell: GridCell, hasTooltip: boolean): HTMLElement {
  const { name, id, icon, color, text, checked } = cell;
  const button = document.createElement('button');
  button.type = 'button';
  button.className = 'col';
  button.role = 'gridcell';
  if (id) button.id = id;
  button.tabIndex = -1;
  button.ariaLabel = name;
  if (hasTooltip && name !== text) button.title = name;
  button.ariaSelected = String(checked ?? false);
  if (color !== undefined) {
    button.classList.add('color');
    button.style.backgroundColor = color;
  }
  if (icon) button.append(createIcon(icon));
  if (text) button.append(text);
  return button;
}

function moveByKey(event: KeyboardEvent, rows: HTMLElement[][]): void {
  const row = rows.findIndex((cells) => cells.some((cell) => cell === event.target));
  const cells = rows[row];
  if (!cells) return;
  const column = cells.findIndex((cell) => cell === event.target);
  const forward = getComputedStyle(cells[0]!).direction === 'rtl' ? -1 : 1;
  const near = (cells: HTMLElement[] | undefined, index: number): HTMLElement | undefined =>
    cells?.[Math.max(0, Math.min(index, cells.length - 1))];
  const next: Record<string, HTMLElement | undefined> = {
    ArrowRight: near(cells, column + forward),
    ArrowLeft: near(cells, column - forward),
    ArrowDown: near(rows[row + 1], column),
    ArrowUp: near(rows[row - 1], column),
    Home: cells[0],
    End: cells.at(-1),
  };
  if (!Object.hasOwn(next, event.key)) return;
  next[event.key]?.focus();
  event.preventDefault();
}
