import { findById } from './element-index';
import { findNode, type WidgetNode } from './nodes';

/**
 * Enter in a field presses the first button of its form that submits. This one passes that on to the button that the tree
 * names for it, if any.
 */
export function createDefaultButton(tree: WidgetNode, window: HTMLElement): HTMLElement {
  const button = document.createElement('button');
  button.id = 'default-button';
  button.hidden = true;
  const isDefault = ({ type, has_default }: WidgetNode): boolean =>
    (type === 'pushbutton' || type === 'okbutton') && has_default === true;
  const id = findNode(tree, isDefault)?.id;
  if (id) button.addEventListener('click', () => findById(window, id)?.click());
  return button;
}
