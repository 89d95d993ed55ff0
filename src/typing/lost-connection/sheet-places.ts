/**
 * Each sheet keeps a cell cursor of its own. This knows, by the names of the sheets, where they were before the user left
 * that cell by something that the core may not have.
 */
export class SheetPlaces {
  private readonly addresses = new Map<string, string>();
  private readonly changed = new Set<string>();

  addressOn(sheet: string): string | undefined {
    return this.addresses.get(sheet);
  }

  /** The user has perhaps gone on to another cell there. */
  onMove(sheet: string): void {
    this.changed.add(sheet);
  }

  onAddress(sheet: string, address: string): void {
    if (!this.changed.has(sheet)) this.addresses.set(sheet, address);
  }

  /** The core has everything. It has told where that led on this sheet, but not on those that the user has left. */
  settle(sheet: string, address: string): void {
    for (const changed of this.changed) this.addresses.delete(changed);
    this.changed.clear();
    this.addresses.set(sheet, address);
  }
}
