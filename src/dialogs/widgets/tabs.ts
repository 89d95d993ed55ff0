/*
 * Builds a strip of tab buttons with a page for each, either from the core's tab control or from a
 * node's panels. Headers, pages and names are parallel lists, so one index leads to all three. By
 * default, a click marks the header, shows its page, moves the tab stop and tells the host. The
 * strip is created outside the document and handed to the host; click listeners are added only if
 * there is one.
 */
import type { BuildWidget, WidgetBuilder } from '../builder';
import type { WidgetNode } from '../nodes';
import { cleanLabel } from '../labels';
import { findNext, makeTabStop } from './arrow-keys';
import { buildDeeper } from './explorable';

interface Tab {
  text?: string;
  /** The core counts its pages from 1. */
  id: string;
  /**
   * Becomes the page's id and, with "-tab-label" behind it, the header's.
   */
  name: string;
  /** The kinds of things that show the tab when the caret is in them, joined by "|". */
  context?: string;
}

interface TabControlNode extends WidgetNode {
  tabs?: Tab[];
  /** The id of the selected tab. */
  selected?: number | string;
}

/** Makes what a click on the tab at `index` does. */
export type CreateTabClick = (
  builder: WidgetBuilder,
  index: number,
  tabs: { headers: readonly HTMLElement[]; pages: readonly HTMLElement[]; names: readonly string[] },
) => (event?: Event) => void;

/** Shows the tab's page in place of the others. */
export const showTabOnClick: CreateTabClick =
  (builder, index, { headers, pages, names }) =>
  () => {
    headers.forEach((header, other) => {
      markTab(header, other === index);
      pages[other]?.classList.toggle('hidden', other !== index);
    });
    makeTabStop(headers, headers[index]);
    builder.host?.selectedTab?.(names[index]!);
  };

export interface TabOptions {
  createTabClick?: CreateTabClick;
  /** The title of the selected tab. */
  tooltip?: string;
}

export function buildTabs(
  parent: HTMLElement,
  node: TabControlNode,
  builder: WidgetBuilder,
  { createTabClick = showTabOnClick, tooltip = '' }: TabOptions = {},
): boolean {
  const { tabs, selected } = node;
  if (!tabs) return false;
  const { strip, content } = createStrip(parent, builder);
  if (node.id) strip.id = node.id;
  if (node.id) content.id = pagesId(node.id);
  const current = builder.map.context.context;
  const headers: HTMLElement[] = [];
  const pages: HTMLElement[] = [];
  for (const { text, id, name, context } of tabs) {
    const header = createTab(strip, `${name}-tab-label`, text, builder);
    // `selected` may be a number while ids are strings: 2 matches "2".
    const isSelected = String(selected) === id;
    markTab(header, isSelected);
    if (isSelected) header.title = tooltip;
    // A tab without a context, or with "default" in it, is shown everywhere; one with "Text|Table"
    // needs a current context such as "Table". This is settled once, while building, and hides
    // only the header.
    const isShown = !context || context.includes('default') || (current && context.includes(current));
    header.classList.toggle('hidden', !isShown);
    const page = createPage(content, header, builder);
    page.id = name;
    page.classList.toggle('hidden', !isSelected);
    headers.push(header);
    pages.push(page);
  }
  // Reads what `markTab` wrote in the loop above. If no id matched `selected`, the first tab
  // becomes the stop, though no page is shown.
  const stop = headers.find(({ ariaSelected }) => ariaSelected === 'true') ?? headers[0];
  makeTabStop(headers, stop);

  if (builder.host) {
    builder.host.setTabs?.(strip, builder);
    const names = tabs.map(({ name }) => name);
    headers.forEach((header, index) => {
      // Added before the listener that tells the core, so the default handler has already changed
      // the page when the message goes out.
      header.addEventListener('click', createTabClick(builder, index, { headers, pages, names }));
      // The callback counts from 0: id "1" gives 0. With id "0", or one that is no number, the
      // test below fails and the core isn't told.
      const pageIndex = Number(tabs[index]!.id) - 1;
      if (pageIndex >= 0)
        header.addEventListener('click', () => builder.callback('tabcontrol', 'selecttab', strip, pageIndex));
    });
  }

  const contents = node.children?.filter(({ type }) => type === 'tabpage') ?? [];
  // The core may send the page of the selected tab alone.
  const shownPages = contents.length > 1 ? pages : pages.filter((page) => !page.classList.contains('hidden'));
  // With three tabs, "2" selected and a single child, `shownPages` holds just the second page, and
  // the child lands there. Several children go to the pages in order, and those beyond the last
  // page are dropped.
  contents.forEach((child, index) => {
    const page = shownPages[index];
    if (page) builder.build(page, [child]);
  });
  return false;
}

/** The pages stand apart from their tabs, which have the id of the tab control. */
export function pagesId(tabControlId = ''): string {
  return `${tabControlId}-pages`;
}

export const tabcontrol: BuildWidget = (parent, node: TabControlNode, builder) =>
  buildTabs(parent, node, builder);

/** Shows the panels among a node's children as tabs. */
export const paneltabs: BuildWidget = (parent, node, builder) => {
  const { strip, content } = createStrip(parent, builder);
  const panels = node.children?.filter(({ hidden }) => !hidden) ?? [];
  const titles = panels.map(({ text }) => cleanLabel(text));
  const headers = titles.map((title) => createTab(strip, title, title, builder));
  const pages = panels.map((panel, index) => {
    const page = createPage(content, headers[index]!, builder);
    page.title = titles[index]!;
    // A panel's children are built one by one; a panel without a list of children is built itself.
    for (const child of panel.children ?? [panel]) buildDeeper(builder, page, [child]);
    page.classList.add('hidden');
    return page;
  });
  const { host } = builder;
  if (!host) return false;
  host.setTabs?.(strip, builder);
  headers.forEach((header, index) =>
    header.addEventListener('click', showTabOnClick(builder, index, { headers, pages, names: titles })),
  );
  // Opens the first page, as all start hidden. It has to come after the listeners are added.
  headers[0]?.click();
  return false;
};

function createStrip(
  parent: HTMLElement,
  builder: WidgetBuilder,
): { strip: HTMLElement; content: HTMLElement } {
  const content = builder.append(parent, 'div', 'ui-tabs-content ui-widget');
  // The host puts the strip where it shows tabs.
  const strip = builder.append(document.createElement('div'), 'div', 'ui-tabs ui-widget');
  strip.role = 'tablist';
  strip.addEventListener('keydown', (event) => {
    // Hidden tabs are skipped. This moves only the focus; the page changes when the focused button
    // is pressed.
    const tabs = [...strip.querySelectorAll<HTMLElement>('.ui-tab:not(.hidden)')];
    const current = tabs.find((tab) => tab === event.target);
    const next = current && findNext(event, tabs, current);
    if (!next) return;
    event.preventDefault();
    next.focus();
  });
  return { strip, content };
}

function createTab(
  strip: HTMLElement,
  id: string,
  text: string | undefined,
  builder: WidgetBuilder,
): HTMLElement {
  const tab = builder.append(strip, 'button', 'ui-tab');
  tab.type = 'button';
  tab.role = 'tab';
  tab.id = id;
  builder.append(tab, 'span', 'ui-tab-content vynlabel').textContent = cleanLabel(text);
  return tab;
}

function createPage(content: HTMLElement, tab: HTMLElement, builder: WidgetBuilder): HTMLElement {
  const page = builder.append(content, 'div', `ui-content level-${builder.depth}`);
  page.role = 'tabpanel';
  // Takes the header's text, so `createTab` has to run first.
  page.ariaLabel = tab.textContent;
  return page;
}

function markTab(tab: HTMLElement, isSelected: boolean): void {
  tab.classList.toggle('selected', isSelected);
  tab.ariaSelected = String(isSelected);
}
