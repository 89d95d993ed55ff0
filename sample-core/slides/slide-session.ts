import type { Disturbances } from '../control-client';
import { Key } from '../protocol/keys';
import { Request } from '../protocol/request';
import { Folibar } from '../shared/dialogs/folibar';
import type { DocumentFile } from '../shared/document-file';
import { DocumentSession } from '../shared/document-session';
import { fontChoices } from '../shared/fonts';
import { isForLostText } from '../shared/lost-text';
import type { PaperPage } from '../shared/pdf';
import type { Point } from '../shared/placement';
import type { Size } from '../shared/rectangle';
import { findPhrase, type FoundPlace, nextMatch, type Search, type Stretch } from '../shared/search';
import { StyledText } from '../shared/styled-text';
import { paintTile, type Tile } from '../shared/tile';
import { absentCommands, absentItems } from './absent-commands';
import { insertPicture } from './commands/shape-commands';
import { commentsOn } from './comments';
import { takeLinesAlong } from './connecting';
import { SlideSidebar } from './dialogs/slide-sidebar';
import { idOf, indexOfId } from './identities';
import { frameOf, isHit, moveFrame } from './outline';
import { type Shape, type Slide, type SlideComment, writePresentation } from './presentation';
import { type Editor, PresentationDocument, type ShapePlace } from './presentation-document';
import { answerSlides } from './slide-answers';
import { pasteText } from './slide-clipboard';
import { statusOf, tellSlideNews } from './slide-news';
import { drawSlide } from './slide-painter';
import { fitToText, placesOfText } from './slide-text';
import { SlideView } from './slide-view';
import { writeSlideshow } from './slideshow';
import type { Step } from './steps';
import { plainTextOf } from './text-content';
import { followSlides, showChanges } from './what-changed';

const isDrawing = ({ name }: DocumentFile): boolean => /\.drawing$/i.test(name);

/** Drawings begin with an empty page, and presentations with a title slide. */
const newDrawingFor = (file: DocumentFile): string =>
  isDrawing(file) ? writePresentation({ slides: [{ shapes: [] }] }) : '';

/** An open presentation. */
export class SlideSession extends DocumentSession<SlideView> {
  override readonly beginsWithCaret = false;
  // Drawings have neither layouts nor styles.
  override get absentItems(): readonly string[] {
    return this.type === 'drawing' ? [...absentItems, 'styles'] : absentItems;
  }
  override readonly absentCommands = absentCommands;
  protected override readonly choices = { '.vyn:CharFontName': fontChoices };
  override document: PresentationDocument;
  /** Who has done something since the last news. */
  readonly actors = new Set<SlideView>();

  constructor(file: DocumentFile, json: string, disturbances: Disturbances) {
    const document = new PresentationDocument(json || newDrawingFor(file));
    super(file, document.version, disturbances);
    this.document = document;
  }

  get type(): 'presentation' | 'drawing' {
    return isDrawing(this.file) ? 'drawing' : 'presentation';
  }

  /** Of each slide. */
  get size(): Size {
    return this.document.size;
  }

  get slides(): readonly Slide[] {
    return this.document.slides;
  }

  protected override get content(): string {
    return this.document.json;
  }

  protected override get version(): string {
    return this.document.version;
  }

  protected override takeContent(json: string): void {
    this.document = new PresentationDocument(json || newDrawingFor(this.file));
    for (const view of this.views) {
      this.deselect(view);
      view.part = Math.min(view.part, this.slides.length - 1);
      for (const part of this.slides.keys()) view.showChange(part, { x: 0, y: 0, ...this.size });
    }
  }

  protected override createView(id: number, pageStartMs: number): SlideView {
    return new SlideView(id, pageStartMs, this, this.disturbances);
  }

  override paste(view: SlideView, type: string, content: Buffer): void {
    const request = new Request(`paste mimetype=${type}`);
    pasteText({ request, attachment: content, session: this, view });
  }

  override createSidebar(view: SlideView): SlideSidebar {
    return new SlideSidebar(this, view);
  }

  override createFolibar(view: SlideView): Folibar {
    return new Folibar(this, view);
  }

  override get commentRecords(): Map<string, object> {
    return commentsOn(this.slides);
  }

  override answer(view: SlideView, request: Request, attachment: Buffer): void | Promise<void> {
    if (isForLostText(view, request, [Key.enter, Key.tab])) return undefined;
    if (!['ping', 'tilecombine', 'tileprocessed'].includes(request.name)) this.actors.add(view);
    return answerSlides({ request, attachment, session: this, view });
  }

  override get partCount(): number {
    return this.slides.length;
  }

  protected override statusOf(view: SlideView): string {
    return statusOf(this, view);
  }

  /** Pages know by themselves where they went. */
  protected override statusEssence(): string {
    return this.slides.map(idOf).join();
  }

  override paint(tile: Tile, view?: SlideView): Promise<Buffer> {
    const slide = this.slides[tile.part];
    const language = view?.permission === 'edit' ? view.language : undefined;
    return paintTile(tile, (context) => {
      if (slide) drawSlide(context, slide, { size: this.size, language });
    });
  }

  protected override get paperPages(): PaperPage[] {
    const { slides, size } = this;
    return slides.map((slide) => ({ ...size, paint: (context) => drawSlide(context, slide, { size }) }));
  }

  override async exportAs(format: string): Promise<Buffer | undefined> {
    return format === 'svg' ? writeSlideshow(this.title, this.slides, this.size) : super.exportAs(format);
  }

  protected override tellNews(): void {
    tellSlideNews(this);
  }

  shapeSelectedIn({ selectedShape }: SlideView): Shape | undefined {
    return selectedShape && this.document.shapeAt(selectedShape);
  }

  /** Selects the topmost shape there, or nothing. */
  selectAt(view: SlideView, point: Point): void {
    const { part } = view;
    const index = this.slides[part]?.shapes.findLastIndex((shape) => isHit(shape, point)) ?? -1;
    this.select(view, index);
    const shape = this.shapeSelectedIn(view);
    if (shape) {
      const { x, y } = frameOf(shape);
      view.grip = { x: point.x - x, y: point.y - y };
    }
    this.update();
  }

  /** Of the slide that the user looks at. */
  select(view: SlideView, index: number): void {
    const { part } = view;
    this.deselect(view);
    if (this.slides[part]?.shapes[index]) view.selectedShape = { part, index };
  }

  /** The page drags only what was selected before the press, and leaves it to us to move what the press selects. */
  dragShape(view: SlideView, { x, y }: Point): void {
    const { grip } = view;
    const shape = this.shapeSelectedIn(view);
    // Slices only slide out of their pie.
    if (!grip || !shape || shape.kind === 'slice') return;
    // Some of the shape stays on the slide, so that one can take hold of it again.
    const onSlide = {
      x: Math.max(0, Math.min(x, this.size.width)),
      y: Math.max(0, Math.min(y, this.size.height)),
    };
    const to = { x: onSlide.x - grip.x, y: onSlide.y - grip.y };
    this.placeShape(view, () => moveFrame(shape, to), grip);
  }

  /** A double click on a chart opens it. */
  openChart(view: SlideView): void {
    if (this.shapeSelectedIn(view)?.kind !== 'slice' || view.permission !== 'edit') return;
    view.isInChart = true;
    // The page shows no selected shape then.
    view.forget('shape');
    this.update();
  }

  deselect(view: SlideView): void {
    view.selectedShape = undefined;
    view.grip = undefined;
    view.nudges = undefined;
    view.isInChart = false;
    view.found = undefined;
    this.update();
  }

  /** The page has gone to another slide, and shows no selection there. */
  follow(view: SlideView, part: number): void {
    if (!this.slides[part]) return;
    view.selectedShape = undefined;
    view.isInChart = false;
    if (!view.showsAllSlides && part !== view.part) view.found = undefined;
    view.part = part;
    view.selectedParts = new Set([part]);
    this.update();
  }

  /** Takes the page to another slide. */
  goTo(view: SlideView, part: number): void {
    if (part === view.part || !this.slides[part]) return;
    this.follow(view, part);
    view.send(`setpart: ${part}`);
  }

  /** Moves, resizes or turns the selected shape, or changes its outline. Undo takes a whole drag back. */
  placeShape(view: SlideView, change: (shape: Shape) => Shape, drag?: object): void {
    const shape = this.shapeSelectedIn(view);
    if (!shape || !view.selectedShape || view.permission !== 'edit') return;
    this.changeShape(view, change, drag);
    // The page has put its frame where the user dropped it. It waits for an answer even if that changed nothing.
    view.repeat('shape');
    this.update();
  }

  /** Changes the selected shape where the page has shown nothing of it yet. */
  changeShape(view: SlideView, change: (shape: Shape) => Shape, drag?: object, textStart?: number): void {
    const shape = this.shapeSelectedIn(view);
    if (!shape || !view.selectedShape || view.permission !== 'edit') return;
    const place = view.selectedShape;
    const after = fitToText(shape, change(shape));
    this.edit(
      view,
      (editor) => {
        editor.changeShape(place, after, textStart);
        takeLinesAlong(editor, place.part, shape, after);
      },
      drag,
    );
  }

  override insertPicture(view: SlideView, picture: string, size?: Size): boolean {
    return insertPicture(this, view, picture, size);
  }

  override setBackground(view: SlideView, backgroundPicture: string): boolean {
    const slide = this.slides[view.part]!;
    this.edit(view, (editor) => editor.changeSlide(view.part, { ...slide, backgroundPicture }));
    return true;
  }

  /** Carries out what a user does, and shows everybody what is different. The steps of a drag are undone together. */
  edit(view: SlideView, change: (editor: Editor) => void, drag?: object): Step[] {
    return this.carryOut(view, () => this.document.edit(view, change, drag));
  }

  changeComments(
    view: SlideView,
    part: number,
    change: (comments: readonly SlideComment[]) => readonly SlideComment[] | undefined,
  ): void {
    const slide = this.slides[part];
    const comments = slide && change(slide.comments ?? []);
    if (!comments) return;
    const after = { ...slide, comments: comments.length > 0 ? comments : undefined };
    this.carryOut(view, () => this.document.edit(view, (editor) => editor.changeSlide(part, after)));
  }

  override undo(view: SlideView): void {
    const steps = this.carryOut(view, () => this.document.undo(view));
    this.goToSteps(view, steps);
    const first = steps.at(-1);
    const isNewSlideGone = first?.kind === 'place' && !first.slide && !first.to;
    // Back to where one was when one made it.
    if (isNewSlideGone) this.follow(view, indexOfId(this.slides, first.from?.behind));
  }

  override redo(view: SlideView): void {
    this.goToSteps(
      view,
      this.carryOut(view, () => this.document.redo(view)),
    );
  }

  private carryOut(view: SlideView, change: () => Step[]): Step[] {
    if (view.permission !== 'edit') return [];
    const before = this.slides;
    const steps = change();
    if (steps.length === 0) return steps;
    if (steps.some(({ kind }) => kind === 'place'))
      for (const other of this.views) {
        followSlides(other, before, this.slides);
        if (other !== view && other.writing?.isOpen && !other.selectedShape)
          other.hasLostText = other.isPresent;
      }
    for (const present of this.presentViews) showChanges(present, before, this.slides, this.size);
    this.lastEditor = view;
    this.update();
    return steps;
  }

  /** Goes where something was undone, so that the user sees it. */
  private goToSteps(view: SlideView, steps: Step[]): void {
    const step = steps.at(-1);
    if (!step) return;
    view.writing?.noteRetraced(steps);
    const slideId = step.slide ?? (step.kind === 'place' ? idOf(step.item) : undefined);
    const part = indexOfId(this.slides, slideId);
    if (part < 0) return;
    // A page that hears of other slides now hears with them where it is.
    if (steps.some(({ slide }) => slide === undefined)) this.follow(view, part);
    else this.goTo(view, part);
    const shapeId = step.kind === 'change' ? step.shape : idOf(step.item);
    const index = indexOfId(this.slides[part]!.shapes, shapeId);
    view.selectedShape = index < 0 ? undefined : { part, index };
  }

  override find(view: SlideView, { phrase, isBackward, findsAll }: Search): FoundPlace[] {
    const matches = this.slides.flatMap((slide, part) =>
      slide.shapes.flatMap((shape, index) =>
        findPhrase(plainTextOf(shape.text), phrase).map((match) => ({ ...match, part, index })),
      ),
    );
    const from = view.found ?? { part: view.part + (isBackward ? 1 : 0), index: -1, start: 0, end: 0 };
    const next = findsAll
      ? matches[0]
      : nextMatch(matches, isBackward, (match) => compare(match, from) * (isBackward ? -1 : 1) > 0);
    if (!next) return [];
    // A page that shows all slides scrolls to the place by itself.
    if (!view.showsAllSlides) this.goTo(view, next.part);
    this.deselect(view);
    view.found = next;
    return (findsAll ? matches : [next]).map((match) => ({
      part: match.part,
      rectangles: this.placesOf(match),
    }));
  }

  placesOf(found: ShapePlace & Stretch): FoundPlace['rectangles'] {
    const shape = this.document.shapeAt(found);
    return shape ? placesOfText(shape, found) : [];
  }

  override selectedText({ found, writing }: SlideView): StyledText {
    if (writing?.isOpen) return writing.selectedText(writing.writer);
    const text = plainTextOf(found && this.document.shapeAt(found)?.text);
    return StyledText.of(text.slice(found?.start, found?.end));
  }
}

/** Slide by slide, and on each in the order of its shapes. */
function compare(one: ShapePlace & Stretch, other: ShapePlace & Stretch): number {
  return one.part - other.part || one.index - other.index || one.start - other.start;
}
