import { randomBytes } from 'node:crypto';
import { writeHtml } from '../protocol/html';
import type { Incoming } from './answers';
import type { DocumentSession } from './document-session';
import { addressOfPicture, fileOfPicture, keepPicture } from './pictures';
import { readAll } from './read-all';
import { type Size, twipsPerPixel } from './rectangle';
import type { View } from './view';

/** What a page has uploaded and not yet put into its document. */
export class Uploads {
  private readonly ids = new Set<string>();
  /** The names of pictures, by what the page calls them. */
  private readonly pictures = new Map<string, string>();

  /** Good for one upload, and only as long as the connection lasts. */
  createId(): string {
    const id = randomBytes(8).toString('hex');
    this.ids.add(id);
    return id;
  }

  forgetIds(): void {
    this.ids.clear();
  }

  /** Whether the id was good. */
  takeId(id: string): boolean {
    return this.ids.delete(id);
  }

  add(name: string, picture: string): void {
    this.pictures.set(name, picture);
  }

  take(name: string): string | undefined {
    const picture = this.pictures.get(name);
    this.pictures.delete(name);
    return picture;
  }
}

export function giveUploadId({ view }: Incoming): void {
  if (view.permission === 'edit') view.send(`getchildid: id=${view.uploads.createId()}`);
}

/** Puts what was uploaded, or what lies at an address, into the document or behind it. */
export function insertFile({ request, session, view }: Incoming): void {
  if (view.permission !== 'edit') return;
  const type = request.textOf('type');
  const name = request.decodedTextOf('name');
  if (type !== 'graphicurl') {
    insertPicture(session, view, view.uploads.take(name), type === 'selectbackground');
    return;
  }
  // The user works on while it comes.
  void fetchPicture(name).then((picture) => {
    if (picture) insertPicture(session, view, picture);
    else view.send('error: cmd=insertfile kind=notfound');
  });
}

/** From the clipboard, or dropped. */
export function pastePicture(session: DocumentSession, view: View, file: Buffer): void {
  if (file.length > largestPicture) view.send('error: cmd=insertfile kind=toolarge');
  else insertPicture(session, view, keepPicture(file));
}

/** Puts a picture on the clipboard, for other documents and other programs. */
export function copyPicture(view: View, picture: string, { width, height }: Size): void {
  const [x, y] = [width, height].map((length) => Math.round(length / twipsPerPixel));
  const image = `<img src="${addressOfPicture(picture)}" width="${x}" height="${y}"/>`;
  view.clipboard = new Map([
    ['text/html', Buffer.from(writeHtml(image, view.clipboardAddress))],
    ['image/*', fileOfPicture(picture)],
  ]);
}

/** False when something else was copied. */
export function pasteCopiedPicture(session: DocumentSession, view: View): boolean {
  const file = view.clipboard.get('image/*');
  const picture = file && keepPicture(file);
  if (!picture || view.permission !== 'edit') return false;
  const html = view.clipboard.get('text/html')?.toString() ?? '';
  const [, width, height] = /" width="(\d+)" height="(\d+)"/.exec(html) ?? [];
  const size = { width: Number(width) * twipsPerPixel, height: Number(height) * twipsPerPixel };
  return session.insertPicture(view, picture, size.width && size.height ? size : undefined);
}

function insertPicture(
  session: DocumentSession,
  view: View,
  picture: string | undefined,
  isBackground = false,
): void {
  if (view.permission !== 'edit') return;
  const isTaken =
    picture !== undefined &&
    (isBackground ? session.setBackground(view, picture) : session.insertPicture(view, picture));
  // Whoever chose it is told, or would wait for it.
  if (!isTaken) view.send('error: cmd=insertfile kind=format');
}

const longestWaitMs = 20_000;
export const largestPicture = 30 * 1024 * 1024;

/** Hosts give addresses on the web, and pages that bring pictures along "data:" ones. */
export async function fetchPicture(address: string): Promise<string | undefined> {
  if (!/^(https?:|data:image\/)/i.test(address)) return undefined;
  try {
    const response = await fetch(address, { signal: AbortSignal.timeout(longestWaitMs) });
    if (!response.ok || !response.body) throw new Error(`the answer was ${response.status}`);
    return keepPicture(await readAll(response.body, largestPicture));
  } catch (error) {
    // Hosts put tokens behind the question mark.
    const place = address.slice(0, 200).split('?', 1)[0];
    console.error(`The picture at "${place}" could not be fetched: ${String(error)}`);
    return undefined;
  }
}
