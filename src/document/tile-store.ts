import { TileCoordData } from '../base/tile-coords';
import type { DecodedImage } from '../channel/incoming-message';
import { Tile } from './tile';
import type { TileRange } from './tile-grid';
import { TileMemory } from './tile-memory';

/** All tiles that we have or wait for. */
export class TileStore {
  /** Those of the view, by the key of their coordinates. */
  readonly tiles = new Map<string, Tile>();
  /** Those of other zoom levels and parts. */
  readonly cache = new Map<string, Tile>();
  /** Exactly those that still wait for their first content. */
  waitingCount = 0;
  /** A small picture was shown, and now the full one is there. */
  onSharp: (tile: Tile) => void = () => {};

  private shownZoom: number | undefined;
  private shownPart: number | undefined;
  /** Everything once more, by zoom level and part, so that a change of the document need not look at all of it. */
  private readonly levels = new Map<string, Set<Tile>>();
  private readonly memory = new TileMemory(
    (tile) => this.onSharp(tile),
    (tile) => this.forget(tile),
  );

  constructor(private readonly tileSize = globalThis.tileSize ?? 256) {}

  has(coords: TileCoordData): boolean {
    return this.find(coords) !== undefined;
  }

  /** Makes the tile part of the view. Unless it has content already, it waits for that from now on. */
  want(coords: TileCoordData): Tile {
    const key = coords.key();
    const known = this.tiles.get(key);
    if (known) return known;
    const tile = this.cache.get(key) ?? new Tile(coords);
    this.cache.delete(key);
    this.tiles.set(key, tile);
    if (!tile.loaded) {
      this.waitingCount += 1;
      this.levelOf(coords).add(tile);
    }
    return tile;
  }

  /** A picture that could not be decoded leaves what was there, and the tile invalid. */
  fill(tile: Tile, image: DecodedImage | undefined): void {
    if (!tile.loaded) this.waitingCount -= 1;
    tile.loaded = true;
    if (tile.unansweredChanges > 0) tile.unansweredChanges -= 1;
    if (image) this.memory.keep(tile, image);
    else tile.unansweredChanges = Math.max(1, tile.unansweredChanges);
  }

  /** Keeps nothing of the tile. */
  forget(tile: Tile): void {
    this.takeOut(tile);
    this.memory.forget(tile);
  }

  private takeOut(tile: Tile): void {
    if (this.tiles.delete(tile.key) && !tile.loaded) this.waitingCount -= 1;
    this.cache.delete(tile.key);
    this.levelOf(tile.coords).delete(tile);
  }

  /** For a display with another pixel ratio, where no tile fits any more. */
  clear(): void {
    for (const tile of this.all()) this.forget(tile);
  }

  all(): Tile[] {
    return [...this.tiles.values(), ...this.cache.values()];
  }

  /**
   * Makes all that we have of a zoom level part of the view, since whoever scrolls wants to see it at once, and
   * nothing else. Without a part, all parts are in the view.
   */
  showLevel(zoom: number, part?: number): void {
    if (zoom === this.shownZoom && part === this.shownPart) return;
    this.shownZoom = zoom;
    this.shownPart = part;
    const isShown = ({ coords }: Tile): boolean =>
      coords.z === zoom && (part === undefined || coords.part === part);
    for (const tile of this.tiles.values()) if (!isShown(tile)) this.putAway(tile);
    for (const tile of this.cache.values()) if (isShown(tile)) this.want(tile.coords);
  }

  private putAway(tile: Tile): void {
    if (!tile.isValid) {
      this.forget(tile);
      return;
    }
    this.tiles.delete(tile.key);
    this.cache.set(tile.key, tile);
  }

  /**
   * Parts have other numbers now, or none where they are gone. Pictures go along with them, and serve until the core sends
   * them anew: what it said of a number meanwhile may have been about either part.
   */
  renumberParts(partNow: (part: number) => number | undefined): void {
    const moved: [Tile, home: Map<string, Tile>][] = [];
    for (const tile of this.all()) {
      const part = partNow(tile.coords.part);
      if (part === tile.coords.part) continue;
      if (part === undefined || !tile.loaded) {
        this.forget(tile);
        continue;
      }
      moved.push([tile, this.tiles.has(tile.key) ? this.tiles : this.cache]);
      this.takeOut(tile);
      tile.moveTo(part);
      tile.unansweredChanges = Math.max(1, tile.unansweredChanges);
    }
    for (const [tile, home] of moved) {
      home.set(tile.key, tile);
      this.levelOf(tile.coords).add(tile);
    }
  }

  /** The tiles in sight and those that may soon be, by their keys: they stay sharp, and the first become so first. */
  setNear(keys: ReadonlySet<string>): void {
    const tiles = [...keys].map((key) => this.tiles.get(key)).filter((tile) => tile !== undefined);
    this.memory.setNear(keys, tiles);
  }

  /** The tiles of a part, cached ones included, within the range that `rangeAt` gives for each zoom level. */
  within(part: number, rangeAt: (zoom: number) => TileRange): Tile[] {
    const found: Tile[] = [];
    for (const tiles of this.levels.values()) {
      const [first] = tiles;
      if (first?.coords.part !== part) continue;
      const { z } = first.coords;
      const range = rangeAt(z);
      const { x: columns, y: rows } = range.getSize().add([1, 1]);
      if (columns * rows > tiles.size) {
        for (const tile of tiles) if (this.isWithin(tile, range)) found.push(tile);
        continue;
      }
      for (let row = range.min.y; row <= range.max.y; row += 1)
        for (let column = range.min.x; column <= range.max.x; column += 1) {
          const tile = this.find(this.coordsOf(column, row, z, part));
          if (tile) found.push(tile);
        }
    }
    return found;
  }

  private coordsOf(column: number, row: number, zoom: number, part: number): TileCoordData {
    return new TileCoordData(column * this.tileSize, row * this.tileSize, zoom, part);
  }

  private find(coords: TileCoordData): Tile | undefined {
    const key = coords.key();
    return this.tiles.get(key) ?? this.cache.get(key);
  }

  private isWithin({ coords }: Tile, range: TileRange): boolean {
    return range.contains(coords.getPos()._divideBy(this.tileSize));
  }

  private levelOf({ z, part }: TileCoordData): Set<Tile> {
    const key = `${z}:${part}`;
    let tiles = this.levels.get(key);
    if (!tiles) this.levels.set(key, (tiles = new Set()));
    return tiles;
  }
}
