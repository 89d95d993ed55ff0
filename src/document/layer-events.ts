import { throttle } from '../base/throttle';
import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';

const updateIntervalMs = 200;
const settledMs = 200;

/** Everything that the layer does because of the map, in the order in which it happens. */
export function followMap(layer: CanvasTileLayer, map: DocumentMap): void {
  fetchTiles(layer, map);
  paint(layer, map);
  keepPlaces(layer, map);
  followUser(layer, map);
}

function fetchTiles(layer: CanvasTileLayer, map: DocumentMap): void {
  const { signal } = layer.ended;
  const onMove = (): void => layer.onMove();
  // This comes first: a document that has yet to find its zoom level needs no tiles of another one.
  map.on(
    'resize',
    ({ oldSize, newSize }) => void (oldSize.x !== newSize.x && layer.fitZoom(oldSize.x)),
    signal,
  );
  map.on('viewreset', ({ hard }) => layer.onViewReset(hard), signal);
  map.on('movestart', () => layer.tilePrefetch.restart(), signal);
  map.on('moveend', onMove, signal);
  map.on('move', throttle(onMove, updateIntervalMs, signal), signal);
  map.on('splitposchanged', onMove, signal);
  map.on(
    'docloaded',
    ({ status }) => {
      // The core has not heard of what was zoomed or scrolled during an outage, and may not know this view any more.
      if (status && layer.lastStatusMessage) layer.tileRequests.update();
    },
    signal,
  );
}

function paint(layer: CanvasTileLayer, map: DocumentMap): void {
  const { painter, paneGeometry } = layer;
  const { signal } = layer.ended;
  const redraw = (): void => painter.update();
  map.on('move', () => paneGeometry.syncPosition(), signal);
  if (mode.isDesktop()) {
    map.on('movestart', () => void painter.startUpdates(), signal);
    map.on('move', () => painter.onMove(), signal);
    map.on('moveend', () => void painter.stopUpdates(), signal);
  } else {
    // Fingers move the map once for each display frame, and the caret and handles with it.
    map.on('move', () => painter.sections.requestReDraw(), signal);
    let timer: ReturnType<typeof setTimeout> | undefined;
    map.on(
      'moveend',
      () => {
        clearTimeout(timer);
        timer = setTimeout(redraw, settledMs);
      },
      signal,
    );
    signal.addEventListener('abort', () => clearTimeout(timer));
  }
  map.on('resize', () => paneGeometry.syncSize(), signal);
  const changes = ['zoomend', 'splitposchanged', 'sheetgeometrychanged', 'viewrowcolumnheaders'] as const;
  for (const type of changes) map.on(type, redraw, signal);
}

/** Carets, handles and the like have other places at another zoom level. */
function keepPlaces(layer: CanvasTileLayer, map: DocumentMap): void {
  const { signal } = layer.ended;
  const offsetChanges: (keyof MapEvents)[] = ['drag', 'resize', 'zoomend'];
  for (const type of offsetChanges) map.on(type, layer.updateScrollOffset, signal);
  map.on('zoomstart', () => layer.onZoomStart(), signal);
  map.on('zoomend', () => layer.onZoomEnd(), signal);
}

function followUser(layer: CanvasTileLayer, map: DocumentMap): void {
  const { dragAndDrop, ended } = layer;
  const { signal } = ended;
  map.on('dragover', dragAndDrop.onDragOver, signal);
  map.on('drop', dragAndDrop.onDrop, signal);
  map.on('dragstart', dragAndDrop.onDragStart, signal);
  map.on('requestqoksession', () => app.socket?.sendMessage('requestqoksession'), signal);
  map.on(
    'error',
    ({ msg, kind, cmd }) => {
      // What is wrong may be the document itself, so nobody should go on writing. What is typed while only the
      // connection is away is kept, and a file that can't be inserted does no harm.
      const isHarmless = kind === 'closed' || cmd === 'insertfile';
      if (msg && !isHarmless && map.isPermissionEdit()) map.setPermission('view');
    },
    signal,
  );
  map.on(
    'updatepermission',
    ({ perm }) => {
      const { textSelections, graphicSelection } = layer;
      if (perm === 'edit') {
        graphicSelection.showFrame();
        return;
      }
      layer.sheets?.finishWriting();
      const isAnythingSelected =
        !textSelections.text.empty() || !textSelections.cells.empty() || graphicSelection.isWhole;
      textSelections.clear();
      // Otherwise, the next key would replace or delete something that nobody sees selected.
      if (isAnythingSelected) app.socket?.sendMessage('resetselection');
    },
    signal,
  );
}
