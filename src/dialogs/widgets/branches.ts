import { makeTabStop } from './arrow-keys';

/**
 * Trees come anew whenever something in them changes. Each branch stays as the user has left it, but what the core selects
 * is in sight.
 */
export function keepBranches(old: HTMLElement, anew: HTMLElement): void {
  const branches = branchesIn(anew);
  for (const [path, row] of branchesIn(old)) {
    const branch = branches.get(path);
    const { isCollapsed } = row.dataset;
    if (!branch || !isCollapsed) continue;
    branch.dataset.isCollapsed = isCollapsed;
    // One that has yet to come opens then. Until that, a click asks for it again.
    const isEmpty = !branch.nextElementSibling?.hasChildNodes();
    if (!isEmpty) setCollapsed(branch, isCollapsed === 'true' && !holdsSelected(branch));
  }
}

export function holdsSelected(branch: HTMLElement): boolean {
  return Boolean(branch.nextElementSibling?.querySelector('[aria-selected=true]'));
}

export function collapseByUser(row: HTMLElement, isCollapsed: boolean): void {
  row.dataset.isCollapsed = String(isCollapsed);
  setCollapsed(row, isCollapsed);
  const text = row.querySelector<HTMLElement>('[role=treeitem]')!;
  const hiddenStop = row.nextElementSibling?.querySelector<HTMLElement>('[role=treeitem][tabindex="0"]');
  if (isCollapsed && hiddenStop) makeTabStop([hiddenStop, text], text);
}

export function setCollapsed(row: HTMLElement, isCollapsed: boolean): void {
  row.classList.toggle('collapsed', isCollapsed);
  row.querySelector('[role=treeitem]')!.ariaExpanded = String(!isCollapsed);
}

/** By their texts and those of the branches around them, since rows are counted anew when a branch comes. */
function branchesIn(container: HTMLElement): Map<string, HTMLElement> {
  const branches = new Map<string, HTMLElement>();
  for (const row of container.querySelectorAll<HTMLElement>('.ui-treeview-expandable')) {
    const path = [row.closest('.ui-treeview')?.id];
    for (let item = row.closest('li'); item; item = item.parentElement!.closest('li'))
      path.push(item.querySelector('[role=treeitem]')!.textContent);
    let key = JSON.stringify(path);
    while (branches.has(key)) key += ' again';
    branches.set(key, row);
  }
  return branches;
}
