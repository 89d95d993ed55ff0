import type { Map as DocumentMap } from '../map/map';
import type { AreaPreview, DocumentPreview, PartPreview } from '../map/optional-features';
import { PreviewQueue } from './preview-queue';

interface Size {
  width: number;
  height: number;
}

declare module '../map/map' {
  interface Map {
    /** Asks for the picture of a slide, to fit into a box of CSS pixels, and tells how large it will be. */
    getPreview(
      id: string,
      part: number,
      maxWidth: number,
      maxHeight: number,
      options?: { autoUpdate: boolean },
    ): Size | undefined;
    /** The same for an area in twips, at a size in CSS pixels. */
    getCustomPreview(
      id: string,
      part: number,
      width: number,
      height: number,
      tilePosX: number,
      tilePosY: number,
      tileWidth: number,
      tileHeight: number,
      options?: { autoUpdate: boolean },
    ): void;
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
    { autoUpdate } = { autoUpdate: false },
  ): Size | undefined {
    const preview: PartPreview = { id, index: part, maxWidth, maxHeight, autoUpdate, invalid: false };
    register(this, preview);
    // A text has no parts that one could show.
    if (this.getDocType() === 'text') return undefined;
    queueOf(this).add(id);
    return fit(preview, slideSize(this));
  },

  getCustomPreview(
    this: DocumentMap,
    id: string,
    part: number,
    width: number,
    height: number,
    tilePosX: number,
    tilePosY: number,
    tileWidth: number,
    tileHeight: number,
    { autoUpdate } = { autoUpdate: false },
  ): void {
    const area = { tilePosX, tilePosY, tileWidth, tileHeight };
    register(this, { id, part, width, height, ...area, autoUpdate, invalid: false });
    queueOf(this).add(id);
  },
};

function register(map: DocumentMap, preview: DocumentPreview): void {
  map._docPreviews ??= {};
  map._docPreviews[preview.id] = preview;
}

function queueOf(map: DocumentMap): PreviewQueue {
  let queue = queues.get(map);
  if (!queue) queues.set(map, (queue = new PreviewQueue(map, (preview) => writeRequest(map, preview))));
  return queue;
}

function writeRequest(map: DocumentMap, preview: DocumentPreview): string {
  const { part, width, height, tilePosX, tilePosY, tileWidth, tileHeight } =
    'index' in preview ? areaOf(map, preview) : preview;
  const { roundedDpiScale: scale } = app;
  return (
    `tile nviewid=0 part=${part} width=${width * scale} height=${height * scale}` +
    ` tileposx=${tilePosX} tileposy=${tilePosY} tilewidth=${tileWidth} tileheight=${tileHeight}` +
    ` id=${preview.id} broadcast=no`
  );
}

/** All of the slide. */
function areaOf(map: DocumentMap, preview: PartPreview): Omit<AreaPreview, keyof DocumentPreview> {
  const { width: tileWidth, height: tileHeight } = slideSize(map);
  const size = fit(preview, { width: tileWidth, height: tileHeight });
  return { part: preview.index, ...size, tilePosX: 0, tilePosY: 0, tileWidth, tileHeight };
}

function slideSize({ _docLayer: layer }: DocumentMap): Size {
  // A sheet is as large as its document.
  const { _docWidthTwips = 0, _docHeightTwips = 0 } = layer ?? {};
  return {
    width: layer?._partWidthTwips || _docWidthTwips,
    height: layer?._partHeightTwips || _docHeightTwips,
  };
}

/** As large as the box allows, in the proportions of the slide. */
function fit({ maxWidth, maxHeight }: PartPreview, { width, height }: Size): Size {
  return maxWidth / maxHeight > width / height
    ? { width: Math.round((width * maxHeight) / height), height: maxHeight }
    : { width: maxWidth, height: Math.round((height * maxWidth) / width) };
}
