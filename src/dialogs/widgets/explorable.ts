import { imageAddress } from '../../base/resource-address';
import type { BuildWidget, WidgetBuilder } from '../builder';
import type { WidgetNode } from '../nodes';
import { createEntryImage, createMenuIcon } from './icons';

/** Rows whose content opens as the next level of the phone's panel. */

interface ExplorableNode extends WidgetNode {
  /** The content is shown in place, without a row that opens it. */
  nosubmenu?: boolean;
  /** Called when the row that holds this node alone has opened. */
  onshow?(): void;
}

export interface ExplorableOptions {
  /** Shown at the end of the row. */
  value?: HTMLElement;
  /** The row has no name but what is chosen, and a text above it may say what that is. */
  tellsValue?: boolean;
  /** The address of the icon. */
  icon?: string;
  /** Writes the title, in place of the node's text. */
  showTitle?(title: HTMLElement): void;
}

const idsWithIcon = new Set(
  'paperformat orientation masterslide ZdTableDesignPanel ChartTypePanel rotation'.split(' '),
);

export function buildExplorableEntry(
  parent: HTMLElement,
  node: ExplorableNode,
  content: ExplorableNode | ExplorableNode[],
  builder: WidgetBuilder,
  { value, tellsValue = false, icon, showTitle }: ExplorableOptions = {},
): void {
  const entry = createEntry(parent, builder);
  if (node.id) entry.id = node.id;
  entry.classList.toggle('tells-value', tellsValue);
  const isDisabled = node.enabled === false;
  const header = createHeader(entry, builder);
  header.disabled = isDisabled;
  header.classList.toggle('disabled', isDisabled);

  const left = builder.append(header, 'span', 'ui-header-left');
  const address = idsWithIcon.has(node.id ?? '') ? imageAddress(`lc_${node.id!.toLowerCase()}.svg`) : icon;
  if (address) {
    const image = createEntryImage(address);
    image.className = 'menu-entry-icon';
    left.append(image);
  }
  const title = builder.append(left, 'span', address ? 'menu-entry-with-icon' : '');
  if (showTitle) showTitle(title);
  else title.textContent = node.text ?? '';

  const right = builder.append(header, 'span', 'ui-header-right');
  if (value) {
    const holder = builder.append(right, 'span', 'entry-value');
    // Such as the name of a font.
    holder.dir = 'auto';
    holder.append(value);
  }
  appendArrow(right, builder).hidden = isDisabled;

  const nodes = [content].flat();
  const page = createContent(entry, node.text, builder);
  buildDeeper(builder, page, nodes);
  if (node.nosubmenu) {
    header.classList.add('hidden');
    return;
  }
  page.classList.add('hidden');
  header.addEventListener('click', () => {
    builder.host?.goLevelDown?.(entry);
    if (nodes.length === 1) nodes[0]!.onshow?.();
  });
}

interface LevelBelow {
  title?: string;
  /** Gives the entry its icon. */
  command?: string;
  content?: HTMLElement | readonly WidgetNode[];
}

/** An entry that opens a menu inside another, or an element that is not made of nodes. */
export function buildLevelBelow(
  parent: HTMLElement,
  builder: WidgetBuilder,
  { title = '', command, content = [] }: LevelBelow,
): void {
  const entry = createEntry(parent, builder);
  const header = createHeader(entry, builder);
  const icon = createMenuIcon(command, builder.map);
  if (icon) header.append(icon);
  const titleClass = icon ? 'menu-entry-with-icon flex-fullwidth' : 'sub-menu-title';
  builder.append(header, 'span', titleClass).textContent = title;
  appendArrow(header, builder);
  const page = createContent(entry, title, builder);
  if (content instanceof HTMLElement) page.append(content);
  else for (const child of content) buildDeeper(builder, page, [child]);
  page.classList.add('hidden');
  header.addEventListener('click', () => builder.host?.goLevelDown?.(entry));
}

export const submenu: BuildWidget = (parent, node, builder) => {
  buildLevelBelow(parent, builder, { title: node.text, command: node.id, content: node.children });
  return false;
};

/** A function of spreadsheets: its name inserts it, and the sign beside that opens its description. */
export const tabulofuncpanel: BuildWidget = (
  parent,
  node: WidgetNode & { functionName?: string },
  builder,
) => {
  const { text = '', functionName, children = [] } = node;
  const entry = createEntry(parent, builder);
  const header = builder.append(entry, 'div', `func-entry ui-header level-${builder.depth} ui-widget`);
  if (node.id) header.id = node.id;
  const name = builder.append(header, 'button', 'ui-header-left');
  builder.append(name, 'span', 'func-name').textContent = text;
  const info = builder.append(header, 'button', 'ui-header-right');
  info.ariaLabel = `${text}: ${_('About')}`;
  builder.append(info, 'span', 'func-info-icon');
  name.type = info.type = 'button';

  const description: ExplorableNode | undefined = children[0];
  const page = createContent(entry, text, builder);
  if (description) buildDeeper(builder, page, [description]);
  page.classList.add('hidden');
  const { host, map } = builder;
  if (!host) return false;
  info.addEventListener('click', () => {
    host.goLevelDown?.(entry);
    description?.onshow?.();
  });
  name.addEventListener('click', () => {
    if (!functionName) return;
    app.socket?.sendMessage(`completefunction name=${functionName}`);
    map.fire('closemobilewizard');
  });
  return false;
};

export function createEntry(parent: HTMLElement, builder: WidgetBuilder): HTMLElement {
  return builder.append(parent, 'div', `ui-explorable-entry level-${builder.depth}`);
}

function createHeader(entry: HTMLElement, builder: WidgetBuilder): HTMLButtonElement {
  const header = builder.append(entry, 'button', `ui-header level-${builder.depth} ui-widget`);
  header.type = 'button';
  return header;
}

export function appendArrow(parent: HTMLElement, builder: WidgetBuilder): HTMLElement {
  const arrow = builder.append(parent, 'span', 'sub-menu-arrow');
  arrow.textContent = '>';
  arrow.ariaHidden = 'true';
  return arrow;
}

/** The host shows its title above it. */
export function createContent(entry: HTMLElement, title = '', builder: WidgetBuilder): HTMLElement {
  const content = builder.append(entry, 'div', `ui-content level-${builder.depth}`);
  content.title = title;
  return content;
}

export function buildDeeper(builder: WidgetBuilder, parent: HTMLElement, nodes: readonly WidgetNode[]): void {
  builder.depth += 1;
  try {
    builder.buildTree(parent, nodes);
  } finally {
    builder.depth -= 1;
  }
}
