import type { Connection } from '../connection';
import type { Disturbances } from '../control-client';
import { readHtml } from '../protocol/html';
import type { Request } from '../protocol/request';
import type { DocumentFile } from '../shared/document-file';
import { DocumentSession } from '../shared/document-session';
import { findPhrase, type FoundPlace, nextMatch, type Search, type Stretch } from '../shared/search';
import type { StyledText } from '../shared/styled-text';
import type { Tile } from '../shared/tile';
import { type Caret, selectionOf, shiftCaret } from './caret';
import { answerText } from './text-answers';
import { type Change, TextDocument } from './text-document';
import { TextLayout } from './text-layout';
import { statusOf, tellTextNews } from './text-news';
import { paintText } from './text-painter';
import { fontName, textStyle } from './text-style';
import { TextView } from './text-view';

/** An open text. */
export class TextSession extends DocumentSession<TextView> {
  override readonly beginsWithCaret = true;
  override readonly fontSizes = { [fontName]: [String(textStyle.size / 20)] };
  /** Always that of the present text. */
  layout: TextLayout;
  private document: TextDocument;
  private shownLayout: TextLayout;
  /** Those whose actions the pages have not been told of yet. */
  private readonly movers = new Set<TextView>();
  private lastMover: TextView | undefined;

  constructor(file: DocumentFile, text: string, disturbances: Disturbances) {
    super(file, text, disturbances);
    this.document = new TextDocument(text);
    this.layout = TextLayout.of(this.document.content);
    this.shownLayout = this.layout;
  }

  get text(): string {
    return this.document.text;
  }

  protected override get content(): string {
    return this.text;
  }

  protected override takeContent(text: string): void {
    this.document = new TextDocument(text);
    this.layout = TextLayout.of(this.document.content);
    for (const view of this.views) view.caret = { offset: Math.min(view.caret.offset, text.length) };
  }

  protected override createView(id: number, pageStartMs: number): TextView {
    return new TextView(id, pageStartMs, this, this.disturbances);
  }

  override join(connection: Connection, pageStartMs: number): TextView {
    const view = super.join(connection, pageStartMs);
    this.movers.add(view);
    return view;
  }

  override answer(view: TextView, request: Request, attachment: Buffer): void | Promise<void> {
    return answerText({ request, attachment, session: this, view });
  }

  override get partCount(): number {
    return this.layout.pages.length;
  }

  protected override statusOf(view: TextView): string {
    return statusOf(this, view);
  }

  override paint(tile: Tile): Promise<Buffer> {
    return paintText(this.layout, tile);
  }

  protected override tellNews(): void {
    const area = this.layout.changesSince(this.shownLayout);
    this.shownLayout = this.layout;
    tellTextNews(this, area, (view) => (this.movers.has(view) ? view : (this.lastMover ?? view)));
    this.movers.clear();
  }

  moveCaret(view: TextView, caret: Caret): void {
    view.caret = caret;
    this.noteMove(view);
  }

  /** Puts a text in place of another one, and the view's caret behind it. */
  replace(view: TextView, start: number, end: number, inserted: string): void {
    if (view.permission !== 'edit' || (start === end && inserted === '')) return;
    this.take(view, [this.document.replace(view, start, end, inserted, this.isBold(view))]);
    view.caret = { offset: start + inserted.length };
  }

  /** Puts a text at the caret, in place of what is selected. */
  insert(view: TextView, text: string): void {
    const { start, end } = selectionOf(view.caret);
    this.replace(view, start, end, text.replace(/\r\n?/g, '\n'));
  }

  override canUndo(view: TextView): boolean {
    return this.document.canUndo(view);
  }

  override canRedo(view: TextView): boolean {
    return this.document.canRedo(view);
  }

  override undo(view: TextView): void {
    this.retrace(view, () => this.document.undo(view));
  }

  override redo(view: TextView): void {
    this.retrace(view, () => this.document.redo(view));
  }

  /** Whether all that is selected is bold, or else what one types next. */
  isBold(view: TextView): boolean {
    const { start, end } = selectionOf(view.caret);
    if (start < end) return this.document.content.slice(start, end).isBold;
    return view.caret.typesBold ?? this.document.content.slice(Math.max(0, start - 1), start).isBold;
  }

  toggleBold(view: TextView): void {
    if (view.permission !== 'edit') return;
    const { start, end } = selectionOf(view.caret);
    const isBold = !this.isBold(view);
    if (start < end) this.take(view, [this.document.setBold(view, start, end, isBold)]);
    else this.moveCaret(view, { ...view.caret, typesBold: isBold });
  }

  override find(view: TextView, { phrase, isBackward, findsAll, x, y }: Search): FoundPlace[] {
    const matches = findPhrase(this.text, phrase);
    const selection = selectionOf(view.caret);
    const isAnythingSelected = selection.start < selection.end;
    const from = isAnythingSelected ? selection : pointAt(this.layout.offsetAt(x, y));
    const next = nextMatch(matches, isBackward, ({ start, end }) =>
      isBackward ? end <= from.start : start >= from.end,
    );
    if (!next) return [];
    this.moveCaret(view, { anchor: next.start, offset: next.end });
    return (findsAll ? matches : [next]).map(({ start, end }) => ({
      part: 0,
      rectangles: this.layout.rectanglesBetween(start, end),
    }));
  }

  override selectedText(view: TextView): StyledText {
    const { start, end } = selectionOf(view.caret);
    return this.document.content.slice(start, end);
  }

  cut(view: TextView): void {
    this.copy(view);
    this.insert(view, '');
  }

  /** Puts content at the caret. What is neither text nor HTML has no place in a text document. */
  paste(view: TextView, mimeType: string, bytes: Buffer): void {
    if (mimeType.startsWith('text/plain')) this.insert(view, bytes.toString());
    else if (mimeType.startsWith('text/html')) this.insert(view, readHtml(bytes.toString()));
  }

  pasteFromClipboard(view: TextView): void {
    const contents = [...view.clipboard];
    const isOf = (kind: string) => (content: [string, Buffer]) => content[0].startsWith(kind);
    const content = contents.find(isOf('text/plain')) ?? contents.find(isOf('text/html'));
    if (content) this.paste(view, ...content);
  }

  /** Undoes or redoes, and puts the caret where something changed. */
  private retrace(view: TextView, step: () => Change[]): void {
    if (view.permission !== 'edit') return;
    const changes = step();
    const last = changes.at(-1);
    if (!last) return;
    this.take(view, changes);
    view.caret = { offset: last.start + last.inserted.length };
  }

  private take(view: TextView, changes: Change[]): void {
    for (const change of changes) {
      this.layout = this.layout.after(change);
      for (const other of this.views) other.caret = shiftCaret(other.caret, change);
    }
    this.lastEditor = view;
    this.noteMove(view);
  }

  private noteMove(view: TextView): void {
    this.movers.add(view);
    this.lastMover = view;
    this.update();
  }
}

function pointAt(offset: number): Stretch {
  return { start: offset, end: offset };
}
