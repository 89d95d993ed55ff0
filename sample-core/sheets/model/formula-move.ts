import { getOrCreate } from '../../shared/get-or-create';
import type { CellContent } from './cell';
import { changeReferences, type Reference } from './formulas/references';
import { type IndexMove, moveRange } from './moved-index';
import type { Place, Range } from './places';
import type { Sheet } from './sheet';

/**
 * By formulas as they read now: their sheets, and how they read before. Where cells were removed, a formula no longer names them,
 * so the old one can't be worked out again.
 */
export type ChangedFormulas = Map<CellContent, { own: Sheet; before: CellContent }>;

/** Formulas go on meaning the same cells when these move. */
export class FormulaMove {
  private readonly moved = new Map<Sheet, Map<CellContent, CellContent>>();

  /** With `among`, only cells in its columns or rows have moved. `known` tells how some formulas read earlier, and they do so again. */
  constructor(
    private readonly sheet: Sheet,
    private readonly along: keyof Place,
    private readonly moveIndex: IndexMove,
    private readonly options: { among?: Range; known?: ChangedFormulas } = {},
    readonly changed: ChangedFormulas = new Map(),
  ) {}

  /** The same move for formulas from a time when other cells were there, too. */
  around(moveIndex: IndexMove): FormulaMove {
    return new FormulaMove(this.sheet, this.along, moveIndex, this.options, this.changed);
  }

  /** Always the same record for the same cell: an undo compares them to find out what others have left alone. */
  moveCell(own: Sheet, cell: CellContent): CellContent {
    if (!cell.input.startsWith('=')) return cell;
    const moved = getOrCreate(this.moved, own, () => new Map<CellContent, CellContent>());
    return getOrCreate(moved, cell, () => {
      const known = this.options.known?.get(cell)?.before;
      const input = known?.input ?? this.moveText(own, cell.input);
      if (input === cell.input) return cell;
      const after = known ?? { ...cell, input };
      this.changed.set(after, { own, before: cell });
      return after;
    });
  }

  moveText(own: Sheet, formula: string): string {
    return changeReferences(formula, (reference) => this.moveReference(own, reference));
  }

  private moveReference(own: Sheet, reference: Reference): Reference | undefined {
    const { sheet, along, moveIndex } = this;
    const { sheetName } = reference;
    const isMeant =
      sheetName === undefined ? own === sheet : sheetName.toLowerCase() === sheet.name.toLowerCase();
    return isMeant && this.isAmongMoved(reference) ? moveRange(reference, along, moveIndex) : reference;
  }

  private isAmongMoved({ start, end }: Range): boolean {
    const { among } = this.options;
    const across = this.along === 'column' ? 'row' : 'column';
    return !among || (start[across] >= among.start[across] && end[across] <= among.end[across]);
  }
}
