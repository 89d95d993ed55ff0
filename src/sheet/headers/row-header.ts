/*
 * Gives the general header what is particular to rows: its width, its labels, and the commands
 * that select a row or change its height. Rows come in as indexes from 0, and each method turns
 * them into what its label or command counts from. Sizes are not changed here, only asked of the
 * core.
 */
import type { Pair } from '../../canvas/canvas-section';
import { CSections } from '../../canvas/sections-table';
import type { SheetLayer } from '../sheet-layer';
import { Header } from './header';
import { rowMenu } from './header-menu';
import { headerSizes } from './header-sizes';

/** The numbers beside the rows. */
export class RowHeader extends Header {
  override expand = ['top', 'bottom'];
  protected override className = 'spreadsheet-header-row';
  protected override menuItems = rowMenu;

  constructor(docLayer: SheetLayer) {
    super(CSections.RowHeader, docLayer, false);
  }

  override measure(): Pair {
    // Only the width is set; the height stays 0, as `expand` names top and bottom.
    return [headerSizes[0] * app.dpiScale, 0];
  }

  protected override labelOf(index: number): string {
    return String(index + 1);
  }

  protected override select(row: number, modifier: number): boolean {
    // The core's answer will say the same.
    this.map.wholeRowSelected = true;
    return this.map.sendVynCommand('.vyn:SelectRow ', {
      Row: { type: 'long', value: row },
      Modifier: { type: 'unsigned short', value: modifier },
    });
  }

  protected override resizeEntry(row: number, height: number): void {
    // Unlike SelectRow, this command gets the row counted from 1: index 4, labelled 5, is sent as
    // 5.
    this.map.sendVynCommand('.vyn:RowHeight', {
      RowHeight: { type: 'unsigned short', value: height },
      Row: { type: 'long', value: row + 1 },
    });
  }

  protected override setOptimalSize(row: number): boolean {
    // The second command names no row, so this one must go first. It replaces what the user had
    // selected, and its own result is dropped.
    this.map.sendVynCommand('.vyn:SelectRow', {
      Row: { type: 'long', value: row },
      Modifier: { type: 'unsigned short', value: 0 },
    });
    return this.map.sendVynCommand('.vyn:SetOptimalRowHeight', {
      aExtraHeight: { type: 'unsigned short', value: 0 },
    });
  }
}
