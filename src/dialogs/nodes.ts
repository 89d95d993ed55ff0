/**
 * A widget as the core describes it, or as we do for dialogs of our own. Fields that only one type of widget has are
 * named where that widget is built.
 */
export interface WidgetNode {
  /** Names the widget's element, its events and its updates. Several nodes of a tree may share one. */
  id?: string;
  type?: string;
  jsontype?: string;
  action?: string;
  /** A label may hold "~" before its access key and end in "...". */
  text?: string;
  enabled?: boolean;
  /** Some cores write it as a text. In a few places, only the truth value means that the widget doesn't count. */
  visible?: boolean | 'true' | 'false';
  hidden?: boolean;
  /** The children stand below one another, not side by side. */
  vertical?: boolean;
  children?: WidgetNode[];
  /** An office command such as ".vyn:Bold". */
  command?: string;
  /** For the element around the widget. */
  dialogid?: string;
  /** The buttons that answer a dialog. */
  responses?: { id: string; response: number | string }[];
  /** The builder links every node to the one around it, so a built tree can't be written as JSON. */
  parent?: WidgetNode;
  [field: string]: unknown;
}

/** Changes something that is already shown: `control` takes the place of a widget, `data` is done to one. */
export interface WidgetChange extends WidgetNode {
  control?: WidgetNode;
  data?: WidgetAction;
}

export interface WidgetAction {
  control_id?: string;
  control?: WidgetNode;
  action_type?: string;
  /** Which entry to select. */
  position?: number;
  text?: string;
  /** What is selected in the text, as "start;end". */
  selection?: string;
}

/** The core may still show it later. */
export function isUnseen({ visible }: WidgetNode): boolean {
  return String(visible) === 'false';
}

/** The first node, the tree's own before its children's, that fits. */
export function findNode(
  node: WidgetNode,
  fits: (node: WidgetNode) => boolean | undefined,
): WidgetNode | undefined {
  if (fits(node)) return node;
  for (const child of node.children ?? []) {
    const found = findNode(child, fits);
    if (found) return found;
  }
  return undefined;
}

/** A tree that is linked already stays as it is. */
export function parentize(node: WidgetNode, parent?: WidgetNode): void {
  if (node.parent) return;
  for (const child of node.children ?? []) parentize(child, node);
  if (parent) node.parent = parent;
}

/** "-" and the id of the node, or of the nearest one around it that has one. */
export function parentIdSuffix(node: WidgetNode): string {
  let owner: WidgetNode | undefined = node;
  while (owner && !owner.id) owner = owner.parent;
  return owner ? `-${owner.id}` : '';
}
