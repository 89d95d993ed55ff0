import type { WidgetCallback } from '../channel/incoming-message';
import { focusable } from '../kit/tab-stops';
import type { DocumentMap } from '../map/map';
import { ElementIndex } from './element-index';
import { createCoreCallback, setupStandardButtonHandler } from './events';
import { isUnseen, parentIdSuffix, parentize, type WidgetAction, type WidgetNode } from './nodes';
import { baseSpinField, type SpinField, type SpinFieldNode } from './widgets/spin-field';
import { setHidden } from './visibility';
import { applyAction } from './widget-action';
import { commonWidgets, commonMenuItems, commonToolItems } from './widgets/table';

/**
 * Builds one type of widget into `parent`. True asks for the node's children in the same element; with false they are
 * built already, or not wanted. Widgets that consist of others take these from the builder's tables, as phones and the
 * tabbed toolbar have some of their own.
 *
 * Given `onValue`, it gets what the user enters or presses, and the builder's callback does not.
 */
export type BuildWidget = {
  // Declared as a method, so that a widget can name the fields of its own nodes.
  build(parent: HTMLElement, node: WidgetNode, builder: WidgetBuilder, onValue?: OnValue): boolean;
}['build'];

export type Nodes = readonly WidgetNode[];

interface Arrangement {
  isVertical?: boolean;
  /** Each gets a cell of its own. */
  areMany?: boolean;
}

export type OnValue = (value: string, eventType: string) => void;
export type WidgetTable = Record<string, BuildWidget | undefined>;

/** Who shows what is built. Each has the operations that its widgets need. */
export interface BuilderHost {
  /** It goes as soon as the user has chosen. */
  readonly isContextMenu?: boolean;
  /** Shows the headers of a tab control in their place. */
  setTabs?(strip: HTMLElement, builder: WidgetBuilder): void;
  selectedTab?(name: string): void;
  /** The core is about to get the user's answer to the dialog. */
  onAnswer?(builder: WidgetBuilder): void;
  /** Hides the current level and shows the entry's content. */
  goLevelDown?(entry: HTMLElement): void;
  goLevelUp?(): void;
  refreshSidebar?(delayMs?: number): void;
  /** A tool is about to ask the core for its menu. False while that is under way already. */
  awaitMenu?(command: string): boolean;
}

/** Where command buttons have their labels. Without one, it is their tooltip. */
export type LabelPlace = 'beside' | 'below' | 'none';

export interface BuilderOptions {
  map: DocumentMap;
  /** The window that events name. */
  windowId?: string | number | null;
  host?: BuilderHost;
  /** For every element that is made. */
  cssClass?: string;
  labels?: LabelPlace;
  /** Gets what the user does, in place of the core. */
  callback?: WidgetCallback;
  /**
   * There are hundreds of tools, of which few are seen at once. Whoever shows them keeps the focus in the document and
   * shows tooltips for all of them together, and draws their icons.
   */
  hasManyTools?: boolean;
}

/**
 * Turns a tree of nodes into page elements. Build into an element outside the page and insert that once. What needs a
 * size or a place in the page, such as scrolling to an entry, waits for the next display frame.
 */
export class WidgetBuilder {
  readonly map: DocumentMap;
  readonly host: BuilderHost | undefined;
  readonly callback: WidgetCallback;
  /** No callback of the owner's comes in between. */
  readonly reportsToCore: boolean;
  readonly cssClass: string;
  labels: LabelPlace;
  readonly hasManyTools: boolean;
  windowId: string | number | null;

  /** By the type of the node, by the command of a tool item, and by the id of a menu item. Subclasses change theirs. */
  readonly widgets = copyTable(commonWidgets);
  readonly toolItems = copyTable(commonToolItems);
  readonly menuItems = copyTable(commonMenuItems);

  /** How many levels of entries that open others are around what is built. */
  depth = 0;
  /** The ids of the panels that the user has folded away. */
  readonly foldedPanels = new Set<string>();

  private readonly index = new ElementIndex();

  constructor(options: BuilderOptions) {
    this.map = options.map;
    this.host = options.host;
    this.windowId = options.windowId ?? null;
    this.hasManyTools = options.hasManyTools ?? false;
    this.reportsToCore = !options.callback;
    this.callback = options.callback ?? createCoreCallback(this);
    this.cssClass = options.cssClass ?? 'mobile-wizard';
    this.labels = options.labels ?? 'below';
  }

  /** Builds widgets in an element of their own, as a dialog or panel has them. */
  buildTree(parent: HTMLElement, nodes: Nodes): void {
    this.index.during(parent, () => {
      const root = this.append(parent, 'div', 'root-container');
      this.buildNodes(this.append(root, 'div', 'vertical'), nodes);
    });
  }

  build(parent: HTMLElement, nodes: Nodes, options?: Arrangement): void {
    this.index.during(parent, () => this.buildNodes(parent, nodes, options));
  }

  /** The command buttons that `build` makes have their labels there. */
  withLabels<Result>(place: LabelPlace, build: () => Result): Result {
    const before = this.labels;
    this.labels = place;
    try {
      return build();
    } finally {
      this.labels = before;
    }
  }

  /** Where the widgets stand; phones put them below one another. */
  protected buildNodes(
    parent: HTMLElement,
    nodes: Nodes,
    { isVertical = false, areMany = false }: Arrangement = {},
  ): void {
    for (const node of nodes) {
      let cell = parent;
      if (areMany)
        cell = this.append(
          isVertical ? this.append(parent, 'div', 'row') : parent,
          'div',
          `cell of-${node.type}`,
        );
      if (node.dialogid) cell.id = node.dialogid;
      parentize(node);
      // Nobody could tell the core about these.
      if ((node.type === 'checkbox' || node.type === 'radiobutton') && !node.id) continue;
      this.buildNode(cell, node);
      this.setupResponses(parent, node);
    }
  }

  private buildNode(cell: HTMLElement, node: WidgetNode): void {
    const { type = '', children = [] } = node;
    const hasMany = children.length > 1;
    let target = cell;
    if (hasMany && this.isContainerType(type)) {
      const box = this.append(cell, 'div', 'vertical');
      if (node.id) box.id = node.id;
      target = this.append(box, 'div', rowClass(node));
    }
    if (this.buildWidget(target, node, cell))
      this.buildNodes(target, node.children ?? [], {
        isVertical: node.vertical === true,
        areMany: hasMany,
      });
  }

  /** The node itself, in the way of its type. True when its children are still to be built. */
  buildWidget(parent: HTMLElement, node: WidgetNode, cell = parent, type = node.type ?? ''): boolean {
    const widget = this.widgets[type];
    if (!widget) app.console.warn(`WiredialogBuilder: Unsupported control type: "${type}"`);
    const count = parent.childNodes.length;
    try {
      const wantsChildren = widget?.(parent, node, this) ?? true;
      if (widget) this.postProcess(cell, node);
      return wantsChildren;
    } catch (error) {
      // Whatever is odd about it, the rest of the window can be used.
      app.console.error(`The widget "${node.id}" of the type "${type}" can't be built:`, error);
      for (const part of [...parent.childNodes].slice(count)) part.remove();
      return false;
    }
  }

  protected setupResponses(parent: HTMLElement, { type = '', responses }: WidgetNode): void {
    if (!responses || !dialogTypes.has(type)) return;
    this.index.whenBuilt((find) => {
      for (const { id, response } of responses) {
        const button = find(parent, id);
        if (button) this.setupResponse(button, response);
      }
    });
  }

  /** Lets a button answer its dialog. */
  protected setupResponse(button: HTMLElement, response: number | string): void {
    setupStandardButtonHandler(button, response, this);
  }

  /** Types that may have several children, but no box around them. */
  isContainerType(type: string): boolean {
    return !['buttonbox', 'treelistbox', 'iconview', 'combobox'].includes(type);
  }

  /** Hides the node's element if it is to be hidden, and lets the keyboard reach it. */
  postProcess(parent: HTMLElement, node: WidgetNode): void {
    const { id, type = '' } = node;
    const isHidden = isUnseen(node);
    // Most widgets of a large dialog need neither, and looking for them all takes time.
    if (!id || (!isHidden && settledTypes.has(type))) return;
    this.index.whenBuilt((find) => {
      const element = find(parent, id);
      const widget = element ?? (parent.id === id ? parent : undefined);
      if (widget && isHidden) setHidden(widget, true);
      if (element && !settledTypes.has(type) && !canBeReached(element)) element.tabIndex = 0;
    });
  }

  /** Does to a widget in `container` what the core asks for. */
  executeAction(container: HTMLElement, action: WidgetAction): void {
    applyAction(container, action);
  }

  /** A new element whose class tells in which part of the tree it is: the nearest id goes behind its last class. */
  createIdentifiable<Tag extends keyof HTMLElementTagNameMap>(
    tag: Tag,
    className: string,
    parent: HTMLElement,
    node: WidgetNode,
  ): HTMLElementTagNameMap[Tag] {
    const element = document.createElement(tag);
    element.className = className + parentIdSuffix(node);
    parent.append(element);
    return element;
  }

  /** What all number fields are made from; phones have one of their own. */
  baseSpinField(parent: HTMLElement, node: SpinFieldNode, onValue?: OnValue): SpinField {
    return baseSpinField(parent, node, this, onValue);
  }

  /** A new element that carries the builder's class beside its own. */
  append<Tag extends keyof HTMLElementTagNameMap>(
    parent: HTMLElement,
    tag: Tag,
    className = '',
  ): HTMLElementTagNameMap[Tag] {
    const element = document.createElement(tag);
    element.className = `${className} ${this.cssClass}`.trim();
    parent.append(element);
    return element;
  }

  /** The id, with a number behind it if an element of the page or of what is being built has it already. */
  makeIdUnique(id: string): string {
    return this.index.makeUnique(id);
  }
}

function rowClass({ vertical, children }: WidgetNode): string {
  if (vertical) return 'row has-rows';
  return children?.some(isBlock) ? 'row has-blocks' : 'row';
}

/** Tells whether the node is often taller than what stands beside it in a row. */
function isBlock({ type = '', vertical, children = [] }: WidgetNode): boolean {
  return type === 'frame' || type === 'treelistbox' || (vertical === true && children.length > 1);
}

const dialogTypes = new Set(['dialog', 'messagebox', 'modelessdialog', 'mobilewizard']);

/** The keyboard goes past what only holds or shows something, and stops at the browser's own controls anyway. */
const settledTypes = new Set(
  (
    'container dialog messagebox modelessdialog window control tabpage mainmenu alignment borderwindow deck grid ' +
    'toolbox buttonbox frame panel expander scrollwindow tabcontrol paneltabs fixedtext htmlcontrol image separator ' +
    'spinner spinnerimg edit checkbox radiobutton listbox pushbutton okbutton'
  ).split(' '),
);

function canBeReached(element: HTMLElement): boolean {
  return element.matches(focusable) || element.querySelector(focusable) !== null;
}

/** The types come from the core, and one may be called "constructor". */
function copyTable(table: WidgetTable): WidgetTable {
  return Object.assign(Object.create(null), table);
}
