import type { DecodedImage } from '../channel/incoming-message';

/** The side of the small picture, in pixels: a sixteenth of the memory still looks like the page at a glance. */
const smallSide = 64;
const small = { resizeWidth: smallSide, resizeHeight: smallSide } as const;

/**
 * The picture of a tile. What is far from the view keeps only its compressed bytes and a small picture, which stands
 * in at once when the tile comes back, until the full one is decoded. The browser decodes on threads of its own.
 */
export class TilePicture {
  bitmap: ImageBitmap;
  private readonly png: Blob;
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
    this.png = image.png;
    this.fullWidth = image.width;
  }

  /** Pixels of the bitmap for one of the tile. */
  get scale(): number {
    return this.bitmap.width / this.fullWidth;
  }

  /** What it takes while it is small. */
  get smallestBytes(): number {
    return this.png.size + 4 * smallSide * smallSide;
  }

  setSharp(isSharp: boolean): void {
    this.shouldBeSharp = isSharp;
    if (!this.isChanging) void this.change();
  }

  close(): void {
    this.isClosed = true;
    this.bitmap.close();
  }

  private async change(): Promise<void> {
    this.isChanging = true;
    // The view may have moved on while we decoded.
    while (this.isSharp !== this.shouldBeSharp && !this.isClosed) {
      const isSharp = this.shouldBeSharp;
      try {
        this.show(await createImageBitmap(this.png, isSharp ? {} : small), isSharp);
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
    this.isSharp = isSharp;
    if (isSharp) this.onSharp();
  }
}
