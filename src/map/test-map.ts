/*
 * Builds a DocumentMap for tests on a fresh page, with simple doubles for the text input, the
 * progress overlay, the frame and the socket. createTestMap sets the globals, removes the map of
 * the call before and rebuilds the body, and only then constructs the new map and puts a
 * TestSocket in app.socket. What is sent lands in the socket's list, and the overlay's labels and
 * percentages land in progress, where tests read them.
 */
import { vi } from 'vitest';
import { Delivery } from '../channel/delivery';
import { kindOf } from '../channel/message-kinds';
import { parseServerCommand, type ServerCommand } from '../channel/server-command';
import type { Socket } from '../channel/socket';
import { ReadyState } from '../channel/transport';
import { fakeFrame, fakeWindows } from '../channel/test-frame';
import { TraceEvents } from '../channel/trace-events';
import { Turns } from '../channel/turns';
import { getOpenDialogs } from '../kit/dialog';
import { Handler } from './handler';
import { DocumentMap } from './map';
import type { GivenMapOptions } from './options';
import type { MapParts } from './parts';

class HostPage extends Handler {
  DisableInactiveMessages = false;
  /**
   * One while the hooks are in place and zero after their signal aborts. Two would mean that they
   * were added twice with no removal between.
   */
  installed = 0;

  protected override addHooks(signal: AbortSignal): void {
    this.installed += 1;
    signal.addEventListener('abort', () => (this.installed -= 1));
  }
}

/** Stands in for the channel: keeps what is sent, and is connected or not as the test likes. */
export class TestSocket {
  sent: string[] = [];
  attempts = 0;
  transport = { readyState: ReadyState.open as number };
  /**
   * These helpers look up sendMessage when they send, so their messages land in the same list, and
   * a spy put on the socket later still catches them.
   */
  readonly delivery = new Delivery((message) => this.sendMessage(message));
  readonly turns = new Turns((message) => this.sendMessage(message as string));
  readonly traces = new TraceEvents((message) => this.sendMessage(message));

  constructor(private readonly map: DocumentMap) {}

  connected(): boolean {
    return this.transport.readyState === ReadyState.open;
  }

  connect(): void {
    // A call while connecting isn't counted as an attempt. Nothing in this class moves the state
    // on to open; a test sets it.
    if (this.transport.readyState === ReadyState.connecting) return;
    this.attempts += 1;
    this.transport.readyState = ReadyState.connecting;
  }

  close(): void {
    this.transport.readyState = ReadyState.closed;
    this.map.fire('docloaded', { status: false });
  }

  sendMessage(message: string): void {
    this.sent.push(message);
    // The message is in the list before the event fires, so a listener already finds it there.
    // Messages of the kind 'own' don't count as steps of the user.
    if (kindOf(message) !== 'own') this.map.fire('userstep', { message });
  }

  renewToken(token: string): void {
    this.sent.push(`resetaccesstoken ${token}`);
  }

  parseServerCmd(text: string): ServerCommand {
    const { docLayer: layer, options } = this.map;
    return parseServerCommand(
      text,
      layer && { zoom: options.zoom, tileWidthTwips: layer.options.tileWidthTwips },
    );
  }

  /** What was sent since the last call. */
  take(): string[] {
    // Empties the array in place, so a reference to it that a test holds stays valid.
    return this.sent.splice(0);
  }
}

let last: DocumentMap | undefined;

/** A map on a page of its own, without a document. */
export function createTestMap(options: GivenMapOptions = {}, parts: Partial<MapParts> = {}) {
  vi.stubGlobal('mode', {
    isDesktop: () => true,
    isMobile: () => false,
    isTablet: () => false,
    isChromebook: () => false,
  });
  // Keeps a Browser that a test has stubbed before the call.
  vi.stubGlobal('Browser', globalThis.Browser ?? {});
  vi.stubGlobal('host', '');
  vi.stubGlobal('serviceRoot', '');
  app.dpiScale = 1;
  // It listens to the window, which the next map shares.
  last?.remove();
  // Goes through a copy, as closing a dialog may change the collection.
  for (const dialog of [...getOpenDialogs()]) dialog.close();
  document.body.innerHTML = `
    <div id="toolbar-wrapper"></div><div id="main-menu"></div><div id="presentation-controls-wrapper"></div>
    <div id="document-container"><div id="map" style="width: 900px; height: 500px"></div></div>`;
  const field = document.createElement('textarea');
  const progress: string[] = [];
  const overlay = {
    delayedStart: (_map: DocumentMap, label: string) => progress.push(label),
    setValue: (percent: number) => progress.push(`${percent}%`),
    end: () => progress.push('end'),
  };
  // The given parts are spread last, so a test that passes handlers replaces the whole list, and
  // HostPage is then not installed.
  const map = new DocumentMap('map', options, {
    TextInput: class {
      onAdd = (): void => document.body.append(field);
      onRemove = (): void => {};
      focus = (): void => field.focus();
      activeElement = (): HTMLTextAreaElement => field;
      hideCursor = (): void => {};
    } as unknown as MapParts['TextInput'],
    ProgressOverlay: function () {
      // A constructor that returns an object makes "new" yield that object, so the map's overlay
      // writes to this call's progress list.
      return overlay;
    } as unknown as MapParts['ProgressOverlay'],
    handlers: [{ name: 'wopi', handler: HostPage }],
    layers: {} as MapParts['layers'],
    createSections: () => [],
    ...parts,
  });
  // The constructor has run by now, so code that runs in it can't count on these members or on the
  // new socket.
  Object.assign(map, {
    uiManager: fakeFrame(),
    coreWindows: fakeWindows(),
    slideShow: { fullscreen: false },
    messageNeedsToBeRedirected: () => false,
    Restriction: { isRestrictedUser: false, restrictedCommandList: [] },
    isPresentationOrDrawing: () => false,
    isPermissionEdit: () => map.options.permission === 'edit',
    isPermissionReadOnly: () => map.options.permission === 'readonly',
    // Fires the event without writing options.permission, which the two methods above read.
    setPermission: (perm: string) => map.fire('updatepermission', { perm }),
  });
  last = map;
  const socket = new TestSocket(map);
  app.socket = socket as unknown as Socket;
  return { map, socket, progress, wopi: map.wopi as unknown as HostPage };
}
