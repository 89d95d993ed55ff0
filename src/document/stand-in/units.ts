/*
 * Converts document positions in twips, whose y grows downwards, to map positions, whose latitude
 * grows upwards, and back; hence the minus sign in both directions.
 */
import { Point, type LatLng, type Rectangle, Simple } from '../../base/geometry';
import { LatLngBounds } from '../../base/lat-lng-bounds';

/** At 100 %, which is zoom level 10. */
const twipsPerPixel = 15;
const fullSizeZoom = 10;
/** Neither twips nor map positions depend on the zoom. */
const twipsPerDegree = twipsPerPixel * Simple.scale(fullSizeZoom);

export function toTwips({ lat, lng }: LatLng): Point {
  return new Point(lng * twipsPerDegree, -lat * twipsPerDegree);
}

export function toLatLng(x: number, y: number): LatLng {
  return { lat: -y / twipsPerDegree, lng: x / twipsPerDegree };
}

/**
 * The far corner is corner plus size: x 1500 with width 300 ends at 1800.
 */
export function toLatLngBounds([x, y, width, height]: Rectangle): LatLngBounds {
  return new LatLngBounds(toLatLng(x, y), toLatLng(x + width, y + height));
}

export function cssPixelsPerTwip(zoom: number): number {
  return Simple.scale(zoom - fullSizeZoom) / twipsPerPixel;
}
