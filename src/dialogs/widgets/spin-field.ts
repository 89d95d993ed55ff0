import type { OnValue, WidgetBuilder } from '../builder';
import type { WidgetNode } from '../nodes';
import { makeSpinButton, numberIn, type Limits } from './spin-button';
import { signOfUnit } from '../labels';

export interface SpinFieldNode extends WidgetNode, Limits {
  label?: string;
  unit?: string;
  readOnly?: boolean;
}

export interface SpinField {
  /** Carries the node's id. */
  container: HTMLElement;
  /** Its number is read and written as spin-button.ts says. */
  spinfield: HTMLInputElement;
}

/** A number with its unit. What it starts with is up to the widgets that are made from it. */
export function baseSpinField(
  parent: HTMLElement,
  node: SpinFieldNode,
  builder: WidgetBuilder,
  onValue?: OnValue,
): SpinField {
  const { container, spinfield } = createSpinField(parent, node, builder);
  spinfield.addEventListener('change', () => {
    if (onValue) onValue(numberIn(spinfield), 'change');
    else builder.callback('spinfield', 'change', container, numberIn(spinfield));
  });
  return { container, spinfield };
}

/** The field alone, which tells nobody of what is entered. */
export function createSpinField(parent: HTMLElement, node: SpinFieldNode, builder: WidgetBuilder): SpinField {
  if (node.label) builder.widgets['fixedtext']?.(parent, { text: node.label }, builder);
  const container = builder.append(parent, 'div', 'spinfieldcontainer');
  if (node.id) container.id = node.id;
  const spinfield = builder.append(container, 'input', 'spinfield');
  makeSpinButton(spinfield, node);
  spinfield.dir = document.documentElement.dir;
  if (node.unit) builder.append(container, 'span', 'spinfieldunit').textContent = signOfUnit(node.unit);
  spinfield.disabled = node.enabled === false;
  spinfield.readOnly = node.readOnly === true;
  spinfield.hidden = node.hidden === true;
  return { container, spinfield };
}
