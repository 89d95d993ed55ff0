/*
 * Turns the drags of a selected shape's marker into commands for the core, with places in twips.
 * listenTo() hears the start and the end of each gesture; the end sends the command, then tells
 * the selection whether anything has changed. Free moves, and scaling at an angle of 0, also write
 * the new bounds into the shared selection at once, without waiting for the core. On a mirrored
 * sheet, x counts from the right side and is turned round on the way.
 */
import { Bounds, Point, type LatLng } from '../base/geometry';
import type { CommandArguments } from '../map/command-sender';
import type { DocumentMap } from '../map/map';
import { isPieSlide, type PieSlide } from '../overlay/selected-shape/drag-constraint';
import type { SelectedShape, SelectedShapeEvents } from '../overlay/selected-shape/selected-shape';
import type { CanvasTileLayer } from './canvas-tile-layer';
import type { GraphicSelection } from './graphic-selection';

// The blank at its end belongs to the command.
const transformCommand = '.vyn:TransformDialog ';

/** Tells the core where the user has dragged the selected shape or one of its handles. */
export class ShapeTransforms {
  /** Where the pointer took the shape. */
  private startTwips: Point | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
    private readonly selection: GraphicSelection,
  ) {}

  /**
   * Listens until the signal aborts. A start left over from an earlier marker is dropped, so it
   * cannot pair with this one's end.
   */
  listenTo(marker: SelectedShape, signal: AbortSignal): void {
    this.startTwips = undefined;
    const begin = (): void => void (marker.isDragged = true);
    const end = (isChange: boolean): void => {
      marker.isDragged = false;
      this.selection.onDragEnd(isChange);
    };
    marker.on(
      'graphicmovestart',
      ({ pos }) => {
        begin();
        this.startTwips = this.layer.latLngToTwips(pos);
      },
      signal,
    );
    marker.on(
      'graphicmoveend',
      ({ pos }) => {
        // Without a start there is no way to measure. The start is used up below, so a second end
        // does nothing either.
        if (!this.startTwips) return;
        const way = this.layer.latLngToTwips(pos)._subtract(this.startTwips);
        this.startTwips = undefined;
        const hasMoved = Boolean(way.x || way.y);
        // A click without a way sends no command, since move() is not even called.
        const isChange = hasMoved && this.move(way);
        end(isChange);
        if (hasMoved && !isChange) this.selection.showAgain();
      },
      signal,
    );
    let from: LatLng | undefined;
    marker.on(
      'scalestart',
      ({ handleId, pos }) => {
        from = pos;
        if (handleId) begin();
      },
      signal,
    );
    marker.on(
      'scaleend',
      (event) => {
        if (!event.handleId) return;
        this.moveHandle(event);
        // The next drag may begin before the core tells where the shape is now.
        if (this.selection.angle === 0) this.selection.boundsTwips = this.shownBoundsOf(marker);
        // Compares the objects, not their coordinates: only the very position that scalestart
        // brought counts as no change.
        end(event.pos !== from);
      },
      signal,
    );
    marker.on('rotatestart', begin, signal);
    marker.on(
      'rotateend',
      ({ rotation }) => {
        this.rotate(rotation);
        end(rotation !== 0);
      },
      signal,
    );
  }

  /** False when nothing comes of it, since the shape would leave the document. */
  private move(way: Point): boolean {
    const constraint = this.selection.bounds.extraInfo?.dragInfo;
    // Kept for the comparison below. It still holds the old place then, because moveFreely() puts
    // new bounds in the selection and leaves these as they are.
    const before = this.selection.boundsTwips;
    if (isPieSlide(constraint)) this.slide(constraint, way);
    else if (constraint) this.map.sendVynCommand(transformCommand);
    else this.moveFreely(way);
    return Boolean(constraint) || !before.min.equals(this.selection.boundsTwips.min);
  }

  /**
   * Projects the way onto the drag direction, whose squared length is range2, and adds that share
   * to the offset. With a direction of (30, 40), range2 is 2500; a way of (15, 20) gives 1250 /
   * 2500 = 0.5, and from 0.2 the offset becomes 0.7, sent as 70. A way square to the direction
   * changes nothing.
   */
  private slide({ initialOffset, dragDirection, range2 }: PieSlide, wayTwips: Point): void {
    const way = this.layer.twipsToCssPixels(wayTwips);
    // A way without a length leads nowhere.
    const slid = (way.x * dragDirection.x + way.y * dragDirection.y) / range2 || 0;
    const offset = Math.max(0, Math.min(1, initialOffset + slid));
    this.map.sendVynCommand(transformCommand, {
      Action: { type: 'string', value: 'PieSegmentDragging' },
      Offset: { type: 'long', value: Math.round(offset * 100) },
    });
  }

  /** The shape stays in the document, or sticks out no further than before. */
  private moveFreely(way: Point): void {
    const { layer } = this;
    const { boundsTwips } = this.selection;
    const size = boundsTwips.getSize();
    const { min: from, max: end } = boundsTwips;
    const isMirrored = layer.isSheetRTL();
    // From where the sheet begins, which may be its right side.
    const corner = new Point(
      keepInside(isMirrored ? -end.x : from.x, isMirrored ? -way.x : way.x, layer.docWidthTwips - size.x),
      keepInside(from.y, way.y, layer.docHeightTwips - size.y),
    );
    // Back from the distance to the right side. A mirrored shape from -3000 to -1000 that is
    // dragged 1500 to the right stops at corner 0, so its left is -2000 and its right side 0.
    const left = isMirrored ? -corner.x - size.x : corner.x;
    this.selection.boundsTwips = new Bounds([left, corner.y], [left + size.x, corner.y + size.y]);
    const { x, y } = this.toPrintTwips(corner);
    this.map.sendVynCommand(transformCommand, {
      // The core wants the left side all the same.
      TransformPosX: long(isMirrored ? -x - size.x : x),
      TransformPosY: long(y),
    });
  }

  private moveHandle({ pos, handleId, ordNum }: SelectedShapeEvents['scaleend']): void {
    const { x, y } = this.layer.latLngToTwips(pos);
    const place: CommandArguments = {
      HandleNum: long(handleId),
      NewPosX: long(this.layer.isSheetRTL() ? -x : x),
      NewPosY: long(y),
    };
    if (ordNum) place.OrdNum = long(ordNum);
    this.map.sendVynCommand('.vyn:MoveShapeHandle', place);
  }

  /**
   * Turns the shape about the centre of its bounds. The rotation comes in radians: a quarter turn,
   * π / 2, is sent as 9000.
   */
  private rotate(rotation: number): void {
    const { x, y } = this.toPrintTwips(this.selection.boundsTwips.getCenter());
    this.map.sendVynCommand(transformCommand, {
      // In hundredths of a degree.
      TransformRotationDeltaAngle: long((rotation * 18000) / Math.PI),
      TransformRotationX: long(x),
      TransformRotationY: long(y),
    });
  }

  private shownBoundsOf(marker: SelectedShape): Bounds {
    const bounds = marker.getBounds();
    return new Bounds(
      this.layer.latLngToTwips(bounds.getNorthWest()),
      this.layer.latLngToTwips(bounds.getSouthEast()),
    );
  }

  /**
   * Leaves the point as it is when the option is off, or when no sheet geometry gives a print
   * place for it.
   */
  private toPrintTwips(point: Point): Point {
    const { options, sheetGeometry } = this.layer;
    return (options.printTwipsMsgsEnabled && sheetGeometry?.getPrintTwipsPointFromTile(point)) || point;
  }
}

/**
 * The limits always include the old place, so a shape that already sticks out can stay or come
 * back. With room for 1500, 500 + 2000 stops at 1500; from -200, a way of -300 stays at -200; from
 * 1800, a way of 100 stays at 1800. A shape larger than the document has negative room, which
 * counts as 0.
 */
function keepInside(from: number, way: number, room: number): number {
  return Math.max(Math.min(0, from), Math.min(from + way, Math.max(0, room, from)));
}

function long(value: number): { type: string; value: number } {
  return { type: 'long', value };
}
