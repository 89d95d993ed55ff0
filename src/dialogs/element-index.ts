type FindElement = (scope: HTMLElement, id: string) => HTMLElement | undefined;

/**
 * Finds the elements of what is being built by their ids. That waits until all is there, so that even the largest
 * dialog is searched only once.
 */
export class ElementIndex {
  private depth = 0;
  private tasks: ((find: FindElement) => void)[] = [];
  /** The ids that were given out during this build, whose elements are not in the page yet. */
  private readonly givenIds = new Set<string>();

  during(root: HTMLElement, build: () => void): void {
    this.depth += 1;
    try {
      build();
    } finally {
      this.depth -= 1;
      if (this.depth === 0) this.finish(root);
    }
  }

  whenBuilt(task: (find: FindElement) => void): void {
    if (this.depth > 0) this.tasks.push(task);
    else task(findById);
  }

  makeUnique(id: string): string {
    let unique = id;
    for (let count = 1; this.isTaken(unique); count += 1) unique = `${id}${count}`;
    if (this.depth > 0) this.givenIds.add(unique);
    return unique;
  }

  private isTaken(id: string): boolean {
    return this.givenIds.has(id) || document.getElementById(id) !== null;
  }

  private finish(root: HTMLElement): void {
    this.givenIds.clear();
    if (this.tasks.length === 0) return;
    const elements = new Map<string, HTMLElement[]>();
    for (const element of root.querySelectorAll<HTMLElement>('[id]')) {
      const sameId = elements.get(element.id);
      if (sameId) sameId.push(element);
      else elements.set(element.id, [element]);
    }
    const find: FindElement = (scope, id) =>
      // Some widgets keep a part of theirs elsewhere until it opens.
      root.contains(scope)
        ? elements.get(id)?.find((element) => element !== scope && scope.contains(element))
        : findById(scope, id);
    const { tasks } = this;
    this.tasks = [];
    for (const task of tasks) task(find);
  }
}

/** The first element inside `scope` with this id, which may hold anything. */
export function findById(scope: HTMLElement, id: string): HTMLElement | undefined {
  return (id && scope.querySelector<HTMLElement>(`#${CSS.escape(id)}`)) || undefined;
}
