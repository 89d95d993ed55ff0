import { pictureDecoder } from '../channel/picture-decoder';
import { Socket } from '../channel/socket';
import { Comment } from '../comments/comment';
import { CommentSection } from '../comments/comment-section';
import { TextLayer } from '../document/text-layer';
import { AutoFillMarkerSection } from '../sheet/cells/auto-fill-marker';
import { followKeyboard } from '../map/control-focus';
import { SheetLayer } from '../sheet/sheet-layer';
import { SlideLayer } from '../slides/slide-layer';
import { createAppState, logAssignments } from './app-state';
import { addMapFeatures } from './features';
import { openDocument } from './open-document';
import { publishGlobals } from './publish';

/** A switch of the build, for development. */
declare const LOGS_STATE_CHANGES: boolean;

// The application's script. It runs when the page is parsed and every other script of the page has run.
async function start(): Promise<void> {
  pictureDecoder.prepare();
  if (globalThis.translationsLoading) await translationsLoading;

  const state = createAppState(app);
  globalThis.app = LOGS_STATE_CHANGES ? logAssignments(state) : state;
  Object.assign(app.definitions, {
    Socket,
    // Page scripts know the layers by these names.
    ProselTileLayer: TextLayer,
    TabuloTileLayer: SheetLayer,
    SlidraTileLayer: SlideLayer,
    AutoFillMarkerSection,
    Comment,
    CommentSection,
  });
  addMapFeatures();
  followKeyboard();
  publishGlobals();
  openDocument();
  globalThis.bundlejsLoaded = true;
}

start().catch(reportError);
