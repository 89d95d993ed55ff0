import { createHash } from 'node:crypto';
import { idOf } from './identities';
import {
  type Presentation,
  readPresentation,
  type Shape,
  type Size,
  type Slide,
  slideSize,
  writePresentation,
} from './presentation';
import { carryOut, changedFields, reverse, spotAt, type Step } from './steps';

/** Which shape of which slide, both counted from 0. */
export interface ShapePlace {
  part: number;
  index: number;
}

/** Whoever edits, each with an undo and a redo of their own. */
type Author = object;

/** What was done in one go. All that belongs to one drag, or to one word that is written, is taken back together. */
interface Edit {
  steps: Step[];
  drag?: object;
}

interface Stacks {
  done: Edit[];
  undone: Edit[];
}

/** A presentation with its history. */
export class PresentationDocument {
  private presentation: Presentation;
  private readonly histories = new WeakMap<Author, Stacks>();
  private readonly versions = new WeakMap<Slide, string>();

  constructor(json: string) {
    this.presentation = readPresentation(json);
  }

  get slides(): readonly Slide[] {
    return this.presentation.slides;
  }

  get size(): Size {
    return this.presentation.size ?? slideSize;
  }

  /** What goes into the file. */
  get json(): string {
    return writePresentation(this.presentation);
  }

  /** The same for the same content. Only slides that changed are looked through. */
  get version(): string {
    return this.slides.map((slide) => this.versionOf(slide)).join();
  }

  shapeAt({ part, index }: ShapePlace): Shape | undefined {
    return this.slides[part]?.shapes[index];
  }

  canUndo(author: Author): boolean {
    return this.stacksOf(author).done.length > 0;
  }

  canRedo(author: Author): boolean {
    return this.stacksOf(author).undone.length > 0;
  }

  /** Carries out what a user does, and gives the steps of it that changed something. */
  edit(author: Author, change: (editor: Editor) => void, drag?: object): Step[] {
    const steps: Step[] = [];
    change(new Editor(this, (step) => steps.push(...this.carryOut([step]))));
    if (steps.length === 0) return steps;
    const stacks = this.stacksOf(author);
    const last = stacks.done.at(-1);
    if (drag && last?.drag === drag) last.steps.push(...steps);
    else stacks.done.push({ steps: [...steps], drag });
    stacks.undone = [];
    return steps;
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
  private takeBack(from: Edit[], to: Edit[]): Step[] {
    for (let edit = from.pop(); edit; edit = from.pop()) {
      const steps = this.carryOut(edit.steps.toReversed().map(reverse));
      if (steps.length === 0) continue;
      to.push({ steps });
      return steps;
    }
    return [];
  }

  private carryOut(steps: Step[]): Step[] {
    return steps.flatMap((step) => {
      const result = carryOut(this.slides, step);
      if (!result) return [];
      this.presentation = { ...this.presentation, slides: result.slides };
      return [result.done];
    });
  }

  private versionOf(slide: Slide): string {
    let version = this.versions.get(slide);
    if (!version) {
      version = createHash('sha1').update(JSON.stringify(slide)).digest('base64');
      this.versions.set(slide, version);
    }
    return version;
  }

  private stacksOf(author: Author): Stacks {
    let stacks = this.histories.get(author);
    if (!stacks) this.histories.set(author, (stacks = { done: [], undone: [] }));
    return stacks;
  }
}

/** What one can do with slides and shapes. Several calls within one edit are undone together. */
export class Editor {
  constructor(
    private readonly document: PresentationDocument,
    private readonly carryOut: (step: Step) => void,
  ) {}

  get slides(): readonly Slide[] {
    return this.document.slides;
  }

  insertSlide(part: number, slide: Slide): void {
    this.carryOut({ kind: 'place', item: slide, to: spotAt(this.slides, part) });
  }

  removeSlide(slide: Slide): void {
    this.carryOut({ kind: 'place', item: slide, from: { index: 0 } });
  }

  /** Behind another one, or to the front. */
  moveSlide(slide: Slide, behind: Slide | undefined): void {
    const others = this.slides.filter((other) => other !== slide);
    const to = spotAt(others, behind ? others.indexOf(behind) + 1 : 0);
    this.carryOut({ kind: 'place', item: slide, from: { index: 0 }, to });
  }

  changeSlide(part: number, after: Slide): void {
    const before = this.slides[part];
    const fields = before && changedFields(before, after);
    if (fields) this.carryOut({ kind: 'change', slide: idOf(before), ...fields });
  }

  /** Over all other shapes, unless told. */
  insertShape(part: number, shape: Shape, index?: number): void {
    const slide = this.slides[part];
    if (!slide) return;
    const to = spotAt(slide.shapes, index ?? slide.shapes.length);
    this.carryOut({ kind: 'place', slide: idOf(slide), item: shape, to });
  }

  removeShape(place: ShapePlace): void {
    const shape = this.document.shapeAt(place);
    if (!shape) return;
    this.carryOut({
      kind: 'place',
      slide: idOf(this.slides[place.part]!),
      item: shape,
      from: { index: place.index },
    });
  }

  /** In front of others, or behind them. */
  moveShape({ part, index }: ShapePlace, to: number): void {
    const slide = this.slides[part];
    const shape = slide?.shapes[index];
    if (!shape || to === index) return;
    const others = slide.shapes.filter((other) => other !== shape);
    const spots = { from: { index }, to: spotAt(others, to) };
    this.carryOut({ kind: 'place', slide: idOf(slide), item: shape, ...spots });
  }

  changeShape(place: ShapePlace, after: Shape, textStart?: number): void {
    const before = this.document.shapeAt(place);
    const fields = before && changedFields(before, after);
    if (!fields) return;
    const slide = idOf(this.slides[place.part]!);
    this.carryOut({ kind: 'change', slide, shape: idOf(before), ...fields, textStart });
  }
}
