import type { WidgetCallback } from '../channel/incoming-message';
import type { WidgetNode } from '../map/events';

/** Our own notices take the road of the core's dialogs, so that each device shows both in its own way. */
export function showTree(tree: WidgetNode, callback?: WidgetCallback): void {
  app.socket?.handle({ textMsg: `wiredialog: ${JSON.stringify(tree)}`, callback });
}

/** A short notice that goes by itself; a new one takes its place. */
export function showNotice(label: string, action?: string, onAction?: () => void): void {
  showTree(snackbarTree(label, action), (objectType, eventType) => {
    if (objectType === 'pushbutton' && eventType === 'click') onAction?.();
  });
}

/** A text, and a button when there is something to do about it. */
function snackbarTree(label: string, actionLabel?: string): WidgetNode {
  const children: WidgetNode[] = actionLabel
    ? [
        { id: 'label', type: 'fixedtext', text: label },
        { id: 'button', type: 'pushbutton', text: actionLabel },
      ]
    : [{ id: 'label-no-action', type: 'fixedtext', text: label }, {}];
  return {
    id: 'snackbar',
    jsontype: 'dialog',
    type: 'snackbar',
    children: [{ type: 'container', children }],
  };
}
