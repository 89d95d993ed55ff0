import { noDisturbances } from '../../control-client';
import type { Request } from '../../protocol/request';
import type { DocumentFile } from '../../shared/document-file';
import { selectionOf, shiftCaret } from '../../text/caret';
import { TextDocument } from '../../text/text-document';
import { TextSession } from '../../text/text-session';
import type { TextView } from '../../text/text-view';
import { idOf, withIdentityOf } from '../identities';
import type { Shape } from '../presentation';
import { columnWidthOf, layOut, placeLayout, type PlacedText, styleOfShape } from '../slide-text';
import type { SlideView } from '../slide-view';
import type { Step } from '../steps';
import { isTable, readShapeText, type ShapeText, writeShapeText } from '../text-content';
import { differenceOf } from './text-merging';

/** What the text of a shape is a part of. */
interface Surroundings {
  file: DocumentFile;
  slideColour?: string;
  /** Something has changed in the text, or where one is in it. */
  onUpdate(): void;
}

/**
 * The text of the shape that a user has selected, as a text of its own: all that one can do in texts works here, too.
 * What changes goes into the shape, whose history undoes it.
 */
export class ShapeWriting extends TextSession {
  readonly writer: TextView;
  /** Whether the caret is in it. Otherwise the shape is selected, and commands are about all of its text. */
  isOpen = false;
  /** The mouse was pressed in it, and selects text until it is released. */
  isPressed = false;
  /** Nothing before it was changed by the last request. */
  changeStart = 0;
  /** Where the user has just undone or redone something, and goes on. */
  private retracedStart: number | undefined;
  private taken: ShapeText | undefined;
  private style: string;

  constructor(
    private shape: Shape,
    private readonly surroundings: Surroundings,
    private readonly owner: SlideView,
  ) {
    const style = styleOfShape(shape, surroundings.slideColour);
    super(surroundings.file, '', noDisturbances, {
      read: () => readShapeText(shape.text, style),
      write: () => '',
      keepsFormats: true,
    });
    this.style = style;
    this.taken = shape.text;
    this.layout = layOut(shape, this.document.whole);
    // Thumbnails and shows have no marks for mistakes.
    this.spelling.isOn = false;
    this.writer = this.join({ send: (frame) => owner.send(frame), drop: () => {} }, owner.pageStartMs);
    this.writer.caret = { anchor: 0, offset: this.text.length };
  }

  /** That of the shape. */
  get id(): string {
    return idOf(this.shape);
  }

  get placed(): PlacedText {
    return placeLayout(this.shape, this.layout);
  }

  /** For an edit that is undone together with others, the same as for these. */
  get lastEdit(): object | undefined {
    return this.document.lastEditOf(this.writer);
  }

  override update(): void {
    this.surroundings.onUpdate();
  }

  /** Lets the page's request act on the text, as if there were nothing else. */
  override answer(_view: TextView, request: Request, attachment: Buffer): void | Promise<void> {
    return this.actAsOwner((writer) => super.answer(writer, request, attachment));
  }

  /** Whoever writes has one clipboard, here and on the slides. */
  actAsOwner<Result>(act: (writer: TextView) => Result): Result {
    const { owner, writer } = this;
    writer.permission = owner.permission;
    writer.language = owner.language;
    writer.isPhone = owner.isPhone;
    writer.clipboard = owner.clipboard;
    writer.clipboardAddress = owner.clipboardAddress;
    writer.copied = owner.copiedText;
    const { start } = selectionOf(writer.caret);
    const result = act(writer);
    this.changeStart = Math.min(start, writer.caret.offset);
    owner.clipboard = writer.clipboard;
    owner.copiedText = writer.copied;
    return result;
  }

  /** The text when it has changed since the last time. */
  takeChanges(): ShapeText | undefined {
    const text = writeShapeText(this.document.whole, isTable(this.shape.text));
    if (JSON.stringify(text) === JSON.stringify(this.taken ?? '')) return undefined;
    this.taken = text;
    this.shape = withIdentityOf(this.shape, { ...this.shape, text });
    // What was pasted may look as no text in a shape can.
    if (this.document.whole.paragraphs.some((paragraph) => !this.fits(paragraph.formatAt(0))))
      this.showText(this.shape);
    return this.taken;
  }

  noteRetraced(steps: Step[]): void {
    const starts = steps.flatMap((step) =>
      step.kind === 'change' && step.shape === this.id && 'text' in step.after
        ? [step.textStart ?? Infinity]
        : [],
    );
    this.retracedStart = starts.length > 0 ? Math.min(...starts) : undefined;
  }

  /** Follows what others, or undoing, have done to the shape. */
  follow(shape: Shape, slideColour?: string): void {
    const style = styleOfShape(shape, slideColour);
    const isSameText = shape.text === this.taken && style === this.style;
    const isSameWidth = columnWidthOf(shape) === columnWidthOf(this.shape);
    this.shape = shape;
    this.style = style;
    if (!isSameText) this.showText(shape);
    else if (!isSameWidth) this.layout = layOut(shape, this.document.whole);
  }

  private fits(paragraph: { style?: string; columns?: number; startsPage?: boolean }): boolean {
    const isInPlace = Boolean(paragraph.columns) === isTable(this.shape.text);
    return paragraph.style === this.style && isInPlace && !paragraph.startsPage;
  }

  private showText(shape: Shape): void {
    const before = this.document.content;
    this.taken = shape.text;
    this.document = new TextDocument(readShapeText(shape.text, this.style));
    this.layout = layOut(shape, this.document.whole);
    const { caret } = this.writer;
    const change = differenceOf(before, this.document.content, this.retracedStart);
    if (!this.isOpen) this.writer.caret = { anchor: 0, offset: this.text.length };
    else if (this.retracedStart !== undefined && this.text !== before.text)
      this.writer.caret = { offset: change.start + change.inserted.length };
    else this.writer.caret = shiftCaret(caret, change);
    this.retracedStart = undefined;
  }
}
