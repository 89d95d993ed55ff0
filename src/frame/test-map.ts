import { vi } from 'vitest';
import { buildErrorMessages } from '../base/error-messages';
import { EventHub } from '../base/event-hub';
import { ConnectionState } from '../channel/connection-state';
import type { IncomingMessage } from '../channel/incoming-message';
import type { MapEvents, WidgetNode } from '../map/events';
import type { Map } from '../map/map';
import { permissionFeatures } from './permissions';

/** An empty page with a map that has no document, and everything that it sent to the core. */
export function openTestMap(): { map: Map; sent: string[] } {
  document.body.innerHTML = `
    <nav class="main-nav"><input id="document-name-input" disabled hidden></nav>
    <div id="document-container"></div>
    <div id="toolbar-down" style="display: none"></div>`;
  vi.stubGlobal('errorMessages', buildErrorMessages());
  const sent: string[] = [];
  const map = Object.assign(new EventHub<MapEvents>(), permissionFeatures, {
    connection: new ConnectionState(),
    options: { doc: '', wopi: true, documentContainer: document.getElementById('document-container') },
  }) as unknown as Map;
  vi.stubGlobal('app', {
    ...app,
    socket: {
      sendMessage: (message: string) => sent.push(message),
      _onMessage: ({ textMsg, callback }: IncomingMessage) =>
        map.fire('wiredialog', {
          data: JSON.parse(textMsg.slice('wiredialog: '.length)) as WidgetNode,
          callback,
        }),
    },
  });
  return { map, sent };
}
