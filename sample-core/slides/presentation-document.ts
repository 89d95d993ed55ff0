import { isDeepStrictEqual } from 'node:util';
import {
  type Presentation,
  readPresentation,
  type Shape,
  type Slide,
  writePresentation,
} from './presentation';

/** Which shape of which slide, both counted from 0. */
export interface ShapePlace {
  part: number;
  index: number;
}

/** A change of one shape. */
export interface ShapeChange extends ShapePlace {
  before: Shape;
  after: Shape;
  /** While one drags a shape, it changes many times. */
  drag?: object;
}

/** Whoever edits, each with an undo and a redo of their own. */
type Author = object;

/** A presentation with its history. */
export class PresentationDocument {
  private presentation: Presentation;
  private readonly histories = new WeakMap<Author, { done: ShapeChange[]; undone: ShapeChange[] }>();

  constructor(private written: string) {
    this.presentation = readPresentation(written);
  }

  get slides(): readonly Slide[] {
    return this.presentation.slides;
  }

  /** What goes into the file. */
  get json(): string {
    return this.written;
  }

  shapeAt({ part, index }: ShapePlace): Shape | undefined {
    return this.slides[part]?.shapes[index];
  }

  canUndo(author: Author): boolean {
    return this.historyOf(author).done.length > 0;
  }

  canRedo(author: Author): boolean {
    return this.historyOf(author).undone.length > 0;
  }

  /** Gives nothing when the shape is there already. All changes of a drag are taken back together. */
  change(author: Author, place: ShapePlace, after: Shape, drag?: object): ShapeChange | undefined {
    const before = this.shapeAt(place);
    if (!before || isDeepStrictEqual(before, after)) return undefined;
    const change = { ...place, before, after, drag };
    const history = this.historyOf(author);
    const last = history.done.at(-1);
    const goesOn = drag && last?.drag === drag && last.after === before;
    if (goesOn) history.done.pop();
    history.done.push(goesOn ? { ...change, before: last.before } : change);
    history.undone = [];
    return this.put(change);
  }

  undo(author: Author): ShapeChange | undefined {
    const { done, undone } = this.historyOf(author);
    return this.takeBack(done, undone);
  }

  redo(author: Author): ShapeChange | undefined {
    const { done, undone } = this.historyOf(author);
    return this.takeBack(undone, done);
  }

  /** A shape that someone else has moved since stays where it is. */
  private takeBack(from: ShapeChange[], to: ShapeChange[]): ShapeChange | undefined {
    for (let change = from.pop(); change; change = from.pop()) {
      if (this.shapeAt(change) !== change.after) continue;
      const back = { ...change, before: change.after, after: change.before };
      to.push(back);
      return this.put(back);
    }
    return undefined;
  }

  private put(change: ShapeChange): ShapeChange {
    const { part, index, after } = change;
    const slides = this.slides.map((slide, number) =>
      number === part ? { ...slide, shapes: slide.shapes.with(index, after) } : slide,
    );
    this.presentation = { ...this.presentation, slides };
    this.written = writePresentation(this.presentation);
    return change;
  }

  private historyOf(author: Author): { done: ShapeChange[]; undone: ShapeChange[] } {
    let history = this.histories.get(author);
    if (!history) this.histories.set(author, (history = { done: [], undone: [] }));
    return history;
  }
}
