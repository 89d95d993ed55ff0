import type { WidgetCallback } from '../channel/incoming-message';
import { hideSnackbar, showSnackbar } from '../kit/snackbar';
import type { WidgetNode } from '../map/events';
import type { Map } from '../map/map';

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

/** Of the trees that arrive, only snackbars are shown so far. */
export function listenForSnackbars(map: Map): void {
  const show = ({ data, callback }: { data: WidgetNode; callback?: WidgetCallback }): void => {
    if (data.type !== 'snackbar') return;
    if (data.action === 'fadeout') return hideSnackbar();
    const parts = data.children?.[0]?.children ?? [];
    const button = parts.find(({ type }) => type === 'pushbutton');
    showSnackbar({
      text: parts.find(({ type }) => type === 'fixedtext')?.text ?? '',
      actionLabel: button?.text,
      onAction: () => callback?.('pushbutton', 'click', button, undefined),
    });
  };
  map.on('wiredialog', show);
  map.on('mobilewizard', show);
}
