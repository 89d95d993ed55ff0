import type { BuildWidget } from '../builder';
import type { WidgetNode } from '../nodes';
import { cleanLabel } from '../labels';
import { grid as table } from '../widgets/containers';
import { buildExplorableEntry } from '../widgets/explorable';
import { iconAddress } from '../widgets/icons';

/** How phones show what holds other widgets. */

/** Where labels stand side by side, with their fields below them, each label goes before its field. */
export const grid: BuildWidget = (parent, node, builder) => {
  const { children = [] } = node;
  // One below the other, nobody would know which number belongs to what.
  if (children.length > 2 && children.every(({ type }) => type === 'fixedtext'))
    return table(parent, node, builder);
  const isLabel = (index: number): boolean => children[index]?.type === 'fixedtext';
  for (let start = 0; start < children.length; start += 1) {
    let count = 0;
    while (isLabel(start + count)) count += 1;
    const fields = children.slice(start + count, start + 2 * count);
    const hasFields = fields.length === count && fields.every(({ type }) => type !== 'fixedtext');
    if (count > 1 && hasFields) {
      const labels = children.slice(start, start + count);
      children.splice(start, 2 * count, ...labels.flatMap((label, index) => [label, fields[index]!]));
    }
    start += count;
  }
  return inPlace(parent, node, builder);
};

/** A large group is the next level, with the group's label as its title. That of a small one stands above it. */
export const frame: BuildWidget = (parent, node, builder) => {
  const [label, ...content] = node.children ?? [];
  const title = label?.type === 'fixedtext' ? cleanLabel(label.text) : '';
  // Nobody would know what is behind a row without a title.
  if (!title || content.length === 0) return inPlace(parent, node, builder);
  if (content.length === 1) {
    label!['style'] = 'ui-text ui-frame-label';
    return inPlace(parent, node, builder);
  }
  buildExplorableEntry(parent, { ...node, text: title }, content, builder);
  return false;
};

/** Without a look of its own. But what has a name may be hidden, or the core may show it later. */
const inPlace: BuildWidget = (parent, { id, children = [] }, builder) => {
  if (!id) return true;
  const box = builder.append(parent, 'div');
  box.id = id;
  builder.buildTree(box, children);
  return false;
};

/** The core hides the content of a panel that is folded away on desktops. */
export function unfold(panel: WidgetNode): WidgetNode {
  const [first, ...others] = panel.children ?? [];
  return first ? { ...panel, children: [{ ...first, visible: true }, ...others] } : panel;
}

export const panel: BuildWidget = (parent, node, builder) => {
  const content = unfold(node).children ?? [];
  const titled = { ...node, text: cleanLabel(node.text) };
  buildExplorableEntry(parent, titled, content, builder, { icon: iconAddress(node.id) });
  parent.lastElementChild?.classList.toggle('hidden', node.hidden === true);
  return false;
};

export const toolbox: BuildWidget = (parent, node, builder) => {
  const element = builder.append(parent, 'div', `toolbox level-${builder.depth}`);
  if (node.id) element.id = node.id;
  const children = node.children ?? [];
  if (node.enabled === false) for (const child of children) child.enabled = false;
  builder.buildTree(element, children);
  return false;
};

/** Takes the menu that the core sends for a tool. */
export const popupContainer: BuildWidget = (parent, { id }, builder) => {
  builder.append(parent, 'div', 'mobile-popup-container').id = `popup-${id}`;
  return false;
};
