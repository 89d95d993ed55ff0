import type { LatLng } from './geometry';

/** A rectangle of map positions. Latitudes grow upwards, so that its top is the north. */
export class LatLngBounds {
  readonly south: number;
  readonly west: number;
  readonly north: number;
  readonly east: number;

  /** Any two corners that lie across from each other. */
  constructor(corner: LatLng, other: LatLng) {
    this.south = Math.min(corner.lat, other.lat);
    this.north = Math.max(corner.lat, other.lat);
    this.west = Math.min(corner.lng, other.lng);
    this.east = Math.max(corner.lng, other.lng);
  }

  getNorthWest(): LatLng {
    return { lat: this.north, lng: this.west };
  }

  getNorthEast(): LatLng {
    return { lat: this.north, lng: this.east };
  }

  getSouthWest(): LatLng {
    return { lat: this.south, lng: this.west };
  }

  getSouthEast(): LatLng {
    return { lat: this.south, lng: this.east };
  }

  getCenter(): LatLng {
    return { lat: (this.south + this.north) / 2, lng: (this.west + this.east) / 2 };
  }

  /** What lies on the edge counts as inside. */
  contains(other: LatLng | LatLngBounds): boolean {
    const { south, west, north, east } =
      other instanceof LatLngBounds ? other : new LatLngBounds(other, other);
    return south >= this.south && north <= this.north && west >= this.west && east <= this.east;
  }

  /** Whether they have something in common. */
  intersects(other: LatLngBounds): boolean {
    const isBeside = other.east < this.west || other.west > this.east;
    return !isBeside && other.north >= this.south && other.south <= this.north;
  }
}
