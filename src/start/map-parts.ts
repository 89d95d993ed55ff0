import { WOPI } from '../host/wopi';
import { Drag } from '../map/drag';
import { Mouse } from '../map/mouse-handler';
import type { MapParts } from '../map/parts';
import { ProgressOverlay } from '../overlay/progress-overlay';
import { TextInput } from '../overlay/text-input';

/** What the map is put together from, and the one list of its handlers, in the order of their creation. */
export const mapParts: MapParts = {
  TextInput,
  ProgressOverlay,
  handlers: [
    { name: 'wopi', handler: WOPI },
    { name: 'dragging', handler: Drag },
    // The form factor decides, since many desktops have a touch screen, too.
    { name: 'mouse', handler: mode.isDesktop() ? Mouse : undefined },
  ],
};
