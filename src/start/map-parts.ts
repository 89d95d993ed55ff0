import { Comments } from '../comments/comments';
import { TextLayer } from '../document/text-layer';
import { FileInserter } from '../host/file-inserter';
import { Feedback } from '../host/notices/feedback';
import { UpdateNotice } from '../host/notices/update-notice';
import { Welcome } from '../host/notices/welcome';
import { Print } from '../host/printing';
import { SlideShow } from '../host/slideshow';
import { WOPI } from '../host/wopi';
import { Drag } from '../map/drag';
import { Keyboard } from '../map/keyboard-handler';
import { Mouse } from '../map/mouse-handler';
import type { MapParts } from '../map/parts';
import { Scroll } from '../map/scroll-handler';
import { StateChangeHandler } from '../map/state-change-handler';
import { TouchGesture } from '../map/touch-gesture';
import { ProgressOverlay } from '../overlay/progress-overlay';
import { TextInput } from '../typing/text-input';
import { SheetLayer } from '../sheet/sheet-layer';
import { SlideLayer } from '../slides/slide-layer';

/** What the map is put together from, and the one list of its handlers, in the order of their creation. */
export const mapParts: MapParts = {
  TextInput,
  ProgressOverlay,
  handlers: [
    // It listens first, so that whoever hears of a new state finds it there.
    { name: 'stateChangeHandler', handler: StateChangeHandler },
    { name: 'wopi', handler: WOPI },
    { name: 'keyboard', handler: Keyboard },
    { name: 'dragging', handler: Drag },
    // The form factor decides, since many desktops have a touch screen, too.
    { name: 'mouse', handler: mode.isDesktop() ? Mouse : undefined },
    { name: 'scrollHandler', handler: mode.isDesktop() ? Scroll : undefined },
    { name: 'touchGesture', handler: mode.isDesktop() ? undefined : TouchGesture },
    { name: 'printHandler', handler: Print },
    { name: 'slideShow', handler: SlideShow },
    // These remember in the browser's storage what they have shown.
    { name: 'welcome', handler: isLocalStorageAllowed && enableWelcomeMessage ? Welcome : undefined },
    { name: 'feedback', handler: isLocalStorageAllowed && feedbackUrl ? Feedback : undefined },
    { name: 'infobar', handler: isLocalStorageAllowed ? UpdateNotice : undefined },
    { name: 'fileInserter', handler: FileInserter },
  ],
  layers: {
    text: TextLayer,
    spreadsheet: SheetLayer,
    presentation: SlideLayer,
    drawing: SlideLayer,
  },
  createSections: (layer) => new Comments(layer).sections,
};
