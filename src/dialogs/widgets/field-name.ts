const labels = '.ui-text, .ui-frame-label, .ui-expander-label';
/** The text before these is about something else. */
const borders = '.ui-frame-container, .ui-expander-container, .ui-tabs-content, .root-container, .ui-content';

/**
 * Names a field for screen readers by the text that stands before it, as fields come without a label of their own. The
 * heading of its group says less than `ownName`, where there is one.
 */
export function nameField(field: HTMLElement, fallback = '', ownName = ''): void {
  // What is built now is in the page by then, also when it takes the place of an older widget.
  queueMicrotask(() => {
    const label = findLabel(field);
    const text = label?.textContent.trim().replace(/:$/, '');
    const name = (label?.matches('.ui-text') && text) || ownName || text || fallback;
    if (name) field.ariaLabel = name;
  });
}

function findLabel(field: HTMLElement): Element | undefined {
  for (let box: Element | null = field; box; box = box.parentElement) {
    for (let before = box.previousElementSibling; before; before = before.previousElementSibling) {
      const label = lastLabelIn(before);
      if (label) return label;
    }
    const label = box instanceof HTMLTableCellElement && lastLabelIn(cellAbove(box));
    if (label) return label;
    if (box.matches(borders)) return undefined;
  }
  return undefined;
}

function lastLabelIn(element: Element | undefined): Element | undefined {
  return element?.matches(labels) ? element : [...(element?.querySelectorAll(labels) ?? [])].at(-1);
}

function cellAbove(cell: HTMLTableCellElement): Element | undefined {
  const row = cell.parentElement?.previousElementSibling;
  return row instanceof HTMLTableRowElement ? row.cells[cell.cellIndex] : undefined;
}
