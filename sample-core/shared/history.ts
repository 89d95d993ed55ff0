import { getOrCreate } from './get-or-create';

/** Whoever edits, each with an undo and a redo of their own. */
export type Author = object;

/** What was done in one go. All that belongs to one drag, or to one word that is written, is taken back together. */
interface Edit<Step> {
  steps: Step[];
  drag?: object;
}

interface Stacks<Step> {
  done: Edit<Step>[];
  undone: Edit<Step>[];
}

/** What everybody has done to a document. An undo takes back one's own last edit, and leaves what others did. */
export abstract class History<Step> {
  private readonly byAuthor = new Map<Author, Stacks<Step>>();

  protected abstract reverse(step: Step): Step;

  /** Gives the step as it can be undone; undefined when others have left nothing of it to do. */
  abstract carryOut(step: Step): Step | undefined;

  canUndo(author: Author): boolean {
    return this.stacksOf(author).done.length > 0;
  }

  canRedo(author: Author): boolean {
    return this.stacksOf(author).undone.length > 0;
  }

  protected remember(author: Author, steps: readonly Step[], drag?: object): void {
    if (steps.length === 0) return;
    const stacks = this.stacksOf(author);
    const last = stacks.done.at(-1);
    if (drag && last?.drag === drag) last.steps.push(...steps);
    else stacks.done.push({ steps: [...steps], drag });
    stacks.undone = [];
  }

  /** Only this author can still take back what was done so far. */
  protected forgetOthers(author: Author): void {
    for (const other of this.byAuthor.keys()) if (other !== author) this.byAuthor.delete(other);
  }

  undo(author: Author): Step[] {
    const { done, undone } = this.stacksOf(author);
    return this.takeBack(done, undone);
  }

  redo(author: Author): Step[] {
    const { done, undone } = this.stacksOf(author);
    return this.takeBack(undone, done);
  }

  /** Goes on to the edit before when others have left nothing of the last one. */
  private takeBack(from: Edit<Step>[], to: Edit<Step>[]): Step[] {
    for (let edit = from.pop(); edit; edit = from.pop()) {
      const steps = edit.steps
        .toReversed()
        .map((step) => this.carryOut(this.reverse(step)))
        .filter((step) => step !== undefined);
      if (steps.length === 0) continue;
      to.push({ steps });
      return steps;
    }
    return [];
  }

  private stacksOf(author: Author): Stacks<Step> {
    return getOrCreate(this.byAuthor, author, () => ({ done: [], undone: [] }));
  }
}
