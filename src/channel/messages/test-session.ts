/*
 * Builds the session that the message tests share: a map and a socket made mostly of functions
 * that note their calls, around the real dispatcher, command parser, event hub and connection
 * state. A test hands a message to receive and then reads takeLog, which returns the calls and
 * fired events in one order and empties the log. Globals and fields of app are set anew for each
 * session, and dialogs left open by an earlier one are closed, because the list of open dialogs is
 * shared.
 */
import { vi } from 'vitest';
import { buildErrorMessages } from '../../base/error-messages';
import { EventHub } from '../../base/event-hub';
import { getOpenDialogs } from '../../kit/dialog';
import type { MapEvents } from '../../map/events';
import type { DocumentMap } from '../../map/map';
import { ConnectionState } from '../connection-state';
import { dispatch } from '../dispatcher';
import type { IncomingMessage } from '../incoming-message';
import { parseServerCommand } from '../server-command';
import type { Socket } from '../socket';
import { fakeWindows } from '../test-frame';
import { createLayer } from '../test-layer';

/** Gives the answer that a user would give to the dialog on top. */
export function answerDialog(answer: string, value = ''): void {
  // Throws when no dialog is open, or below when it has no button with this answer, so a test
  // can't go on without its dialog.
  const { content } = getOpenDialogs().at(-1)!;
  const field = content.querySelector('input');
  // The value has to be in place before the click, which gives the answer at once. Without a value
  // the field is emptied.
  if (field) field.value = value;
  content.querySelector<HTMLButtonElement>(`button[value="${answer}"]`)!.click();
}

/** A map and a socket that only write down what the message handlers do with them. */
export function openTestSession({ formFactor = 'desktop', hasLayer = true, isSilentHost = false } = {}) {
  vi.stubGlobal('errorMessages', buildErrorMessages());
  vi.stubGlobal('makeHttpUrl', (path: string) => `http://server${path}`);
  vi.stubGlobal('mode', {
    isMobile: () => formFactor === 'mobile',
    isDesktop: () => formFactor === 'desktop',
  });
  app.file = { readOnly: false, editComment: false, disableSidebar: false } as typeof app.file;
  app.dpiScale = 1;

  /** Calls and events in their order, such as ["fire warn", { msg }] and ["close"]. */
  const log: unknown[][] = [];
  // The name is fixed first and the arguments come with the call, so note('close')() adds
  // ["close"].
  const note =
    (name: string) =>
    (...args: unknown[]): void =>
      void log.push([name, ...args]);
  const notes = (...names: string[]) => Object.fromEntries(names.map((name) => [name, note(name)]));

  // What an earlier session left open.
  for (const dialog of getOpenDialogs().toReversed()) dialog.close();

  const layer = createLayer({
    ...notes('requestNewTiles', 'onMessage'),
    viewList: notes('removeAll'),
    toldView: notes('forget', 'tell'),
  });
  const hub = new EventHub<MapEvents>();
  // Object.assign writes onto the hub and returns it, so map and hub are one object, and listeners
  // added with map.on are kept by the hub.
  const map = Object.assign(hub, {
    connection: new ConnectionState(hub as DocumentMap),
    get hasUnsentWork() {
      return false;
    },
    options: {
      permission: 'edit',
      doc: 'http://storage:8080/a.odt',
      docParams: {},
      wopiSrc: 'a',
      zoom: 10,
      defaultZoom: 10,
      tileWidthTwips: 3840,
      tileHeightTwips: 3840,
      crs: { scale: (zoom: number) => 1.2 ** zoom },
    },
    wopi: { DisableInactiveMessages: isSilentHost, BaseFileName: 'a.odt', UserCanNotWriteRelative: false },
    coreWindows: fakeWindows(),
    uiManager: {
      showSnackbar: note('showSnackbar'),
      // The status handler passes this mode on in changeuimode after a reconnection.
      getCurrentMode: () => 'classic',
      folibar: undefined,
    },
    textInput: { hideCursor: note('hideCursor'), whenBack: (next: () => void) => next() },
    docLayer: hasLayer ? layer : undefined,
    isPermissionReadOnly: () => false,
    wakeUp: () => {},
    isPermissionEdit: () => true,
    ...notes('renewPermission', 'saveAs', 'loadDocument', 'remove', 'showBusy', 'hideBusy', 'activate'),
    ...notes('meetStartCondition', 'sendInitVYNCommands', 'addLayer'),
    // This hides the hub's own method to note the event first. It must go on through the
    // prototype: hub.fire is this very function and would call itself without end.
    fire(type: keyof MapEvents, ...event: []): void {
      log.push([`fire ${type}`, ...event]);
      EventHub.prototype.fire.call(hub, type, ...event);
    },
  }) as unknown as DocumentMap;

  const socket = {
    map,
    serverIdentity: {},
    delivery: { onPong: () => false },
    widgetNews: {
      // Both run what they are given at once, so trees and changes reach the log without any
      // waiting.
      tell: (_windowId: string, _id: string, show: () => void) => show(),
      close: (_windowId: string, close: () => void) => close(),
    },
    parseServerCmd: vi.fn((text: string) => parseServerCommand(text)),
    isPageReady: vi.fn(() => true),
    connected: vi.fn(() => false),
    inbox: { showPicture: (next: () => void) => next() },
    ...notes('sendMessage', 'close'),
  } as unknown as Socket;

  return {
    map,
    socket,
    dialogs: getOpenDialogs(),
    receive(textMsg: string, more?: Partial<IncomingMessage>): void {
      // Only messages that the dispatcher passes on are noted as 'deliver'; most tests leave that
      // entry out when they read the log.
      if (dispatch(socket, { textMsg, ...more }) === 'on') log.push(['deliver', textMsg]);
    },
    /** What was noted since the last call, without what is named in `ignored`. */
    takeLog: (...ignored: string[]) => log.splice(0).filter(([name]) => !ignored.includes(String(name))),
  };
}
