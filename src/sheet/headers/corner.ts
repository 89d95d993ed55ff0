import { SheetMargin } from './sheet-margin';
import { isWritingFormula, pointAtWhole } from './whole-references';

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
    if (!docLayer.map.isPermissionEdit()) return;
    const to = docLayer.sheetGeometry!.columns.getMaxIndex();
    const select = (): void => this.selectAll();
    // While one writes, the command would select the text of the formula, and the next letter replace that.
    if (isWritingFormula(docLayer))
      pointAtWhole(docLayer, { isColumn: true, from: 0, to }, { isLonger: false, select });
    else select();
  }

  private selectAll(): void {
    const { docLayer } = this;
    const { map } = docLayer;
    map.wholeRowSelected = true;
    map.wholeColumnSelected = true;
    map.sendVynCommand('.vyn:SelectAll');
    // The core does not move the cell cursor, which would give the keyboard back to the document.
    docLayer.ownCaret.showOrHide();
  }
}
