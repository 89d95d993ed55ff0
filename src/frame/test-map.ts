/*
 * Sets up a page, the globals that the interface reads and a map made of a real event hub with
 * faked surroundings. What the code under test sends ends up in one array, either as a raw socket
 * message or as a command with "vyn " in front, so tests can check both in order. Events fired on
 * the map reach real listeners, and two of these keep the command states and docLoaded up to date.
 * A document is not there at first; addDocument brings its layer later.
 */
import { vi } from 'vitest';
import { buildErrorMessages } from '../base/error-messages';
import { EventHub } from '../base/event-hub';
import { ConnectionState } from '../channel/connection-state';
import type { IncomingMessage } from '../channel/incoming-message';
import { fakeFrame, fakeWindows } from '../channel/test-frame';
import { giveLayer } from '../channel/test-layer';
import { Turns } from '../channel/turns';
import type { DocumentType } from '../document/document-layer';
import type { MapEvents, WidgetNode } from '../map/events';
import type { DocumentMap } from '../map/map';
import { permissionFeatures } from './permissions';
import { restrictionFeatures } from './restrictions';

type Device = 'mobile' | 'tablet' | 'desktop';

/** An empty page with a map, and everything that it sent to the core. */
export function openTestMap(device: Device = 'desktop'): { map: DocumentMap; sent: string[] } {
  document.body.innerHTML = `
    <nav class="main-nav">
      <ul id="main-menu"></ul>
      <input id="document-name-input" disabled hidden>
      <button id="userListSummary" hidden></button>
      <div id="userListPopover" hidden></div>
    </nav>
    <table><tr><td id="toolbar-up"></td></tr></table>
    <div id="document-container"><div id="map"></div><button id="mobile-edit-button" hidden></button></div>
    <div id="sidebar-dock-wrapper" style="display: none"><div id="sidebar-panel"></div></div>
    <div id="toolbar-down" style="display: none"></div>`;
  vi.stubGlobal('_VYN', (command: string) => command);
  vi.stubGlobal('errorMessages', buildErrorMessages());
  vi.stubGlobal('docPermission', 'edit');
  vi.stubGlobal('userInterfaceMode', '');
  vi.stubGlobal('uiDefaults', {});
  vi.stubGlobal('host', '');
  vi.stubGlobal('serviceRoot', '');
  // Choices such as the toolbar mode are kept in local storage and would otherwise leak from one
  // test into the next.
  localStorage.clear();
  vi.stubGlobal('mode', {
    isMobile: () => device === 'mobile',
    isTablet: () => device === 'tablet',
    isDesktop: () => device === 'desktop',
    isChromebook: () => false,
    getDeviceFormFactor: () => device,
  });

  const sent: string[] = [];
  const states: Record<string, unknown> = {};
  const hub = new EventHub<MapEvents>();
  // Object.assign returns the hub itself, so the connection state, which gets the hub before the
  // features are mixed in, holds the same object that the tests know as the map.
  const map = Object.assign(hub, permissionFeatures, restrictionFeatures, {
    connection: new ConnectionState(hub as DocumentMap),
    options: {
      doc: '',
      wopi: true,
      zoom: 10,
      documentContainer: document.getElementById('document-container'),
    },
    wopi: { BaseFileName: 'a.odt', UserCanNotWriteRelative: false, HideUserList: [] },
    textInput: { hasLostPlace: false },
    uiManager: fakeFrame(),
    coreWindows: fakeWindows(),
    stateChangeHandler: { getItemValue: (command: string) => states[command], getItems: () => states },
    viewInfo: {},
    getContainer: () => document.getElementById('map'),
    getZoom: () => 10,
    canAcceptKeyboardInput: () => true,
    getViewColor: () => 0xff8800,
    editorHasFocus: () => true,
    sendVynCommand: (command: string) => sent.push(`vyn ${command}`),
    ...Object.fromEntries(quietOperations.map((name) => [name, vi.fn()])),
  }) as unknown as DocumentMap;
  // Keeps the last state of each command, which is what getItemValue and getItems of the fake
  // handler answer with.
  map.on('commandstatechanged', ({ commandName, state }) => (states[commandName] = state));
  // The status line reads docLoaded while it handles this same event, so the flag is set by a
  // listener that is registered before any bar adds its own.
  map.on('docloaded', ({ status }) => (map.docLoaded = status));
  vi.stubGlobal('app', {
    ...app,
    file: { disableSidebar: false, fileBasedView: false },
    socket: {
      sendMessage: (message: string) => sent.push(message),
      connected: () => true,
      delivery: {
        hasAnswered: true,
        hasToldAll: true,
        uncertainActions: [],
        // Answers at once, within the call, so tests need not wait for a core.
        whenAnswered: (onAnswer: () => void) => onAnswer(),
      },
      turns: new Turns(() => {}),
      // Takes every message for a dialog: the prefix is cut off by its length alone and the rest
      // must be valid JSON, or the parse throws.
      handle: ({ textMsg, callback }: IncomingMessage) =>
        map.fire('wiredialog', {
          data: JSON.parse(textMsg.slice('wiredialog: '.length)) as WidgetNode,
          callback,
        }),
    },
  });
  return { map, sent };
}

/**
 * Methods that the map must have but that do nothing here. The constant may stand below
 * openTestMap because it is read only when that function runs, after the module has loaded.
 */
const quietOperations =
  'focus hideBusy invalidateSize saveAs setZoom sendInitVYNCommands onResize goToView followUser setFollowing'.split(
    ' ',
  );

/** From now on there is a document, in which we are view 0. */
export function addDocument(map: DocumentMap, docType: DocumentType): void {
  giveLayer(map, { docType });
}
