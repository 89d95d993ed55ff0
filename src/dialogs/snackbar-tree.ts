import type { WidgetCallback } from '../channel/incoming-message';
import { hideSnackbar, showSnackbar } from '../kit/snackbar';
import { findNode, type WidgetNode } from './nodes';

let last: { id: string | undefined; bar: HTMLElement } | undefined;

/** Short notices come as trees like the dialogs, but have a text and at most one button. */
export function showSnackbarTree(data: WidgetNode, callback: WidgetCallback, durationMs?: number): void {
  const button = findNode(data, ({ type }) => type === 'pushbutton');
  const bar = showSnackbar({
    text: findNode(data, ({ type }) => type === 'fixedtext')?.text ?? '',
    actionLabel: button?.text,
    onAction: () => callback('pushbutton', 'click', button, button?.command),
    durationMs,
  });
  last = { id: data.id, bar };
}

/** Who closes a window tells only its id. Another notice may have taken its place. */
export function hideSnackbarTree(id: string | undefined): void {
  if (last?.id === id && last?.bar.isConnected) hideSnackbar();
}
