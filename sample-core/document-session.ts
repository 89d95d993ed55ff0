import { randomBytes } from 'node:crypto';
import type { Connection } from './connection';
import type { Disturbances } from './control-client';
import { type DocumentFile, FileConflict } from './document-file';
import { tellNews } from './news';
import { readHtml, writeHtml } from './protocol/html';
import { isSamePage } from './same-page';
import { type Caret, selectionOf, shiftCaret } from './text/caret';
import type { StyledText } from './text/styled-text';
import { type Change, TextDocument } from './text/text-document';
import { TextLayout } from './text/text-layout';
import { View } from './view';

/** How many pages that went away we remember, in case they come back. */
const longestMemory = 20;

/** An open document and all who look at it. */
export class DocumentSession {
  /** Always that of the present text. */
  layout: TextLayout;
  /** Who changed the text last. */
  lastEditor: View | undefined;
  private readonly views: View[] = [];
  private document: TextDocument;
  private shownLayout: TextLayout;
  /** Those whose actions the pages have not been told of yet. */
  private readonly movers = new Set<View>();
  private lastMover: View | undefined;
  private isUpdating = false;
  private saving: Promise<unknown> = Promise.resolve();

  constructor(
    readonly file: DocumentFile,
    private savedText: string,
    private readonly disturbances: Disturbances,
  ) {
    this.document = new TextDocument(savedText);
    this.layout = TextLayout.of(this.document.content);
    this.shownLayout = this.layout;
  }

  get text(): string {
    return this.document.text;
  }

  get isModified(): boolean {
    return this.text !== this.savedText;
  }

  /** The message that tells when the file was last written. */
  get modificationTime(): string {
    return `lastmodtime: ${this.file.modifiedAt.toISOString().replace(/\.(\d+)Z$/, ',$1000Z')}`;
  }

  get presentViews(): View[] {
    return this.views.filter((view) => view.isPresent);
  }

  /** A page that lost its connection gets back its view, and with it its caret. */
  join(connection: Connection, pageStartMs: number): View {
    const known = this.views.find((view) => !view.isPresent && isSamePage(view.pageStartMs, pageStartMs));
    const view = known ?? new View(this.freeId(), pageStartMs, () => this.layout, this.disturbances);
    if (!known) this.views.push(view);
    view.clipboardKeys = [randomBytes(8).toString('hex'), ...view.clipboardKeys.slice(0, 1)];
    view.connect(connection);
    this.movers.add(view);
    return view;
  }

  async leave(view: View): Promise<void> {
    view.disconnect();
    const absent = this.views.filter((other) => !other.isPresent);
    for (const forgotten of absent.slice(0, -longestMemory))
      this.views.splice(this.views.indexOf(forgotten), 1);
    // The pages take his caret away with him.
    for (const other of this.presentViews) other.forget(`caret ${view.id}`, `selection ${view.id}`);
    this.update();
    // Closing a page is not a reason to lose what was typed into it.
    if (this.presentViews.length === 0) await this.saveQuietly();
  }

  viewWithClipboardKey(viewId: number, key: string): View | undefined {
    return this.views.find((view) => view.id === viewId && key !== '' && view.clipboardKeys.includes(key));
  }

  moveCaret(view: View, caret: Caret): void {
    view.caret = caret;
    this.noteMove(view);
  }

  /** Puts a text in place of another one, and the view's caret behind it. */
  replace(view: View, start: number, end: number, inserted: string): void {
    if (view.permission !== 'edit' || (start === end && inserted === '')) return;
    this.take(view, [this.document.replace(view, start, end, inserted, this.isBold(view))]);
    view.caret = { offset: start + inserted.length };
  }

  /** Puts a text at the caret, in place of what is selected. */
  insert(view: View, text: string): void {
    const { start, end } = selectionOf(view.caret);
    this.replace(view, start, end, text.replace(/\r\n?/g, '\n'));
  }

  canUndo(view: View): boolean {
    return this.document.canUndo(view);
  }

  canRedo(view: View): boolean {
    return this.document.canRedo(view);
  }

  /** Takes back what this user did last. What others did stays. */
  undo(view: View): void {
    this.retrace(view, () => this.document.undo(view));
  }

  redo(view: View): void {
    this.retrace(view, () => this.document.redo(view));
  }

  /** Whether all that is selected is bold, or else what one types next. */
  isBold(view: View): boolean {
    const { start, end } = selectionOf(view.caret);
    if (start < end) return this.document.content.slice(start, end).isBold;
    return view.caret.typesBold ?? this.document.content.slice(Math.max(0, start - 1), start).isBold;
  }

  toggleBold(view: View): void {
    if (view.permission !== 'edit') return;
    const { start, end } = selectionOf(view.caret);
    const isBold = !this.isBold(view);
    if (start < end) this.take(view, [this.document.setBold(view, start, end, isBold)]);
    else this.moveCaret(view, { ...view.caret, typesBold: isBold });
  }

  selectionAsText(view: View): string {
    return this.selectedContent(view).text;
  }

  selectionAsHtml(view: View): string {
    return writeHtml(this.selectedContent(view), view.clipboardAddress);
  }

  /** Fills the view's clipboard, unless nothing is selected. */
  copy(view: View): void {
    const text = this.selectionAsText(view);
    if (!text) return;
    view.clipboard = new Map([
      ['text/plain;charset=utf-8', Buffer.from(text)],
      ['text/html', Buffer.from(this.selectionAsHtml(view))],
    ]);
  }

  cut(view: View): void {
    this.copy(view);
    this.insert(view, '');
  }

  /** Puts content at the caret. What is neither text nor HTML has no place in a text document. */
  paste(view: View, mimeType: string, bytes: Buffer): void {
    if (mimeType.startsWith('text/plain')) this.insert(view, bytes.toString());
    else if (mimeType.startsWith('text/html')) this.insert(view, readHtml(bytes.toString()));
  }

  pasteFromClipboard(view: View): void {
    const contents = [...view.clipboard];
    const isOf = (kind: string) => (content: [string, Buffer]) => content[0].startsWith(kind);
    const content = contents.find(isOf('text/plain')) ?? contents.find(isOf('text/html'));
    if (content) this.paste(view, ...content);
  }

  /** One save after the other; each takes the text as it is when its turn comes. */
  save(overwritesOthers = false): Promise<void> {
    const save = this.saving.then(async () => {
      const { text } = this;
      if (this.disturbances.isSavingBroken) throw new Error('Saving was made to fail.');
      await this.file.write(text, overwritesOthers);
      this.savedText = text;
      this.update();
    });
    this.saving = save.catch(() => {});
    return save;
  }

  /** Gives up what is not saved, and takes what is on the disk. */
  async reload(): Promise<void> {
    const text = await this.file.read();
    this.savedText = text;
    if (text !== this.text) {
      this.document = new TextDocument(text);
      this.layout = TextLayout.of(this.document.content);
      for (const view of this.views) view.caret = { offset: Math.min(view.caret.offset, text.length) };
    }
    this.update();
  }

  /** Saves without anyone to tell about it. Text that cannot be saved stays here. */
  async saveQuietly(): Promise<void> {
    if (!this.isModified) return;
    try {
      await this.save();
    } catch (error) {
      const reason = error instanceof FileConflict ? 'someone else has changed the file' : String(error);
      console.error(`"${this.file.name}" has changes that could not be saved: ${reason}`);
    }
  }

  /** Tells the pages what they do not know yet, once for all that happens in one turn. */
  update(): void {
    if (this.isUpdating) return;
    this.isUpdating = true;
    setImmediate(() => {
      this.isUpdating = false;
      const area = this.layout.changesSince(this.shownLayout);
      this.shownLayout = this.layout;
      tellNews(this, area, (view) => (this.movers.has(view) ? view : (this.lastMover ?? view)));
      this.movers.clear();
    });
  }

  private selectedContent(view: View): StyledText {
    const { start, end } = selectionOf(view.caret);
    return this.document.content.slice(start, end);
  }

  /** Undoes or redoes, and puts the caret where something changed. */
  private retrace(view: View, step: () => Change[]): void {
    if (view.permission !== 'edit') return;
    const changes = step();
    const last = changes.at(-1);
    if (!last) return;
    this.take(view, changes);
    view.caret = { offset: last.start + last.inserted.length };
  }

  private take(view: View, changes: Change[]): void {
    for (const change of changes) {
      this.layout = this.layout.after(change);
      for (const other of this.views) other.caret = shiftCaret(other.caret, change);
    }
    this.lastEditor = view;
    this.noteMove(view);
  }

  private noteMove(view: View): void {
    this.movers.add(view);
    this.lastMover = view;
    this.update();
  }

  private freeId(): number {
    let id = 0;
    while (this.views.some((view) => view.id === id)) id++;
    return id;
  }
}
