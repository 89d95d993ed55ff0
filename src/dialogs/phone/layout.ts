import type { BuildWidget } from '../builder';
import { isOff, isOn } from '../nodes';
import { _cleanText } from '../texts';
import { _explorableEntry } from '../widgets/explorable';
import { _createIconURL } from '../widgets/icons';

/** How phones show what holds other widgets. */

/** Where two labels stand beside one another, with their fields below, each goes before its field. */
export const grid: BuildWidget = (_parent, { children = [] }) => {
  for (let index = 0; index + 2 < children.length; index += 1) {
    const [label, next, field] = children.slice(index, index + 3);
    if (label!.type === 'fixedtext' && next!.type === 'fixedtext') {
      children[index + 1] = field!;
      children[index + 2] = next!;
    }
  }
  return true;
};

/** A large group is the next level, with the group's label as its title. */
export const frame: BuildWidget = (parent, node, builder) => {
  const [label, ...content] = node.children ?? [];
  if (content.length < 2) return true;
  _explorableEntry(parent, { ...node, text: _cleanText(label?.text) }, content, builder);
  return false;
};

export const panel: BuildWidget = (parent, node, builder) => {
  const [first, ...others] = node.children ?? [];
  // The core hides the content of a panel that is folded away on desktops.
  const content = first ? [{ ...first, visible: true }, ...others] : [];
  const titled = { ...node, text: _cleanText(node.text) };
  _explorableEntry(parent, titled, content, builder, { icon: _createIconURL(node.id) });
  parent.lastElementChild?.classList.toggle('hidden', isOn(node.hidden));
  return false;
};

export const toolbox: BuildWidget = (parent, node, builder) => {
  const element = builder.append(parent, 'div', `toolbox level-${builder._currentDepth}`);
  if (node.id) element.id = node.id;
  const children = node.children ?? [];
  if (isOff(node.enabled)) for (const child of children) child.enabled = false;
  builder.build(element, children);
  return false;
};

/** Takes the menu that the core sends for a tool. */
export const popupContainer: BuildWidget = (parent, { id }, builder) => {
  builder.append(parent, 'div', 'mobile-popup-container').id = `popup-${id}`;
  return false;
};
