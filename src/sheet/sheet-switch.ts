import type { LatLng, Point } from '../base/geometry';
import type { Transport } from '../channel/transport';
import type { DocumentMap } from '../map/map';

/** Shows a sheet that the user comes back to as it was left, instead of going to its cell cursor. */
export class SheetSwitchViewRestore {
  /**
   * The top left of the view, as headers with groups leave less room than others. By the sheet's name: its number changes
   * when sheets come and go.
   */
  private readonly cornerOfSheet = new Map<string, LatLng>();
  /** Where the user was there, and over which connection. */
  private readonly cellOfSheet = new Map<string, { cell: Point; transport: Transport | undefined }>();
  /** The sheet that is to be restored, or -1. */
  private restorePart = -1;
  /** The core has gone to that sheet, too. */
  private setPartRecvd = false;
  private isRestored = false;

  constructor(private readonly map: DocumentMap) {}

  /** Before the user goes to another sheet. */
  save(toPart: number): void {
    const left = this.nameOf(this.map.getCurrentPartNumber());
    if (left) {
      this.cornerOfSheet.set(left, this.corner);
      this.cellOfSheet.set(left, { cell: this.cell, transport: app.socket?.transport });
    }
    this.restorePart = this.cornerOfSheet.has(this.nameOf(toPart)) ? toPart : -1;
    this.setPartRecvd = this.isRestored = false;
  }

  /**
   * A sheet that one has not seen yet begins at its start. Following its cell cursor is not enough: a frozen cell is in
   * sight however far the rest was scrolled.
   */
  begin(part: number): void {
    if (this.nameOf(part) && !this.mayRestore) this.goTo({ lat: 0, lng: 0 });
  }

  /** The core takes the user elsewhere, such as back to where a formula is written. */
  leave(sheet: string): void {
    this.cornerOfSheet.set(sheet, this.corner);
    this.reset();
  }

  /** After that. A sheet that was never left stays where it is. */
  arrive(part: number): void {
    this.goTo(this.cornerOfSheet.get(this.nameOf(part)));
  }

  gotSetPart(part: number): void {
    this.setPartRecvd = part === this.restorePart;
  }

  /**
   * Call this with each cell cursor; it tells whether the view may follow that. On a sheet that one comes back to, the view
   * is restored instead, until the core has told that it is there, too.
   */
  tryRestore(isSameCell: boolean, part: number): boolean {
    if (part === this.restorePart && this.isCellForgotten) this.reset();
    const isRestoring = this.mayRestore && part === this.restorePart;
    const isThere = this.setPartRecvd && this.isRestored;
    if (isRestoring) {
      if (!isThere) this.restoreView();
      else if (isSameCell) this.reset();
    }
    return !isSameCell && (!isRestoring || isThere);
  }

  restoreView(): void {
    const corner = this.cornerOfSheet.get(this.nameOf(this.restorePart));
    this.isRestored = true;
    this.goTo(corner);
    if (!corner || this.setPartRecvd) this.reset();
  }

  reset(): void {
    this.restorePart = -1;
  }

  private get mayRestore(): boolean {
    return this.restorePart >= 0;
  }

  /**
   * After an outage, some cores begin in the first cell. One has to see that, since what one types comes there, and not to where the view
   * was.
   */
  private get isCellForgotten(): boolean {
    const left = this.cellOfSheet.get(this.nameOf(this.restorePart));
    return left !== undefined && left.transport !== app.socket?.transport && !left.cell.equals(this.cell);
  }

  private get cell(): Point {
    return this.map.docLayer!.sheets!.cells.cursor.cell;
  }

  private get corner(): LatLng {
    return this.map.getBounds().getNorthWest();
  }

  private goTo(corner: LatLng | undefined): void {
    const { map } = this;
    if (!corner) return;
    const center = map.project(corner)._add(map.getSize()._divideBy(2));
    map.resetView(map.unproject(center), map.getZoom());
  }

  private nameOf(part: number): string {
    return this.map.docLayer?.sheets?.sheetNames[part] ?? '';
  }
}

interface ShownSheet {
  names: readonly string[];
  part: number;
}

/** Whether one sees another sheet now, and not the same one at another place or with another name. */
export function isOtherSheet(before: ShownSheet, now: ShownSheet): boolean {
  const name = before.names[before.part];
  if (!name || name === now.names[now.part]) return false;
  return now.names.includes(name) || now.names.length < before.names.length;
}
