/** How much of a picture hides what lies below it: `all` when each pixel is opaque, `none` when each is transparent. */
export type Coverage = 'all' | 'part' | 'none';

export interface DecodedBitmap extends ImageBitmap {
  readonly coverage: Coverage;
}

export interface DecodingRequest {
  png: Uint8Array<ArrayBuffer>;
  options?: ImageBitmapOptions;
  /** Somebody waits for the picture, so that nobody looks what it covers. */
  isUrgent?: boolean | undefined;
}

/**
 * Decodes on the thread that calls it: `pictureDecoder` is what the page wants. The buffers in `transfer` are freed at
 * once, for callers who need them no more.
 */
export async function decodePng(
  { png, options = {}, isUrgent }: DecodingRequest,
  transfer: ArrayBuffer[] = [],
): Promise<DecodedBitmap> {
  const type = 'image/png';
  if (!globalThis.ImageDecoder)
    return withCoverage(await createImageBitmap(new Blob([png], { type }), options), 'part');
  // Takes half the time, since it doesn't tell the browser's other processes of each picture.
  const decoder = new ImageDecoder({ data: png, type, transfer });
  try {
    const { image } = await decoder.decode();
    const [bitmap, coverage] = await Promise.all([
      createImageBitmap(image, options),
      isUrgent ? ('part' as const) : findCoverage(image),
    ]);
    image.close();
    return withCoverage(bitmap, coverage);
  } finally {
    decoder.close();
  }
}

export function withCoverage(bitmap: ImageBitmap, coverage: Coverage): DecodedBitmap {
  return Object.assign(bitmap, { coverage });
}

/** Room for the pixels of a tile. To make it anew for each one would take a browser as long as all the decoding. */
let spare: Uint32Array<ArrayBuffer> | undefined;

async function findCoverage(image: VideoFrame): Promise<Coverage> {
  const { format } = image;
  if (format === 'RGBX' || format === 'BGRX') return 'all';
  if (format !== 'RGBA' && format !== 'BGRA') return 'part';
  const length = image.allocationSize() / 4;
  const pixels = spare?.length === length ? spare : new Uint32Array(length);
  spare = undefined;
  await image.copyTo(pixels);
  const coverage = coverageOf(pixels);
  spare = pixels;
  return coverage;
}

function coverageOf(pixels: Uint32Array): Coverage {
  // The highest byte is the opacity. Each tile has many pixels, and `every` would take as long as all the decoding.
  const opacity = pixels[0]! >>> 24;
  for (let i = 1; i < pixels.length; i += 1) if (pixels[i]! >>> 24 !== opacity) return 'part';
  if (opacity === 255) return 'all';
  return opacity === 0 ? 'none' : 'part';
}
