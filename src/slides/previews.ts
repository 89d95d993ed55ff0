import type { DocumentMap } from '../map/map';
import { PreviewQueue } from './preview-queue';

interface Size {
  width: number;
  height: number;
}

/** The picture of a part, for a box of CSS pixels. */
export interface PartPreview {
  id: string;
  part: number;
  maxWidth: number;
  maxHeight: number;
  /** The part has changed. */
  invalid: boolean;
}

declare module '../map/map' {
  interface DocumentMap {
    /** Asks for the picture of a slide, to fit into a box of CSS pixels, and tells how large it will be. */
    getPreview(id: string, part: number, maxWidth: number, maxHeight: number): Size | undefined;
    /** Whether somebody sees the small picture of a slide. When its turn has come, near is enough. */
    isPreviewVisible?(part: number, isFetching: boolean): boolean;
  }
}

const queues = new WeakMap<DocumentMap, PreviewQueue>();

/** Put on the map by the start-up. The answers come as the map's `tilepreview`. */
export const previewFeatures = {
  getPreview(
    this: DocumentMap,
    id: string,
    part: number,
    maxWidth: number,
    maxHeight: number,
  ): Size | undefined {
    const preview: PartPreview = { id, part, maxWidth, maxHeight, invalid: false };
    this.previews[id] = preview;
    // A text has no parts that one could show.
    if (this.getDocType() === 'text') return undefined;
    queueOf(this).add(id);
    return fit(preview, slideSize(this));
  },
};

function queueOf(map: DocumentMap): PreviewQueue {
  let queue = queues.get(map);
  if (!queue) queues.set(map, (queue = new PreviewQueue(map, (preview) => writeRequest(map, preview))));
  return queue;
}

function writeRequest(map: DocumentMap, preview: PartPreview): string {
  const slide = slideSize(map);
  const { width, height } = fit(preview, slide);
  const { roundedDpiScale: scale } = app;
  return (
    `tile nviewid=0 part=${preview.part} width=${width * scale} height=${height * scale}` +
    ` tileposx=0 tileposy=0 tilewidth=${slide.width} tileheight=${slide.height}` +
    ` id=${preview.id} broadcast=no`
  );
}

function slideSize({ docLayer: layer }: DocumentMap): Size {
  // A sheet is as large as its document.
  const { docWidthTwips = 0, docHeightTwips = 0 } = layer ?? {};
  return {
    width: layer?.partWidthTwips || docWidthTwips,
    height: layer?.partHeightTwips || docHeightTwips,
  };
}

/** As large as the box allows, in the proportions of the slide. */
function fit({ maxWidth, maxHeight }: PartPreview, { width, height }: Size): Size {
  return maxWidth / maxHeight > width / height
    ? { width: Math.round((width * maxHeight) / height), height: maxHeight }
    : { width: maxWidth, height: Math.round((height * maxWidth) / width) };
}
