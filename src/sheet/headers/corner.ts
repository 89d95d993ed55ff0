import { CanvasSection } from '../../canvas/canvas-section';
import type { SectionKind } from '../../canvas/sections-table';
import type { SheetLayer } from '../sheet-layer';

/** Where what stands above the sheet meets what stands beside it. A click there selects the whole sheet. */
export abstract class Corner extends CanvasSection {
  override readonly isTool = true;

  constructor(
    kind: SectionKind,
    override readonly docLayer: SheetLayer,
  ) {
    super(kind);
  }

  override onMouseEnter(): void {
    this.containerObject.canvas.style.cursor = 'pointer';
  }

  override onMouseLeave(): void {
    this.containerObject.canvas.style.cursor = 'default';
  }

  override onClick(): void {
    const { docLayer } = this;
    const { map } = docLayer;
    if (!map.isPermissionEdit()) return;
    map.wholeRowSelected = true;
    map.wholeColumnSelected = true;
    map.sendVynCommand('.vyn:SelectAll');
    // The core does not move the cell cursor, which would give the keyboard back to the document.
    docLayer.ownCaret.showOrHide();
  }
}
