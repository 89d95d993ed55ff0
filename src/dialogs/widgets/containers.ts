/*
 * Lays out child widgets in rows of tools, tables, button bars and labelled groups. Each function
 * makes its own frame of elements and hands the children back to the builder, which draws them
 * inside. What is special about a child, such as its place, its id or being the first one, decides
 * which element it goes into.
 */
import type { BuildWidget } from '../builder';
import { childAt, countColumns, countRows } from './grid-places';
import type { WidgetNode } from '../nodes';
import { cleanLabel } from '../labels';

/** A row of tools. There, command buttons show only their icons. */
export const toolbox: BuildWidget = (parent, node, builder) => {
  const element = builder.append(parent, 'div', 'toolbox');
  if (node.id) element.id = node.id;
  const children = node.children ?? [];
  // The state is written into the child nodes themselves, before they are built. An enabled
  // toolbox changes nothing, so a child that is disabled by itself stays so.
  if (node.enabled === false) for (const child of children) child.enabled = false;
  builder.withLabels('none', () => builder.build(element, children));
  return false;
};

export const grid: BuildWidget = (parent, node, builder) => {
  const table = builder.append(parent, 'table', 'ui-grid');
  table.role = 'presentation';
  if (node.id) table.id = node.id;
  // Children leave this set when they get a cell. Those left over, without a place in the table or
  // with one that another child took, get rows of their own at the end.
  const unplaced = new Set(node.children);
  const columns = countColumns([...unplaced]);
  const rows = countRows([...unplaced]);
  for (let row = 0; row < rows; row += 1) {
    const line = builder.append(table, 'tr');
    let coveredUntil = 0;
    for (let column = 0; column < columns; column += 1) {
      const cell = builder.append(line, 'td');
      const child = childAt(node.children ?? [], row, column);
      // A wide cell takes the places of those beside it.
      cell.hidden = !child && column < coveredUntil;
      if (!child) continue;
      unplaced.delete(child);
      cell.colSpan = child.width ?? 1;
      // Read back from the cell, which turns a width of 0 into 1. A child in column 0 with a width
      // of 2 gives 2, so the empty cell of column 1 is hidden.
      coveredUntil = column + cell.colSpan;
      builder.build(cell, [child]);
    }
  }
  for (const child of unplaced) builder.build(builder.append(builder.append(table, 'tr'), 'td'), [child]);
  return false;
};

/** The buttons at the end of a dialog. Help stands apart. */
export const buttonbox: BuildWidget = (parent, node: WidgetNode & { layoutstyle?: string }, builder) => {
  const box = builder.append(parent, 'div', `ui-button-box ${node.layoutstyle ?? ''}`);
  if (node.id) box.id = node.id;
  const left = builder.append(box, 'div', 'ui-button-box-left');
  const right = builder.append(box, 'div', 'ui-button-box-right');
  for (const child of node.children ?? [])
    builder.buildWidget(child.id === 'help' ? left : right, child, undefined, 'pushbutton');
  return false;
};

/** A group below its label, which is the first child. */
export const frame: BuildWidget = (parent, node, builder) => {
  const [label, ...content] = node.children ?? [];
  // A label with nothing below it would head an empty group, so such a node is built as a plain
  // container.
  if (!label || content.length === 0) return builder.widgets['container']?.(parent, node, builder) ?? true;
  const container = builder.append(parent, 'div', 'ui-frame-container');
  if (node.id) container.id = node.id;
  const header = builder.append(container, 'div', 'ui-frame');
  const text = builder.append(header, 'p', 'ui-frame-label');
  text.textContent = cleanLabel(label.text);
  if (label.id) text.id = label.id;
  // The label is written here and not built as a widget, so its id and this step have to be taken
  // care of by hand.
  builder.postProcess(header, label);
  container.role = 'group';
  container.ariaLabel = text.textContent;
  builder.build(builder.append(container, 'div', 'ui-expander-content expanded'), content);
  return false;
};
