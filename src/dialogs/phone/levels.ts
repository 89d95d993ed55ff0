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

  constructor(
    /** Holds the entries, and scrolls. */
    private readonly root: HTMLElement,
    /** Called whenever another level is in sight, or the same one built anew. */
    private readonly onChange: () => void,
  ) {}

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
    if (!this.add(entry, this.root.scrollTop)) return;
    this.show();
    this.root.scrollTop = 0;
    // Of a long list, one wants to see what is chosen.
    const chosen = this.current.querySelector(':scope > .ui-combobox-text.selected');
    chosen?.scrollIntoView({ block: 'center' });
  }

  /** False at the top, where there is nothing to leave. */
  leave(): boolean {
    const left = this.open.pop();
    if (!left) return false;
    this.show();
    this.root.scrollTop = left.scrollTop;
    return true;
  }

  leaveAll(): void {
    if (this.open.length > 0) this.goTo([]);
  }

  /** As far as these levels are still there; true when all of them are. */
  goTo(path: readonly OpenLevel[]): boolean {
    this.open.length = 0;
    const isThere = path.every((level) => {
      const entry = findEntry(this.current, level);
      return entry !== undefined && this.add(entry, level.scrollTop);
    });
    this.show();
    return isThere;
  }

  private add(entry: HTMLElement, scrollTop: number): boolean {
    const content = contentOf(entry);
    if (!content) return false;
    // Some contents are only built now.
    content.dispatchEvent(new Event('levelopen'));
    this.open.push({ id: entry.id, title: titleOf(entry), scrollTop, content });
    return true;
  }

  private show(): void {
    this.mark();
    this.onChange();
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

/** Some rows tell only what is chosen, and a label above them what that is. */
function titleOf(entry: HTMLElement): string {
  const label = entry.matches('.tells-value') ? entry.previousElementSibling : null;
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
