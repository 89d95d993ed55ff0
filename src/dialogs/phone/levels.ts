/** A level that the user has opened. */
export interface OpenLevel {
  id: string;
  title: string;
  /** How far the level before it was scrolled. */
  scrollTop: number;
}

interface ShownLevel extends OpenLevel {
  content: HTMLElement;
}

/**
 * Shows one level of nested entries at a time. An entry has the class "ui-explorable-entry" and holds the row that opens
 * it and its content, "ui-content". Nothing but classes tell what is in sight, so what is hidden for reasons of its own
 * stays hidden.
 */
export class Levels {
  private readonly open: ShownLevel[] = [];

  /** Holds the entries, and scrolls. */
  constructor(private readonly root: HTMLElement) {}

  get depth(): number {
    return this.open.length;
  }

  /** Undefined at the top. */
  get title(): string | undefined {
    return this.open.at(-1)?.title;
  }

  /** What is in sight. */
  get current(): HTMLElement {
    return this.open.at(-1)?.content ?? this.root;
  }

  /** The levels from the outermost on, to come back to them in a tree that was built anew. */
  get path(): OpenLevel[] {
    return this.open.map(({ id, title, scrollTop }) => ({ id, title, scrollTop }));
  }

  enter(entry: HTMLElement): void {
    const content = contentOf(entry);
    if (!content) return;
    // Some contents are only built now.
    content.dispatchEvent(new Event('levelopen'));
    this.open.push({ id: entry.id, title: titleOf(entry), scrollTop: this.root.scrollTop, content });
    this.mark();
    this.root.scrollTop = 0;
    // Of a long list, one wants to see what is chosen.
    const chosen = content.querySelector(':scope > .ui-combobox-text.selected');
    chosen?.scrollIntoView({ block: 'center' });
  }

  /** False at the top, where there is nothing to leave. */
  leave(): boolean {
    const left = this.open.pop();
    if (!left) return false;
    this.mark();
    this.root.scrollTop = left.scrollTop;
    return true;
  }

  leaveAll(): void {
    this.open.length = 0;
    this.mark();
  }

  /** As far as these levels are still there; true when all of them are. */
  goTo(path: readonly OpenLevel[]): boolean {
    this.leaveAll();
    return path.every((level) => {
      const entry = findEntry(this.current, level);
      if (!entry) return false;
      this.enter(entry);
      this.open.at(-1)!.scrollTop = level.scrollTop;
      return true;
    });
  }

  /** The style sheet hides what is beside the way to the current level. */
  private mark(): void {
    for (const element of [this.root, ...this.root.querySelectorAll('.is-way, .is-level')])
      element.classList.remove('is-way', 'is-level');
    const content = this.open.at(-1)?.content;
    if (!content) return;
    content.classList.add('is-level');
    let box: HTMLElement | null = content;
    while (box && box !== this.root) {
      box = box.parentElement;
      box?.classList.add('is-way');
    }
  }
}

function contentOf(entry: HTMLElement): HTMLElement | null {
  return entry.querySelector<HTMLElement>(':scope > .ui-content');
}

/** Of lists that have a label above them, the row tells only what is chosen. */
function titleOf(entry: HTMLElement): string {
  const label = entry.previousElementSibling;
  return (label?.matches('.ui-text') && label.textContent) || contentOf(entry)?.title || '';
}

/** Titles may tell the current value, and ids may be missing or repeat. */
function findEntry(within: HTMLElement, { id, title }: OpenLevel): HTMLElement | undefined {
  const entries = [...within.querySelectorAll<HTMLElement>('.ui-explorable-entry')];
  const hasTitle = (entry: HTMLElement): boolean => titleOf(entry) === title;
  return (
    entries.find((entry) => entry.id === id && hasTitle(entry)) ??
    entries.find((entry) => (id ? entry.id === id : hasTitle(entry)))
  );
}
