/*
 * Shows entries, nested through their children, as a tree for mouse and keyboard, and reports what
 * the user does with it as "treeview" events through the builder's callback. A node with headers
 * goes to the list view instead. The constructor builds the rows from the top down, puts the tab
 * stop on the first selected one, or else on the first, and listens only if the tree is enabled.
 * The listeners sit on the root and find their entry through one map keyed by row element, so that
 * mouse and keys end in the same methods.
 */
import type { BuildWidget, WidgetBuilder } from '../builder';
import type { WidgetNode } from '../nodes';
import { findNext, makeTabStop, openAt } from './arrow-keys';
import { collapseByUser, holdsSelected, setCollapsed } from './branches';
import { nameField } from './field-name';
import { buildListView } from './list-view';
import { acceptEntries, endDrag, startDrag } from './tree-drag';

export interface TreeEntry {
  text?: string;
  /** Names the entry in events. */
  row?: number | string;
  children?: TreeEntry[];
  /** Entries with a state can be ticked, and nothing else. */
  state?: boolean | string | number | null;
  selected?: boolean;
  /** The core sends the children when the entry opens. */
  ondemand?: boolean;
  columns?: { text?: string }[];
}

export interface TreeNode extends WidgetNode {
  headers?: { text?: string }[];
  entries?: TreeEntry[];
  /** One click selects an entry and does what it is for. */
  singleclickactivate?: boolean;
}

export const treelistbox: BuildWidget = (parent, node: TreeNode, builder) => {
  const root = node.headers?.length
    ? buildListView(parent, node, builder)
    : new Tree(parent, node, builder).root;
  if (node.id) root.id = node.id;
  root.classList.toggle('disabled', node.enabled === false);
  root.classList.toggle('empty', !node.entries?.length);
  return false;
};

/** What is shown of an entry. */
interface Row {
  entry: TreeEntry;
  row: HTMLElement;
  text: HTMLElement;
  checkbox?: HTMLInputElement;
  parent?: Row;
}

class Tree {
  readonly root: HTMLElement;
  /**
   * In the order of the page, as each row is put in before its children are built. The arrow keys
   * rely on this order.
   */
  private readonly rows = new Map<Element, Row>();
  private readonly isEnabled: boolean;

  constructor(
    parent: HTMLElement,
    private readonly node: TreeNode,
    private readonly builder: WidgetBuilder,
  ) {
    this.isEnabled = node.enabled !== false;
    this.root = builder.append(parent, 'div', 'ui-treeview');
    const body = builder.append(this.root, 'div', 'ui-treeview-body');
    if (node.entries?.length) {
      const list = builder.append(body, 'ul');
      list.role = 'tree';
      nameField(list, _('Choose from a list'));
      for (const entry of node.entries) this.addEntry(list, entry);
      const texts = [...this.rows.values()].map(({ text }) => text);
      const selected = texts.find(({ ariaSelected }) => ariaSelected === 'true');
      makeTabStop(texts, selected ?? texts[0]);
      openAt(this.root, selected);
    }
    if (this.isEnabled) this.listen();
  }

  private addEntry(list: HTMLElement, entry: TreeEntry, parent?: Row): void {
    // This entry only says that there is something to come.
    if (entry.text === '<dummy>') return;
    const { builder } = this;
    const item = builder.append(list, 'li');
    item.role = 'none';
    item.draggable = this.isInteractive(entry);
    // An empty list of children also makes an entry expandable, as does one that holds nothing but
    // the dummy.
    const kind = entry.children ? 'ui-treeview-expandable' : 'ui-treeview-notexpandable';
    const row = builder.append(item, 'div', `ui-treeview-entry ${kind}`);
    builder.append(row, 'div', 'ui-treeview-expander');
    const checkbox = entry.state ? this.addCheckbox(row, entry) : undefined;
    const text = builder.append(row, 'span', 'ui-treeview-cell');
    text.textContent = entry.text ?? '';
    text.role = 'treeitem';
    text.ariaLevel = String(levelOf(parent));
    if (checkbox) text.ariaChecked = String(checkbox.checked);
    const shown: Row = { entry, row, text, checkbox, parent };
    this.rows.set(row, shown);
    if (entry.selected === true) markSelected(shown, true);
    if (!entry.children) return;
    const children = builder.append(item, 'ul');
    children.role = 'none';
    for (const child of entry.children) this.addEntry(children, child, shown);
    // Comes last, when the children and their selection are in place. An entry whose children come
    // on demand starts closed, unless a selected one would be hidden by that.
    setCollapsed(row, entry.ondemand === true && !holdsSelected(row));
  }

  private addCheckbox(row: HTMLElement, { state }: TreeEntry): HTMLInputElement {
    const checkbox = this.builder.append(row, 'input', 'ui-treeview-checkbox');
    checkbox.type = 'checkbox';
    // Takes both true and "true" as ticked. The string "false" gives a box without a tick.
    checkbox.checked = String(state) === 'true';
    checkbox.disabled = !this.isEnabled;
    // The entry speaks for it, and the space bar ticks it there.
    checkbox.tabIndex = -1;
    checkbox.ariaHidden = 'true';
    return checkbox;
  }

  /** Only these can be selected, opened and dragged. */
  private isInteractive({ state }: TreeEntry): boolean {
    return this.isEnabled && (state ?? null) === null;
  }

  private listen(): void {
    const { root } = this;
    root.addEventListener('click', this.onClick);
    root.addEventListener('dblclick', this.onDoubleClick);
    root.addEventListener('change', this.onChange);
    root.addEventListener('keydown', this.onKeyDown);
    root.addEventListener('dragstart', this.onDragStart);
    root.addEventListener('dragend', endDrag);
    // The tree that is dropped on reports this, with the row of the entry that was dragged,
    // perhaps from another tree. That row has passed through the drag data and is a string by now:
    // 3 arrives as "3".
    acceptEntries(root, (row) => this.report('dragend', row));
  }

  private report(eventType: string, data: unknown): void {
    this.builder.callback('treeview', eventType, this.node, data);
  }

  private rowAt(target: EventTarget | null): Row | undefined {
    const row = target instanceof Element ? target.closest('.ui-treeview-entry') : null;
    return row ? this.rows.get(row) : undefined;
  }

  private readonly onClick = ({ target }: MouseEvent): void => {
    const row = this.rowAt(target);
    if (!row || !(target instanceof Element)) return;
    if (target === row.text) this.select(row);
    else if (target.matches('.ui-treeview-expander') && row.entry.children) this.toggle(row);
  };

  private readonly onDoubleClick = ({ target }: MouseEvent): void => {
    const row = this.rowAt(target);
    // Both clicks of a double click have already gone through select by now. With
    // singleclickactivate they have activated the entry too, so it must not happen once more here.
    if (row && target === row.text && !this.node.singleclickactivate) this.activate(row);
  };

  private readonly onChange = ({ target }: Event): void => {
    const row = this.rowAt(target);
    if (!row?.checkbox) return;
    const { checked } = row.checkbox;
    row.text.ariaChecked = String(checked);
    this.report('change', { row: row.entry.row, value: checked });
  };

  /**
   * Focus moves for every entry. One with a checkbox gets a click on it, whose change event
   * bubbles to the root and is reported there, and it ends at that. For others, the selection
   * moves to this row alone before it is reported, and "activate" follows "select".
   */
  private select(row: Row): void {
    this.focus(row.text);
    row.checkbox?.click();
    if (!this.isInteractive(row.entry)) return;
    for (const other of this.rows.values()) markSelected(other, other === row);
    this.report('select', row.entry.row);
    if (this.node.singleclickactivate) this.report('activate', row.entry.row);
  }

  private activate({ entry }: Row): void {
    if (this.isInteractive(entry)) this.report('activate', entry.row);
  }

  /**
   * For children on demand, "expand" is reported each time that the entry opens, not just the
   * first time, and before the row itself changes. Closing reports nothing from here.
   */
  private toggle(row: Row): void {
    const isCollapsed = row.row.classList.contains('collapsed');
    if (isCollapsed && row.entry.ondemand) this.report('expand', row.entry.row);
    collapseByUser(row.row, !isCollapsed);
  }

  private focus(text: HTMLElement): void {
    makeTabStop(
      [...this.rows.values()].map((row) => row.text),
      text,
    );
    text.focus();
  }

  private readonly onKeyDown = (event: KeyboardEvent): void => {
    const row = this.rowAt(event.target);
    if (row && event.target === row.text && this.handleKey(event, row)) event.preventDefault();
  };

  private handleKey(event: KeyboardEvent, row: Row): boolean {
    const { text, checkbox, entry } = row;
    const isRightToLeft = getComputedStyle(text).direction === 'rtl';
    switch (event.key) {
      case 'Enter':
      case ' ': {
        if (checkbox) {
          // Enter is for the button that ends the dialog: it must not take back what was just ticked.
          if (event.key === ' ') checkbox.click();
          return event.key === ' ';
        }
        // As with the mouse, the second time does what the entry is for.
        const wasSelected = row.row.classList.contains('selected');
        // The class had to be read before this call, which sets it. Otherwise the first press
        // would already count as the second and activate the entry.
        this.select(row);
        if (wasSelected && !this.node.singleclickactivate) this.activate(row);
        return true;
      }
      case 'ArrowRight':
      case 'ArrowLeft': {
        // Right opens and left closes, and the other way round in text from right to left: there,
        // ArrowLeft gives false !== true, so it opens.
        const opens = (event.key === 'ArrowRight') !== isRightToLeft;
        const isOpen = Boolean(entry.children) && !row.row.classList.contains('collapsed');
        // Toggles only where the key asks for a change. A closing key on an entry that is closed
        // or has no children goes to its parent instead. An opening key on an open entry does
        // nothing, but still counts as handled, so that the page doesn't scroll.
        if (entry.children && opens !== isOpen) this.toggle(row);
        else if (!opens && row.parent) this.focus(row.parent.text);
        return true;
      }
      default: {
        // Asked anew for each key, since opening and closing change which entries can be reached.
        // Those that are not rendered are left out, so the focus can't land on one of them.
        const shown = [...this.rows.values()]
          .map((other) => other.text)
          .filter((other) => other.checkVisibility());
        const next = findNext(event, shown, text);
        if (next) this.focus(next);
        return next !== undefined;
      }
    }
  }

  private readonly onDragStart = (event: DragEvent): void => {
    const item = event.target instanceof Element ? event.target.closest('li') : null;
    // The item is what gets dragged, and its first child is its row. The closest item is the
    // innermost one, so dragging a child doesn't report its parent.
    const row = this.rowAt(item?.firstElementChild ?? null);
    if (!row) return;
    startDrag(event, row.entry.row);
    this.report('dragstart', row.entry.row);
  };
}

/**
 * Counts from 1: below a parent at level 2, an entry is at level 3. The parent's text must have
 * its level before its children are added.
 */
function levelOf(parent: Row | undefined): number {
  return parent ? Number(parent.text.ariaLevel) + 1 : 1;
}

function markSelected({ row, text }: Row, isSelected: boolean): void {
  row.classList.toggle('selected', isSelected);
  text.ariaSelected = String(isSelected);
}
