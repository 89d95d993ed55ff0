import { type LatLng, Point } from '../base/geometry';
import type { Transport } from '../channel/transport';
import type { DocumentMap } from '../map/map';
import type { SheetLayer } from './sheet-layer';

interface LeftSheet {
  /** The top left of the view, as headers with groups leave less room than others. */
  corner: LatLng;
  /** As the core had told it. */
  sizeTwips: Point;
  /** Where the user was, and over which connection. */
  cell: Point;
  transport: Transport | undefined;
}

/** Shows a sheet that the user comes back to as it was left, instead of going to its cell cursor. */
export class SheetSwitchViewRestore {
  /** By the sheet's name: its number changes when sheets come and go. */
  private readonly leftSheets = new Map<string, LeftSheet>();
  /** The core has yet to tell in which cell the user is on the sheet where they have gone. */
  private isCellAwaited = false;

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: SheetLayer,
  ) {}

  /** Before another sheet is shown. */
  leave(sheet: string | undefined): void {
    const { map, layer } = this;
    this.isCellAwaited = false;
    if (!sheet) return;
    this.leftSheets.set(sheet, {
      corner: map.getBounds().getNorthWest(),
      sizeTwips: new Point(layer.docWidthTwips, layer.docHeightTwips),
      cell: layer.cells.cursor.cell,
      transport: app.socket?.transport,
    });
  }

  /**
   * The user has gone there. A sheet that one has not seen yet begins at its start. Following its cell cursor is not enough: a frozen cell
   * is in sight however far the rest was scrolled.
   */
  begin(part: number): void {
    const left = this.leftAt(part);
    this.goTo(left);
    // In that of a smaller sheet, the view would not stay there.
    if (left) this.layer.takeSize(left.sizeTwips);
    this.isCellAwaited = true;
  }

  /** The core has taken the user there, such as back to where a formula is written, or to the sheet that follows a deleted one. */
  arrive(part: number): void {
    this.goTo(this.leftAt(part));
  }

  /**
   * Call this with each cell cursor; it tells whether the view may follow that. On a sheet that one comes back to, the first one only says
   * where one was.
   */
  tryRestore(isSameCell: boolean, part: number): boolean {
    if (isSameCell) return false;
    const isAsLeft = this.isCellAwaited && this.isCellKnown(part);
    this.isCellAwaited = false;
    return !isAsLeft;
  }

  /**
   * After an outage, some cores begin in the first cell. One has to see that, since what one types comes there, and not to where the view
   * was.
   */
  private isCellKnown(part: number): boolean {
    const left = this.leftAt(part);
    if (!left) return false;
    return left.transport === app.socket?.transport || left.cell.equals(this.layer.cells.cursor.cell);
  }

  private leftAt(part: number): LeftSheet | undefined {
    return this.leftSheets.get(this.layer.sheetNames[part] ?? '');
  }

  private goTo(left: LeftSheet | undefined): void {
    const { map } = this;
    const center = map.project(left?.corner ?? { lat: 0, lng: 0 })._add(map.getSize()._divideBy(2));
    map.resetView(map.unproject(center), map.getZoom());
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
