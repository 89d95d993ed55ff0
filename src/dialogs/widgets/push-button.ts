/*
 * Builds a button with text, a picture or both, from a node's image, sign and label. A click goes
 * to `onValue` if the caller passed it, and otherwise to the builder's callback along with the
 * node's command.
 */
import { imageAddress } from '../../base/resource-address';
import type { BuildWidget } from '../builder';
import type { WidgetNode } from '../nodes';
import { cleanLabel, ownButtonText } from '../labels';

interface PushButtonNode extends WidgetNode {
  image?: string;
  /** The name of a sign, such as an arrow. */
  symbol?: string;
  /** Enter in a field presses it. */
  has_default?: boolean;
}

export const pushbutton: BuildWidget = (parent, node: PushButtonNode, builder, onValue) => {
  const { id, image, symbol } = node;
  const wrapper = document.createElement('div');
  parent.append(wrapper);
  const button = builder.append(wrapper, 'button', 'ui-pushbutton');
  button.type = 'button';
  if (id) button.id = id;
  button.classList.toggle('is-default', node.has_default === true);
  button.disabled = node.enabled === false;
  button.hidden = node.hidden === true;

  const text = ownButtonText(id) || cleanLabel(node.text);
  // An image wins over a symbol. The symbol's name is encoded because it becomes part of an
  // address.
  const address = image || (symbol && imageAddress(`symbol_${encodeURIComponent(symbol)}.svg`));
  if (address) {
    button.classList.add(
      'has-img',
      'd-flex',
      'align-content-center',
      'justify-content-center',
      'align-items-center',
    );
    const picture = builder.append(button, 'img');
    picture.src = address;
    // Text stands beside an image but not beside a symbol, where it becomes the alternative text
    // instead.
    const showsText = Boolean(image && text);
    // Where it stands alone, it says what the button does. We don't have all signs.
    picture.alt = showsText ? '' : text || symbol || id || '';
    // A sign "up" that has no text and fails to load ends as the word "up". With text beside the
    // picture, the alternative is empty and only the span stays.
    picture.addEventListener('error', () => picture.replaceWith(picture.alt));
    if (showsText) builder.append(button, 'span').textContent = text;
  } else button.textContent = text;

  button.addEventListener('click', () => {
    if (onValue) onValue('', 'click');
    else builder.callback('pushbutton', 'click', button, node.command);
  });
  builder.map.hideRestrictedItems(node, button);
  return false;
};
