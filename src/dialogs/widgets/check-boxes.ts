/*
 * Builds check boxes and radio buttons as an input and its label in a container. Both builders go
 * through createCheckable, which reports each change with the container as its source, and then
 * set the initial state from the node; setting it by script fires no change event.
 */
import type { BuildWidget, WidgetBuilder } from '../builder';
import type { WidgetNode } from '../nodes';
import { cleanLabel } from '../labels';
import { createEntryImage } from './icons';

export interface CheckableNode extends WidgetNode {
  checked?: boolean;
  /** Radio buttons of one group exclude each other. */
  group?: string;
  image?: string;
}

export const checkbox: BuildWidget = (parent, node: CheckableNode, builder) => {
  const { input } = createCheckable(parent, node, builder, 'checkbox');
  input.checked = node.checked === true;
  return false;
};

export const radiobutton: BuildWidget = (parent, node: CheckableNode, builder) => {
  const { container, input, label } = createCheckable(parent, node, builder, 'radiobutton');
  // The browser unchecks the others of the same name; without a name, a radio button stands alone.
  if (node.group) input.name = node.group;
  input.checked = node.checked === true;
  if (node.image) {
    input.after(createEntryImage(node.image));
    container.classList.add('has-image');
  }
  // The input only tells of changes, but the core wants to hear of this click in any case.
  label.addEventListener('click', () => {
    // A button that is checked already fires no change event. For one that is not, this runs
    // before the label checks the input, so the change is not reported twice.
    if (input.checked && !input.disabled) builder.callback('radiobutton', 'change', container, true);
  });
  return false;
};

export function createCheckable(
  parent: HTMLElement,
  { id = '', text, enabled, hidden }: CheckableNode,
  builder: WidgetBuilder,
  type: 'checkbox' | 'radiobutton',
): { container: HTMLElement; input: HTMLInputElement; label: HTMLLabelElement } {
  const container = builder.append(parent, 'div', type === 'checkbox' ? 'checkbutton' : type);
  container.id = id;
  const input = builder.append(container, 'input');
  input.type = type === 'checkbox' ? type : 'radio';
  // The label finds its input by this id, so two widgets with equal ids must not share it.
  input.id = builder.makeIdUnique(`${id}-input`);
  input.disabled = enabled === false;
  input.hidden = hidden === true;
  input.addEventListener('change', () => builder.callback(type, 'change', container, input.checked));
  const label = builder.append(container, 'label', input.disabled ? 'disabled' : '');
  label.htmlFor = input.id;
  label.textContent = cleanLabel(text);
  return { container, input, label };
}
