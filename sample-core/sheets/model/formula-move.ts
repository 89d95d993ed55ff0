import type { CellContent } from './cell';
import { changeReferences } from './formulas/references';
import { type IndexMove, moveRange } from './moved-index';
import type { Place } from './places';
import type { Sheet } from './sheet';

/** How formulas read before, by how they read now. Where cells were removed, that can't be worked out again. */
export type ChangedFormulas = Map<CellContent, CellContent>;

/** Formulas go on meaning the same cells when these move. */
export class FormulaMove {
  readonly changed: ChangedFormulas = new Map();

  /** `known` tells how some formulas read earlier, and they do so again. */
  constructor(
    private readonly sheet: Sheet,
    private readonly along: keyof Place,
    private readonly moveIndex: IndexMove,
    private readonly known: ChangedFormulas = new Map(),
  ) {}

  moveCell(own: Sheet, cell: CellContent): CellContent {
    if (!cell.input.startsWith('=')) return cell;
    const input = this.moveText(own, cell.input);
    const after = this.known.get(cell) ?? (input === cell.input ? cell : { ...cell, input });
    if (after !== cell) this.changed.set(after, cell);
    return after;
  }

  private moveText(own: Sheet, formula: string): string {
    return changeReferences(formula, (reference) => {
      const { sheetName } = reference;
      const isMeant =
        sheetName === undefined
          ? own === this.sheet
          : sheetName.toLowerCase() === this.sheet.name.toLowerCase();
      return isMeant ? moveRange(reference, this.along, this.moveIndex) : reference;
    });
  }
}
