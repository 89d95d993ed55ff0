import { Point, type LatLng } from '../../base/geometry';
import type { DocumentLayer } from '../../document/document-layer';

/** A handle of the selected shape. */
export interface HandlePlace {
  /** The core's number of the handle. */
  id: number;
  position: LatLng;
  /** Of a point that moves only sideways or only up and down. */
  axis?: 'x' | 'y';
  /** The core's code for the pointer over a point. */
  pointer?: number;
}

/** Something that the end of a line can be tied to. */
export interface GluePlace {
  /** The core's number of the shape that it belongs to. */
  ordNum: number;
  position: LatLng;
}

/** Where the handles of a shape are. */
export interface HandlePlaces {
  /** All eight, clockwise from the lower left corner, so that opposite ones are four apart; or none. */
  around: HandlePlace[];
  /** Of lines and polygons. */
  points: HandlePlace[];
  custom: HandlePlace[];
  /** What the shape is tied to in the document. */
  anchor: HandlePlace | undefined;
}

interface TwipsPoint {
  x: number;
  y: number;
}

interface Entry {
  id: number;
  point: TwipsPoint;
  pointer?: number;
}

/** Each kind of handle has a number, written as text. */
type Group = '' | Record<string, Entry[]>;

/**
 * As the core sends them. Where a shape has no handles of a group, there is an empty text. Some cores write numbers as
 * texts, too.
 */
export interface HandleRecord {
  rectangle?: Group;
  poly?: Group;
  custom?: Group;
  anchor?: Group;
}

export interface GlueShape {
  ordnum: number;
  gridoffset?: TwipsPoint;
  gluepoints: { point: TwipsPoint }[];
}

const kindsAround = ['6', '4', '1', '2', '3', '5', '8', '7'];
const pointKind = '9';
const customKind = '22';
/** The second one is for text that runs from right to left. */
const anchorKinds = ['16', '21'];
const axes: Record<number, 'x' | 'y'> = { 8: 'y', 10: 'x' };

export function readHandles(record: HandleRecord, layer: DocumentLayer): HandlePlaces {
  const read = (group: Group | undefined, kind: string): HandlePlace[] =>
    ((group && group[kind]) || []).map(({ id, point, pointer }) => ({
      id: Number(id),
      position: locate(point, layer),
      axis: axes[pointer ?? 0],
      pointer,
    }));
  const around = kindsAround.flatMap((kind) => read(record.rectangle, kind).slice(0, 1));
  return {
    around: around.length === kindsAround.length ? around : [],
    points: read(record.poly, pointKind),
    custom: read(record.custom, customKind),
    anchor: anchorKinds.flatMap((kind) => read(record.anchor, kind))[0],
  };
}

export function readGluePoints(shapes: GlueShape[], layer: DocumentLayer): GluePlace[] {
  return shapes.flatMap(({ ordnum, gridoffset, gluepoints }) =>
    gluepoints.map(({ point }) => ({
      ordNum: Number(ordnum),
      position: locate(point, layer, gridoffset),
    })),
  );
}

function locate({ x, y }: TwipsPoint, layer: DocumentLayer, gridOffset?: TwipsPoint): LatLng {
  const offset = gridOffset ? new Point(gridOffset.x, gridOffset.y) : layer.graphicSelection.gridOffsetTwips;
  return layer.twipsToLatLng(layer.convertSheetTileTwips(new Point(x, y), offset));
}
