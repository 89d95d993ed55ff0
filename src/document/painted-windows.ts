import type { DecodedImage } from '../channel/incoming-message';
import type { DocumentMap } from '../map/map';

interface WindowImage {
  hash: string;
  img: DecodedImage;
}

/**
 * Hands the windows that the core paints to the dialogs, and keeps their pictures: the core sends none that it thinks
 * we hold.
 */
export class PaintedWindows {
  /** The pictures of all windows on the page, the last used first. */
  static readonly images: WindowImage[] = [];
  /** Windows for which we have asked again and got nothing yet. */
  private readonly waiting = new Set<string>();

  constructor(private readonly map: DocumentMap) {}

  onDialogPaintMsg(message: string, image?: DecodedImage): void {
    const { id = '', width, height, rectangle = '', hash = '', nopng } = app.socket!.parseServerCmd(message);
    const img = nopng ? this.find(hash) : image;
    if (nopng && !img) this.askAgain(id, rectangle, hash);
    if (!img) return;
    if (!nopng && this.find(hash))
      report(`message included PNG for hash ${hash} even if it was already cached here in the client`);
    this.waiting.delete(id);
    this.keep(hash, img);
    this.map.fire('windowpaint', { id, img, width, height, rectangle, hash });
  }

  onDialogMsg(message: string): void {
    const event = JSON.parse(message.slice('window: '.length));
    this.map.fire('window', { ...event, winType: event.type });
  }

  private find(hash: string): DecodedImage | undefined {
    return PaintedWindows.images.find((image) => image.hash === hash)?.img;
  }

  private keep(hash: string, img: DecodedImage): void {
    const { images } = PaintedWindows;
    const capacity = app.socket!.paintedImageCacheSize;
    const old = images.findIndex((image) => image.hash === hash);
    if (old >= 0) images.splice(old, 1);
    if (hash && capacity > 0) images.unshift({ hash, img });
    images.length = Math.min(images.length, capacity);
  }

  /** Only once: a core that insists would keep us asking for ever. */
  private askAgain(id: string, rectangle: string, hash: string): void {
    report(`message assumed PNG for hash ${hash} is cached here in the client but not found`);
    if (this.waiting.has(id)) return;
    this.waiting.add(id);
    app.socket?.sendMessage(`paintwindow ${id} rectangle=${rectangle} dpiscale=${app.roundedDpiScale}`);
  }
}

function report(trouble: string): void {
  app.socket?.sendMessage(`ERROR windowpaint: ${trouble}`);
}
