import { EventHub } from '../base/event-hub';
import type { Point } from '../base/geometry';
import type { ConnectionState } from '../channel/connection-state';
import type { Transport } from '../channel/transport';
import type { DocumentLayer } from '../document/document-layer';
import type { UIManager } from '../frame/ui-manager';
import type { TextInput } from '../overlay/text-input';
import type { MapEvents } from './events';
import type * as kitDialogs from '../kit/dialog';
import type { WOPI } from '../host/wopi';
import type { MapOptions } from './options';

/**
 * The one view controller and event hub: everything on the page talks through it. It stays thin; what it owns
 * does the work. Features further up add their operations to it (see `src/start/features.ts`).
 */
export class Map extends EventHub<MapEvents> {
  /** The one map of the page, from the start-up on. */
  static THIS: Map | undefined;

  declare readonly options: MapOptions;
  declare readonly connection: ConnectionState;
  /** Dialogs for those who may not import the kit. */
  declare readonly dialogs: Pick<typeof kitDialogs, 'openDialog' | 'closeAllDialogs' | 'isAnyDialogActive'>;
  /** What the embedding host said about this document. */
  declare readonly wopi: WOPI;
  /** The clipboard bridge; absent in the phone app. */
  declare _clip: { setKey(key: string): void; clearSelection(): void } | undefined;
  declare _docLayer: DocumentLayer | undefined;
  declare _textInput: TextInput;
  declare uiManager: UIManager | undefined;
  /** The windows that the core paints as pictures, once something manages them. */
  declare dialog: { _tabuloInputBar?: { id: number | string } } | undefined;
  /** The password that the user typed for this document. */
  declare _docPassword: string | undefined;
  declare _isFolibarLoadedOnCore: boolean;

  declare loadDocument: (transport?: Transport) => void;
  /** Puts a layer on the map; it sets itself up in its `onAdd`. */
  declare addLayer: (layer: DocumentLayer) => void;
  declare remove: () => this;
  declare _activate: () => boolean;
  declare showBusy: (label: string, hasBar: boolean) => void;
  declare hideBusy: () => void;
  declare _fireInitComplete: (condition: string) => void;
  declare sendInitVYNCommands: () => void;
  declare getCenter: () => Point;
  declare getZoom: () => number;
  declare updateModificationIndicator: (time: string) => void;
  declare getCurrentPartNumber: () => number;
}
