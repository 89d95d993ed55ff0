import { createSilentConsole, type ConsoleWrapper } from '../base/logging';
import type { Socket } from '../channel/socket';
import type { CanvasSectionContainer } from '../canvas/section-container';
import type { Rectangle } from '../base/geometry';
import type { PanelContent } from '../dialogs/phone/opener';

type Pair = [width: number, height: number];

/** What the bootstrap creates first of all. */
export interface EarlyAppState {
  socket: Socket | undefined;
  /** Modules log through this and never through the page's own console; it is silent unless logging is on. */
  console: ConsoleWrapper;
}

/** The one record of document and view state that every module reads. */
export interface AppState extends EarlyAppState {
  /** Classes by their names, for page scripts. Ours import them. */
  readonly definitions: Record<string, unknown>;
  /** CSS pixels to core pixels. */
  dpiScale: number;
  roundedDpiScale: number;
  /** Both are 0 until a document is open. */
  twipsToPixels: number;
  pixelsToTwips: number;
  file: {
    /** Comments may be edited even when the document is read-only. */
    editComment: boolean;
    readOnly: boolean;
    disableSidebar: boolean;
    size: { pixels: Pair; twips: Pair };
    /** The visible part of the document in core pixels. */
    viewedRectangle: Rectangle;
    fileBasedView: boolean;
    partBasedView?: boolean;
    tabulo: {
      cellCursor: {
        address: [column: number, row: number];
        rectangle: { pixels: Rectangle; twips: Rectangle };
        visible: boolean;
      };
    };
    prosel: { pageRectangleList: Rectangle[] };
  };
  view: { commentHasFocus: boolean; size: { pixels: Pair } };
  /** What the user has opened the phone's panel for, if there is something of the page's own in it. */
  phonePanelShows?: PanelContent;
  tile: { size: { pixels: Pair; twips: Pair } };
  /** What is drawn on the canvas, once there is a document. */
  sectionContainer?: CanvasSectionContainer;
}

/** Made before anything else, so that every script can log. */
export function createEarlyAppState(): EarlyAppState {
  return { socket: undefined, console: createSilentConsole() };
}

/** The full record goes on with the early one's console, which everybody may hold already. */
export function createAppState(early: EarlyAppState): AppState {
  return {
    socket: early.socket,
    console: early.console,
    definitions: {},
    dpiScale: window.devicePixelRatio,
    roundedDpiScale: Math.round(window.devicePixelRatio),
    twipsToPixels: 0,
    pixelsToTwips: 0,
    file: {
      editComment: false,
      readOnly: true,
      disableSidebar: false,
      size: { pixels: [0, 0], twips: [0, 0] },
      viewedRectangle: [0, 0, 0, 0],
      fileBasedView: false,
      tabulo: {
        cellCursor: {
          address: [0, 0],
          rectangle: { pixels: [0, 0, 0, 0], twips: [0, 0, 0, 0] },
          visible: false,
        },
      },
      prosel: { pageRectangleList: [] },
    },
    view: { commentHasFocus: false, size: { pixels: [0, 0] } },
    tile: { size: { pixels: [0, 0], twips: [0, 0] } },
  };
}

/** For development: tells in the log who is given what, as each top-level field is set. */
export function logAssignments(state: AppState): AppState {
  return new Proxy(state, {
    set(target, field, value) {
      state.console.log(`app.${String(field)} =`, value);
      return Reflect.set(target, field, value);
    },
  });
}
