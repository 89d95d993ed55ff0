import type { WidgetNode } from '../map/events';

/** A text, and a button when there is something to do about it. */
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
