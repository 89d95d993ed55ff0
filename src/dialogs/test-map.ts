import { vi } from 'vitest';
import { EventHub } from '../base/event-hub';
import { Delivery } from '../channel/delivery';
import { fakeFrame, fakeWindows } from '../channel/test-frame';
import { createLayer } from '../channel/test-layer';
import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';

/** An empty page with a map that has a document, and everything that it sent to the core. */
export function openTestMap(): { map: DocumentMap; sent: string[]; states: Record<string, unknown> } {
  document.body.innerHTML = '';
  const sent: string[] = [];
  const states: Record<string, unknown> = {};
  const hub = new EventHub<MapEvents>();
  // `Object.assign` returns the hub itself, so events fired on the map reach listeners of `hub`.
  // The cast hides that members not listed here are undefined.
  const map = Object.assign(hub, {
    docLoaded: true,
    docLayer: createLayer(),
    uiManager: fakeFrame(),
    coreWindows: fakeWindows(),
    stateChangeHandler: {
      getItemValue: (command: string) => states[command],
      setItemValue: (command: string, state: unknown) => (states[command] = state),
    },
    // The prefix tells commands from socket messages, which go in as they are.
    sendVynCommand: (command: string) => sent.push(`vyn ${command}`),
    context: { context: 'Text' },
    hideRestrictedItems: vi.fn(),
    focus: vi.fn(),
    hasFocus: () => false,
    hideBusy: vi.fn(),
    getDocType: () => 'text',
  }) as unknown as DocumentMap;
  hub.on('commandstatechanged', ({ commandName, state }) => (states[commandName] = state));
  vi.stubGlobal('host', '');
  vi.stubGlobal('serviceRoot', '');
  vi.stubGlobal('_VYN', (command: string) => command.replace('.vyn:', ''));
  const delivery = new Delivery(() => {});
  // Spreads the present `app`, so that global must exist beforehand.
  vi.stubGlobal('app', {
    ...app,
    socket: { delivery, sendMessage: (message: string) => sent.push(message) },
  });
  return { map, sent, states };
}
