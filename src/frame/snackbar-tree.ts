import type { WidgetNode } from '../map/events';

/** Our own notices take the road of the core's dialogs, so that each device shows both in its own way. */
export function snackbarTree(label: string, actionLabel?: string): WidgetNode {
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
