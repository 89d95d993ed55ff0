/*
 * Builds parts that fold below a header. Both widgets share buildExpander, which draws header and
 * content and calls back at each toggle. The expander passes that on to the core, while the panel
 * keeps it in the builder's set of folded panels and reads the set when it is built again. A panel
 * first turns itself into an expander node with its title as the first child.
 */
import type { BuildWidget, WidgetBuilder } from '../builder';
import type { WidgetNode } from '../nodes';
import { cleanLabel } from '../labels';
import { iconAddress } from './icons';

interface ExpanderNode extends WidgetNode {
  expanded?: boolean;
}

/** A part that can be folded away below its label, which is the first child. */
export const expander: BuildWidget = (parent, node: ExpanderNode, builder) => {
  // Nothing is built without children, since even the label would be missing.
  if (!node.children?.length) return true;
  buildExpander(parent, node, builder, () => builder.callback('expander', 'toggle', node, null));
  return false;
};

/** A part of the sidebar with a title. The core does not know that it is folded, and sends it anew quite often. */
export const panel: BuildWidget = (parent, node, builder) => {
  const [first, ...others] = node.children ?? [];
  const label: WidgetNode = { type: 'fixedtext', text: node.text, parent: node };
  // A panel "p" becomes "pPanelExpander". This id is also the key in the set of folded panels, so
  // it must be the same each time the panel is built.
  const id = `${node.id}PanelExpander`;
  const { foldedPanels } = builder;
  const asExpander: ExpanderNode = {
    ...node,
    type: 'expander',
    id,
    expanded: !foldedPanels.has(id) && node['expanded'] !== false,
    children: [label, ...(first ? [{ ...first, visible: true }] : []), ...others],
  };
  const { container, header } = buildExpander(parent, asExpander, builder, (isExpanded) => {
    if (isExpanded) foldedPanels.delete(id);
    else foldedPanels.add(id);
  });
  if (node.hidden) container.classList.add('hidden');
  builder.postProcess(parent, asExpander);
  // The header is missing when the panel has no text, and then there is nowhere to put the button.
  if (!node.command || !header) return false;
  const more = builder.append(header, 'div', 'ui-expander-icon-right');
  const item = {
    type: 'toolitem',
    command: node.command,
    text: node.text,
    icon: iconAddress('morebutton'),
    parent: asExpander,
  };
  builder.withLabels('none', () => builder.widgets['toolitem']?.(more, item, builder));
  // By its name alone, one would take it for the button beside it.
  const face = more.querySelector('button');
  if (face) face.ariaHasPopup = 'dialog';
  return false;
};

function buildExpander(
  parent: HTMLElement,
  { id, children = [], expanded }: ExpanderNode,
  builder: WidgetBuilder,
  onToggle: (isExpanded: boolean) => void,
): { container: HTMLElement; header?: HTMLElement } {
  const container = builder.append(parent, 'div', 'ui-expander-container');
  if (id) container.id = id;
  const [first, ...others] = children;
  const header = first?.text ? builder.append(container, 'div', 'ui-expander') : undefined;
  const content = builder.append(container, 'div', 'ui-expander-content expanded');
  const isContent = first?.type === 'grid' || first?.type === 'container';
  // Usually the first child is only the label and is left out here. A grid or container in first
  // place is content itself, so all children are built.
  builder.build(content, isContent ? children : others);
  if (!first || !header) return { container };

  const label = builder.append(header, 'button', 'ui-expander-label');
  label.type = 'button';
  label.textContent = cleanLabel(first.text);
  if (first.id) label.id = first.id;
  builder.postProcess(header, first);
  label.classList.toggle('expanded', children.length > 1);
  label.ariaExpanded = 'true';
  // The listener is on the whole header. A click on the label, also one made by the keyboard,
  // bubbles up to it.
  header.addEventListener('click', () => {
    const isExpanded = !content.classList.contains('expanded');
    onToggle(isExpanded);
    label.classList.toggle('expanded');
    content.classList.toggle('expanded');
    label.ariaExpanded = String(isExpanded);
  });
  // Everything is built open and then folded by a click, so onToggle runs here, too: an expander
  // reports to the core, and a panel is added to the folded ones. The listener has to be set
  // before.
  if (expanded === false) header.click();
  return { container, header };
}
