import type { Sheet } from './sheet';
import { adapt, carryOut, reverse, type Step } from './steps';

/** Whoever edits, each with an undo and a redo of their own. */
export type Author = object;

interface Stacks {
  done: Step[][];
  undone: Step[][];
  /** What the last edit belongs to. */
  drag?: object;
}

/** What everybody has done. An undo takes back only one's own last edit, wherever others have moved it. */
export class History {
  private readonly byAuthor = new Map<Author, Stacks>();

  constructor(private readonly sheets: Sheet[]) {}

  canUndo(author: Author): boolean {
    return (this.byAuthor.get(author)?.done.length ?? 0) > 0;
  }

  canRedo(author: Author): boolean {
    return (this.byAuthor.get(author)?.undone.length ?? 0) > 0;
  }

  /** Steps that were done in one go, or within one drag, are undone in one go. */
  remember(author: Author, steps: Step[], drag?: object): void {
    if (steps.length === 0) return;
    const stacks = this.stacksOf(author);
    const last = stacks.done.at(-1);
    if (drag && stacks.drag === drag && last) last.push(...steps);
    else stacks.done.push([...steps]);
    stacks.drag = drag;
    stacks.undone.length = 0;
  }

  /** Carries out a step. Whoever calls this remembers what it returns. */
  carryOut(step: Step): Step | undefined {
    const done = carryOut(step, this.sheets);
    if (done?.kind === 'insert' || done?.kind === 'remove')
      for (const stacks of this.byAuthor.values())
        for (const name of ['done', 'undone'] as const)
          stacks[name] = stacks[name].map((edit) => edit.map((other) => adapt(other, done)));
    return done;
  }

  undo(author: Author): Step[] {
    const stacks = this.stacksOf(author);
    return this.takeBack(stacks.done, (edit) => stacks.undone.push(edit));
  }

  redo(author: Author): Step[] {
    const stacks = this.stacksOf(author);
    return this.takeBack(stacks.undone, (edit) => stacks.done.push(edit));
  }

  /** Goes on to the edit before when others have left nothing of the last one. */
  private takeBack(from: Step[][], keep: (edit: Step[]) => void): Step[] {
    for (let edit = from.pop(); edit; edit = from.pop()) {
      const steps = edit
        .toReversed()
        .map((step) => this.carryOut(reverse(step)))
        .filter((step) => step !== undefined);
      if (steps.length === 0) continue;
      keep(steps);
      return steps;
    }
    return [];
  }

  private stacksOf(author: Author): Stacks {
    let stacks = this.byAuthor.get(author);
    if (!stacks) {
      stacks = { done: [], undone: [] };
      this.byAuthor.set(author, stacks);
    }
    return stacks;
  }
}
