/*
 * Sets widgets up for tests: it opens a test map, builds the nodes into a new div of the page, and
 * records each callback as a line of text. Elements stay in the document, where the lookup by
 * selector finds them.
 */
import type { DocumentMap } from '../../map/map';
import { WidgetBuilder, type BuilderHost } from '../builder';
import type { WidgetNode } from '../nodes';
import { openTestMap } from '../test-map';

export interface TestWidgets {
  map: DocumentMap;
  sent: string[];
  /** What the widgets reported, such as "checkbox change wrap true". */
  events: string[];
  builder: WidgetBuilder;
}

/** Builds the nodes into an empty page. */
export function showWidgets(nodes: WidgetNode[], host?: BuilderHost): TestWidgets {
  const { map, sent, states } = openTestMap();
  states['.vyn:Italic'] = 'true';
  const events: string[] = [];
  const builder = new WidgetBuilder({
    map,
    host,
    cssClass: 'wiredialog',
    // Objects are written as JSON, so a ticked tree entry ends in {"row":1,"value":true}; without
    // data, the line ends in "undefined".
    callback: (objectType, eventType, object, data) => {
      const value = typeof data === 'object' ? JSON.stringify(data) : String(data);
      events.push(`${objectType} ${eventType} ${object?.id} ${value}`);
    },
  });
  const page = document.body.appendChild(document.createElement('div'));
  builder.buildTree(page, nodes);
  return { map, sent, events, builder };
}

export function find<Type extends HTMLElement = HTMLElement>(selector: string): Type {
  return document.querySelector<Type>(selector)!;
}
