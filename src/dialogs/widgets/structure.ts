/*
 * Builds the nodes that group other nodes, along with a few small leaves, and lists them by type.
 * Windows and the like share `container`, which makes no element of its own: it marks the parent
 * and returns true without building the children. `scrollwindow` and `deck` make an element, build
 * their children into it themselves and return false.
 */
import type { BuildWidget, WidgetTable } from '../builder';
import { isUnseen, type WidgetNode } from '../nodes';
import { buildToolButton } from './tool-button';

/** Widgets that only hold others, and the smallest ones. */

const container: BuildWidget = (parent, node, builder) => {
  // With both a column and a row count, the grid widget takes over, if the table has one; with
  // just one of them, the node stays a plain container.
  const { grid } = builder.widgets;
  if (node['cols'] && node['rows'] && grid) return grid(parent, node, builder);
  // The box around several children has it already.
  if (node.id && !parent.id && parent.parentElement?.id !== node.id) parent.id = node.id;
  return true;
};

const alignment: BuildWidget = (parent, node, builder) => {
  parent.classList.add('ui-alignment');
  return container(parent, node, builder);
};

const borderwindow: BuildWidget = (parent, node, builder) => {
  // The window has no element that could be hidden, so its children are marked instead, before
  // they are built.
  if (isUnseen(node)) for (const child of node.children ?? []) child.visible = false;
  return container(parent, node, builder);
};

const scrollwindow: BuildWidget = (parent, node, builder) => {
  const element = builder.append(parent, 'div', 'ui-scrollwindow');
  if (node.id) element.id = node.id;
  builder.build(element, node.children ?? [], { areMany: true });
  return false;
};

const deck: BuildWidget = (parent, node, builder) => {
  const element = builder.append(parent, 'div', 'deck');
  if (node.id) element.id = node.id;
  for (const child of node.children ?? []) builder.buildTree(element, [child]);
  return false;
};

/** The content of the one panel that is shown, without a title. */
const singlepanel: BuildWidget = (parent, node, builder) => {
  // Only the first panel that isn't hidden counts; further ones are left out.
  const panel = node.children?.find(({ type, hidden }) => type === 'panel' && !hidden);
  if (panel?.children) builder.buildTree(parent, panel.children);
  return false;
};

const spinner: BuildWidget = (parent, node, builder) => {
  const element = builder.append(parent, 'div', 'spinner');
  if (node.id) element.id = node.id;
  return false;
};

const image: BuildWidget = (parent, node: WidgetNode & { image?: string }, builder) => {
  if (!node.id) return false;
  const element = builder.append(parent, 'img', 'ui-image');
  element.id = node.id;
  element.alt = node.text ?? '';
  // Every backslash goes, so `a\/b` becomes `a/b`.
  if (node.image) element.src = node.image.replaceAll('\\', '');
  return false;
};

const toolitem: BuildWidget = (parent, node, builder) => {
  const special = builder.toolItems[node.command ?? ''];
  if (special) special(parent, node, builder);
  else if (node.command || (node['postmessage'] && node.text)) buildToolButton(parent, node, builder);
  // Runs even where nothing was built, as for a special item that only returns false.
  builder.postProcess(parent, node);
  return false;
};

export const structure: WidgetTable = {
  container,
  dialog: container,
  messagebox: container,
  modelessdialog: container,
  window: container,
  control: container,
  tabpage: container,
  mainmenu: container,
  alignment,
  borderwindow,
  scrollwindow,
  scrollbar: () => false,
  deck,
  singlepanel,
  spinner,
  image,
  toolitem,
  basespinfield: (parent, node, builder, onValue) => {
    builder.baseSpinField(parent, node, onValue);
    return false;
  },
};
