import type { WidgetCallback } from '../channel/incoming-message';
import { hideSnackbar, showSnackbar } from '../kit/snackbar';
import { findNode, type WidgetNode } from './nodes';

/** Short notices come as trees like the dialogs, but have a text and at most one button. */
export function showSnackbarTree(data: WidgetNode, callback: WidgetCallback, durationMs?: number): void {
  if (data.action) return hideSnackbar();
  const button = findNode(data, ({ type }) => type === 'pushbutton');
  showSnackbar({
    text: findNode(data, ({ type }) => type === 'fixedtext')?.text ?? '',
    actionLabel: button?.text,
    onAction: () => callback('pushbutton', 'click', button),
    durationMs,
  });
}
