import { CanvasSection } from '../../canvas/canvas-section';
import type { SectionKind } from '../../canvas/sections-table';
import type { SheetLayer } from '../sheet-layer';
import { readStyle } from './header-look';

/** What lies around the headers of a sheet looks like them. */
export abstract class SheetMargin extends CanvasSection {
  protected readonly look = readStyle('spreadsheet-header-row');
  override backgroundColor: string | undefined = this.look.backgroundColor;

  constructor(
    kind: SectionKind,
    override readonly docLayer: SheetLayer,
  ) {
    super(kind);
  }
}
