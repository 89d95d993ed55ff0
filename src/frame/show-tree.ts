import type { WidgetCallback } from '../channel/incoming-message';
import type { WidgetNode } from '../map/events';

/** Our own notices take the road of the core's dialogs, so that each device shows both in its own way. */
export function showTree(tree: WidgetNode, callback?: WidgetCallback): void {
  app.socket?._onMessage({ textMsg: `wiredialog: ${JSON.stringify(tree)}`, callback });
}
