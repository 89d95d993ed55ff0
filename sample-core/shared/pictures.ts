import { createHash } from 'node:crypto';
import { createCanvas, type Canvas, Image, type SKRSContext2D } from '@napi-rs/canvas';
import { type Rectangle, type Size, twipsPerPixel } from './rectangle';

/** Its size is that of the file, in pixels. */
interface Picture extends Size {
  /** The file as it was chosen, as a "data:" address. */
  address: string;
  /** What is painted: photos have far more pixels than anybody sees. */
  painted: Image | Canvas;
}

/** By names that follow from the content, so that documents can hold the same picture and copy it from each other. */
const pictures = new Map<string, Picture>();
const namePattern = /"picture-[\da-f]{16}"/g;
const mostPixels = 2400;

const types: [beginning: RegExp, type: string][] = [
  [/^\x89PNG/, 'image/png'],
  [/^\xff\xd8\xff/, 'image/jpeg'],
  [/^GIF8/, 'image/gif'],
  [/^RIFF....WEBP/s, 'image/webp'],
  [/^BM/, 'image/bmp'],
  [/^....ftypavif/s, 'image/avif'],
  [/^(?:\xef\xbb\xbf)?\s*<(?:\?xml|!--|!DOCTYPE svg|svg)/i, 'image/svg+xml'],
];

/** Takes in a file and gives the name that documents hold; undefined for what we can't show. */
export function keepPicture(file: Buffer): string | undefined {
  const beginning = file.toString('latin1', 0, 100);
  const type = types.find(([pattern]) => pattern.test(beginning))?.[1];
  return type && keep(`data:${type};base64,${file.toString('base64')}`);
}

/** The same for a picture that a page brings along. */
export function keepPictureAt(address: string): string | undefined {
  const [, data] = /^data:image\/[\w.+-]+;base64,(.+)$/s.exec(address) ?? [];
  return data && keepPicture(Buffer.from(data, 'base64'));
}

/** Addresses go into files and pages as they are. */
const addressPattern = /^data:image\/[\w.+-]+;base64,[A-Za-z\d+/]+=*$/;

function keep(address: string): string | undefined {
  const name = nameFor(address);
  if (pictures.has(name)) return name;
  const image = new Image();
  image.src = Buffer.from(address.slice(address.indexOf(',') + 1), 'base64');
  const { width, height } = image;
  if (!width || !height) return undefined;
  const reduction = Math.min(1, mostPixels / Math.max(width, height));
  const painted = reduction < 1 ? reduce(image, reduction) : image;
  pictures.set(name, { address, width, height, painted });
  return name;
}

function nameFor(address: string): string {
  return `picture-${createHash('sha256').update(address).digest('hex').slice(0, 16)}`;
}

function reduce(image: Image | Canvas, by: number): Canvas {
  const canvas = createCanvas(
    Math.max(1, Math.round(image.width * by)),
    Math.max(1, Math.round(image.height * by)),
  );
  const context = canvas.getContext('2d');
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, 0, 0, canvas.width, canvas.height);
  return canvas;
}

export function drawPicture(context: SKRSContext2D, name: string, place: Rectangle): void {
  const { x, y, width, height } = place;
  const picture = pictures.get(name);
  if (!picture) return;
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture.painted, x, y, width, height);
}

/** Fills a place without distorting the picture, of which two sides may be cut off. */
export function coverWithPicture(context: SKRSContext2D, name: string, place: Rectangle): void {
  const { width, height } = pictures.get(name) ?? place;
  const scale = Math.max(place.width / width, place.height / height);
  drawPicture(context, name, {
    x: place.x + (place.width - width * scale) / 2,
    y: place.y + (place.height - height * scale) / 2,
    width: width * scale,
    height: height * scale,
  });
}

/** In twips: as large as browsers show it, or smaller where there is less room. */
export function sizeOfPicture(name: string, room: Size): Size {
  const { width = 1, height = 1 } = pictures.get(name) ?? {};
  return fitInto({ width: width * twipsPerPixel, height: height * twipsPerPixel }, room);
}

export function fitInto({ width, height }: Size, room: Size): Size {
  const scale = Math.min(1, room.width / width, room.height / height);
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) };
}

export function addressOfPicture(name: string): string {
  return pictures.get(name)?.address ?? '';
}

export function fileOfPicture(name: string): Buffer {
  const address = addressOfPicture(name);
  return Buffer.from(address.slice(address.indexOf(',') + 1), 'base64');
}

/** For what follows the pointer, a small one will do. */
export function previewOfPicture(name: string): string {
  const picture = pictures.get(name);
  if (!picture) return '';
  const { painted } = picture;
  const reduction = Math.min(1, 400 / Math.max(painted.width, painted.height));
  return reduce(painted, reduction).toDataURL('image/png');
}

// ---- In the files of documents --------------------------------------------------------------------------------

/** Takes in the pictures that a file brings. Fails for one that is not what its name says. */
export function readPictures({ pictures: stored = {} }: { pictures?: object }): void {
  for (const [name, address] of Object.entries(stored))
    if (!pictures.has(name) && !(addressPattern.test(String(address)) && keep(String(address)) === name))
      throw new Error(`The picture "${name}" is damaged.`);
}

/** Puts the pictures that a JSON file names at its end, where they leave it readable. */
export function withPictures(json: string): string {
  const names = new Set(pictures.size > 0 ? json.match(namePattern) : []);
  const lines = [...names].flatMap((quoted) => {
    const address = addressOfPicture(quoted.slice(1, -1));
    return address ? [`    ${quoted}: "${address}"`] : [];
  });
  if (lines.length === 0) return json;
  const rest = json.slice(0, json.lastIndexOf('}')).trimEnd();
  return `${rest},\n  "pictures": {\n${lines.join(',\n')}\n  }\n}\n`;
}
