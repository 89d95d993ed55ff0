/** Marks what is dragged as a tab of this very page. Files, texts and tabs of other documents are no sheets of ours. */
const dragType = `application/x-sheet-tab-${Math.random().toString(36).slice(2)}`;
const dropClass = 'tab-dropsite';
/** So near to an end, the row scrolls on below the dragged tab. */
const edgePixels = 40;
const scrollStepPixels = 12;

export function makeDraggable(tab: HTMLElement, onStart: () => void): void {
  tab.addEventListener('dragstart', ({ dataTransfer }) => {
    if (!dataTransfer) return;
    dataTransfer.effectAllowed = 'move';
    // Some browsers drag nothing that has no data.
    dataTransfer.setData(dragType, tab.id);
    onStart();
  });
}

export function allowDrops(element: HTMLElement, onDrop: () => void): void {
  const isTab = ({ dataTransfer }: DragEvent): boolean => dataTransfer?.types.includes(dragType) ?? false;
  const unmark = (): void => element.classList.remove(dropClass);
  element.addEventListener('dragover', (event) => {
    if (!isTab(event)) return;
    event.preventDefault();
    event.dataTransfer!.dropEffect = 'move';
    element.classList.add(dropClass);
    scrollAtEdge(element.parentElement, event.clientX);
  });
  element.addEventListener('dragleave', unmark);
  element.addEventListener('dragend', unmark);
  element.addEventListener('drop', (event) => {
    if (!isTab(event)) return;
    event.preventDefault();
    event.stopPropagation();
    unmark();
    onDrop();
  });
}

function scrollAtEdge(row: HTMLElement | null, x: number): void {
  if (!row) return;
  const { left, right } = row.getBoundingClientRect();
  if (x < left + edgePixels) row.scrollLeft -= scrollStepPixels;
  else if (x > right - edgePixels) row.scrollLeft += scrollStepPixels;
}
