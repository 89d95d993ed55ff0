import type { LatLng } from '../base/geometry';
import type { Map as DocumentMap } from '../map/map';

/** Shows a sheet that the user comes back to as it was left, instead of going to its cell cursor. */
export class SheetSwitchViewRestore {
  /** By sheet. */
  private readonly centerOfSheet = new Map<number, LatLng>();
  private mayRestore = false;
  private restorePart = -1;
  /** The core has gone to that sheet, too. */
  private setPartRecvd = false;

  constructor(private readonly map: DocumentMap) {}

  /** Before the user goes to another sheet. */
  save(toPart: number): void {
    this.centerOfSheet.set(this.map.getCurrentPartNumber(), this.map.getCenter());
    this.mayRestore = this.centerOfSheet.has(toPart);
    this.restorePart = this.mayRestore ? toPart : -1;
    this.setPartRecvd = false;
  }

  gotSetPart(part: number): void {
    this.setPartRecvd = part === this.restorePart;
  }

  /** With each cell cursor that comes. Tells whether the view may follow it. */
  tryRestore(isSameCell: boolean, part: number): boolean {
    const isRestoring = this.mayRestore && part === this.restorePart;
    const { setPartRecvd } = this;
    if (isRestoring) {
      if (!setPartRecvd) this.restoreView();
      else if (isSameCell) this.reset();
    }
    return !isSameCell && (!isRestoring || setPartRecvd);
  }

  restoreView(): void {
    const center = this.centerOfSheet.get(this.restorePart);
    if (center) this.map._resetView(center, this.map.getZoom());
    if (!center || this.setPartRecvd) this.reset();
  }

  reset(): void {
    this.restorePart = -1;
    this.mayRestore = false;
  }
}
