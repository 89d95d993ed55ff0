import { SheetMargin } from './sheet-margin';

/** Where what stands above the sheet meets what stands beside it. A click there selects the whole sheet. */
export abstract class Corner extends SheetMargin {
  override readonly isTool = true;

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
