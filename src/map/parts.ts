import type { CanvasSection } from '../canvas/canvas-section';
import type { CanvasTileLayer } from '../document/canvas-tile-layer';
import type { DocumentLayerClass, DocumentType } from '../document/document-layer';
import type { ProgressOverlay } from '../overlay/progress-overlay';
import type { TextInput } from '../typing/text-input';
import type { HandlerRow } from './handlers';
import type { DocumentMap } from './map';

/**
 * What a map is put together from besides its own folder. These live further down in the table of folders, so the
 * start-up hands them in.
 */
export interface MapParts {
  TextInput: new () => TextInput;
  ProgressOverlay: new (widthPixels: number, heightPixels: number) => ProgressOverlay;
  handlers: HandlerRow[];
  /** What shows a document of each kind. */
  layers: Record<DocumentType, DocumentLayerClass>;
  /** What is drawn on the canvas besides what the layer brings itself. */
  createSections(layer: CanvasTileLayer): readonly CanvasSection[];
}

/** Something that is shown on the map and can be taken off it again. */
export interface Layer {
  onAdd(map: DocumentMap): void;
  onRemove(map: DocumentMap): void;
}
