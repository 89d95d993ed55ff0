import { whenIdle } from '../base/when-idle';
import type { Coverage } from '../channel/decode-png';
import type { DecodedImage } from '../channel/incoming-message';
import { pictureDecoder } from '../channel/picture-decoder';

/** The side of the small picture, in pixels: a sixteenth of the memory still looks like the page at a glance. */
const smallSide = 64;
const small = { resizeWidth: smallSide, resizeHeight: smallSide } as const;

/**
 * The picture of a tile. What is far from the view keeps only its compressed bytes and a small picture, which stands
 * in at once when the tile comes back, until the full one is decoded.
 */
export class TilePicture {
  bitmap: ImageBitmap;
  /** Pixels of the bitmap for one of the tile. Each drawing asks, and the bitmap itself answers slowly. */
  scale = 1;
  readonly coverage: Coverage;
  readonly png: Uint8Array<ArrayBuffer>;
  private readonly fullWidth: number;
  private isSharp = true;
  private shouldBeSharp = true;
  private isChanging = false;
  private isClosed = false;

  constructor(
    image: DecodedImage,
    private readonly onSharp: () => void,
  ) {
    this.bitmap = image;
    this.coverage = image.coverage;
    this.png = image.png;
    this.fullWidth = image.width;
  }

  /** What it takes while it is small. */
  get smallestBytes(): number {
    return this.png.byteLength + 4 * smallSide * smallSide;
  }

  setSharp(isSharp: boolean): void {
    this.shouldBeSharp = isSharp;
    if (!this.isChanging) void this.change();
  }

  close(): void {
    this.isClosed = true;
    closeLater(this.bitmap);
  }

  private async change(): Promise<void> {
    this.isChanging = true;
    // The view may have moved on while we decoded.
    while (this.isSharp !== this.shouldBeSharp && !this.isClosed) {
      const isSharp = this.shouldBeSharp;
      try {
        this.show(await pictureDecoder.decode({ png: this.png, options: isSharp ? {} : small }), isSharp);
      } catch (error) {
        app.console.error('A tile could not be decoded again: ', error);
        break;
      }
    }
    this.isChanging = false;
  }

  private show(bitmap: ImageBitmap, isSharp: boolean): void {
    if (this.isClosed) {
      bitmap.close();
      return;
    }
    this.bitmap.close();
    this.bitmap = bitmap;
    this.scale = bitmap.width / this.fullWidth;
    this.isSharp = isSharp;
    if (isSharp) this.onSharp();
  }
}

const longestUseMs = 100;
let unused: ImageBitmap[] = [];

/** A browser takes a moment to free the memory. What replaces the picture should be seen first. */
function closeLater(bitmap: ImageBitmap): void {
  if (unused.push(bitmap) > 1) return;
  whenIdle(() => {
    for (const old of unused) old.close();
    unused = [];
  }, longestUseMs);
}
