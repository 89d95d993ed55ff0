/*
 * Gives the general header what is particular to columns: labels, height, menu, and the commands
 * that select, resize or fit one. Columns come in as indexes from 0, and the handlers pass them on
 * to the core through the map.
 */
import type { Pair } from '../../canvas/canvas-section';
import { CSections } from '../../canvas/sections-table';
import type { SheetLayer } from '../sheet-layer';
import { columnLetters } from '../../base/cell-address';
import { Header } from './header';
import { columnMenu } from './header-menu';
import { headerSizes } from './header-sizes';

/** The letters above the columns. */
export class ColumnHeader extends Header {
  override expand = ['right'];
  protected override className = 'spreadsheet-header-column';
  protected override menuItems = columnMenu;

  constructor(docLayer: SheetLayer) {
    super(CSections.ColumnHeader, docLayer, true);
  }

  override measure(): Pair {
    return [0, headerSizes[1] * app.dpiScale];
  }

  protected override labelOf(index: number): string {
    return columnLetters(index + 1);
  }

  protected override select(column: number, modifier: number): boolean {
    // The core's answer will say the same.
    this.map.wholeColumnSelected = true;
    return this.map.sendVynCommand('.vyn:SelectColumn ', {
      Col: { type: 'unsigned short', value: column },
      Modifier: { type: 'unsigned short', value: modifier },
    });
  }

  /**
   * This command counts columns from 1, unlike the two that select, which take the index as it is:
   * index 2 is sent as 3.
   */
  protected override resizeEntry(column: number, width: number): void {
    this.map.sendVynCommand('.vyn:ColumnWidth', {
      ColumnWidth: { type: 'unsigned short', value: width },
      Column: { type: 'unsigned short', value: column + 1 },
    });
  }

  protected override setOptimalSize(column: number): boolean {
    this.map.sendVynCommand('.vyn:SelectColumn', {
      Column: { type: 'long', value: column },
      Modifier: { type: 'unsigned short', value: 0 },
    });
    // Names no column itself, so the selection sent just before decides which one is fitted; the
    // order must stay.
    return this.map.sendVynCommand('.vyn:SetOptimalColumnWidthDirect', {
      aExtraHeight: { type: 'unsigned short', value: 0 },
    });
  }
}
