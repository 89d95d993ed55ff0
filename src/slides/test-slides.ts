/*
 * Builds a presentation on top of the test document: its text layer gives way to a slide layer,
 * and the map takes on the features for parts, selection and previews. The status text then goes
 * straight into the layer. Callers get the map, layer and socket, and a list that grows with each
 * `updateparts` event.
 */
import { openTestDocument } from '../document/test-document';
import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';
import type { TestSocket } from '../map/test-map';
import { navigationFeatures } from '../pages/navigation';
import { partFeatures } from '../pages/operations';
import { partSelectionFeatures } from '../slides/selected-slides';
import { previewFeatures } from './previews';
import { SlideLayer } from './slide-layer';

export interface TestSlides {
  map: DocumentMap;
  layer: SlideLayer;
  socket: TestSocket;
  /** What the map told of the slides. */
  told: MapEvents['updateparts'][];
}

/** A status that names the slides by letters, in a presentation of 1000 by 600 CSS pixels. */
export function statusOf(current: number, names = 'abc', fields = ''): string {
  // Twips go 15 to a CSS pixel, so 15000 by 9000 is 1000 by 600. `fields` is appended as it is and
  // must bring its own leading space.
  const first = `parts=${names.length} current=${current} width=15000 height=9000 viewid=0${fields}`;
  return ['status: type=presentation ' + first, ...names].join('\n');
}

/** Shows the second slide of the presentation. */
export function openTestSlides(readOnly = false, status = statusOf(1)): TestSlides {
  const { map, socket, layer: text } = openTestDocument();
  map.removeLayer(text);
  document.getElementById('presentation-controls-wrapper')!.innerHTML = '<div id="slide-sorter"></div>';
  Object.assign(map, navigationFeatures, partFeatures, partSelectionFeatures, previewFeatures);
  socket.take();
  app.file.readOnly = readOnly;
  const layer = new SlideLayer({
    permission: 'edit',
    tileWidthTwips: 3840,
    tileHeightTwips: 3840,
    docType: 'presentation',
  });
  map.docLayer = layer;
  map.addLayer(layer);
  const told: MapEvents['updateparts'][] = [];
  // Listens before the first status goes in, so that `told` also holds what that one sets off.
  map.on('updateparts', (record) => told.push(record));
  layer.onMessage(status);
  return { map, layer, socket, told };
}
