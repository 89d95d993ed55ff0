/** Entries may be dropped on any tree of the page. */
export function startDrag({ dataTransfer }: DragEvent, row: unknown): void {
  dataTransfer?.setData('text/plain', String(row));
  for (const tree of trees()) tree.classList.add('droptarget');
}

function trees(): Iterable<Element> {
  return document.querySelectorAll('.ui-treeview');
}

export function endDrag(): void {
  for (const tree of trees()) tree.classList.remove('droptarget');
}

/** Takes the entries of any tree, but nothing else that is dragged. */
export function acceptEntries(tree: HTMLElement, onDrop: (row: string) => void): void {
  tree.addEventListener('dragover', (event) => {
    if (tree.classList.contains('droptarget')) event.preventDefault();
  });
  tree.addEventListener('drop', (event) => {
    if (!tree.classList.contains('droptarget')) return;
    event.preventDefault();
    onDrop(event.dataTransfer?.getData('text/plain') ?? '');
    endDrag();
  });
}
