/*
 * Keeps a presentation in memory and changes it by steps that can be reversed. An edit lends its
 * callback an Editor, whose methods turn a request into a step and hand it to the document. The
 * document carries it out at once and collects what took effect for the history. Steps that change
 * fields name their slide or shape by identity, not by position.
 */
import { createHash } from 'node:crypto';
import { getOrCreate } from '../shared/get-or-create';
import { type Author, History } from '../shared/history';
import type { Size } from '../shared/rectangle';
import { idOf } from './identities';
import {
  type Presentation,
  readPresentation,
  type Shape,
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

/** A presentation with its history. */
export class PresentationDocument extends History<Step> {
  private presentation: Presentation;
  /**
   * Keyed by the slide record, so slides have to be replaced and not altered in place, or an old
   * hash would be served.
   */
  private readonly versions = new WeakMap<Slide, string>();

  constructor(json: string) {
    super();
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

  /** Carries out what a user does, and gives the steps of it that changed something. */
  edit(author: Author, change: (editor: Editor) => void, drag?: object): Step[] {
    const steps: Step[] = [];
    const carryOutNext = (step: Step): void => {
      // The step is kept as carryOut reports it, and one without effect is left out of the
      // history.
      const done = this.carryOut(step);
      if (done) steps.push(done);
    };
    // Steps take effect at once, so a later call in the same change sees the slides that the
    // earlier ones left.
    change(new Editor(this, carryOutNext));
    this.remember(author, steps, drag);
    return steps;
  }

  protected override reverse(step: Step): Step {
    return reverse(step);
  }

  override carryOut(step: Step): Step | undefined {
    // The bare name is the function from steps, not this method.
    const result = carryOut(this.slides, step);
    // Other fields of the file are copied along and so survive an edit.
    if (result) this.presentation = { ...this.presentation, slides: result.slides };
    return result?.done;
  }

  private versionOf(slide: Slide): string {
    return getOrCreate(this.versions, slide, () =>
      createHash('sha1').update(JSON.stringify(slide)).digest('base64'),
    );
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
    // Positions count without the moved slide: to put A behind C in A, B, C, the others are B, C
    // and the spot is 2. Without a slide to go behind, it is 0, the front.
    const others = this.slides.filter((other) => other !== slide);
    const to = spotAt(others, behind ? others.indexOf(behind) + 1 : 0);
    this.carryOut({ kind: 'place', item: slide, from: { index: 0 }, to });
  }

  changeSlide(part: number, after: Slide): void {
    const before = this.slides[part];
    // No step is made when part names no slide or changedFields gives nothing.
    const fields = before && changedFields(before, after);
    if (fields) this.carryOut({ kind: 'change', slide: idOf(before), ...fields });
  }

  /** Over all other shapes, unless told. */
  insertShape(part: number, shape: Shape, index?: number): void {
    const slide = this.slides[part];
    if (!slide) return;
    // An index of 0 is respected and means below all others; only a missing one becomes the top.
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
    // As with slides, the target counts among the others: moving the first of three shapes to 2
    // puts it on top.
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
