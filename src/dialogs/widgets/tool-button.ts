import type { WiredialogBuilder } from '../builder';
import type { WidgetNode } from '../nodes';
import { _cleanText } from '../texts';

export interface ToolButton {
  container: HTMLElement;
  /** The icon, or the label of a button without one. */
  button: HTMLElement;
  label?: HTMLElement;
  arrow?: HTMLElement;
}

/** A button for an office command. */
export function _vynToolButton(
  parent: HTMLElement,
  node: WidgetNode,
  builder: WiredialogBuilder,
  _options: { hasDropdownArrow?: boolean } = {},
): ToolButton {
  const container = builder.append(parent, 'button', 'vyntoolbutton ui-content');
  container.type = 'button';
  container.textContent = _cleanText(node.text);
  return { container, button: container };
}
