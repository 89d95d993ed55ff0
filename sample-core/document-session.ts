import { randomBytes } from 'node:crypto';
import type { Connection } from './connection';
import type { Disturbances } from './control-client';
import { type DocumentFile, FileConflict } from './document-file';
import { readHtml, writeHtml } from './protocol/html';
import { type Caret, selectionOf } from './text/text-editing';
import { isSamePage } from './same-page';
import { type Change, shiftOffset, TextDocument } from './text/text-document';
import { changedArea, page, type Rectangle, TextLayout } from './text/text-layout';
import { View } from './view';

const users = [
  { name: 'Ann', color: 0x0f6cbd },
  { name: 'Ben', color: 0xb1471b },
  { name: 'Cleo', color: 0x2b7a3d },
  { name: 'Dan', color: 0x8a3ca8 },
  { name: 'Eve', color: 0xa3195b },
];

/** How many pages that went away we remember, in case they come back. */
const longestMemory = 20;

/** An open document and all who look at it. */
export class DocumentSession {
  private readonly views: View[] = [];
  private document: TextDocument;
  private currentLayout: TextLayout | undefined;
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
    this.shownLayout = this.layout;
  }

  get text(): string {
    return this.document.text;
  }

  /** Always that of the present text. */
  get layout(): TextLayout {
    return (this.currentLayout ??= new TextLayout(this.text, this.shownLayout));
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
    this.tellWhoIsHere();
    // Closing a page is not a reason to lose what was typed into it.
    if (this.presentViews.length === 0) await this.saveQuietly();
  }

  viewWithClipboardKey(viewId: number, key: string): View | undefined {
    return this.views.find((view) => view.id === viewId && key !== '' && view.clipboardKeys.includes(key));
  }

  tellWhoIsHere(): void {
    const list = this.presentViews.map((view) => ({
      id: view.id,
      userid: `user-${view.id}`,
      username: userOf(view).name,
      color: userOf(view).color,
      readonly: view.permission === 'edit' ? '0' : '1',
    }));
    for (const view of this.presentViews) view.tell('views', `viewinfo: ${JSON.stringify(list)}`);
    this.update();
  }

  /** The fields of "status:". */
  statusOf(view: View): string {
    const { pages, height } = this.layout;
    const rectangles = pages.map(({ x, y, width, height }) => [x, y, width, height].join(',')).join(';');
    return (
      `type=text parts=${pages.length} current=${this.layout.pageOf(view.caret.offset)}` +
      ` width=${page.width} height=${height} viewid=${view.id} pagerectangles=${rectangles}`
    );
  }

  moveCaret(view: View, caret: Caret): void {
    view.caret = caret;
    this.noteMove(view);
  }

  /** Puts a text in place of another one, and the view's caret behind it. */
  replace(view: View, start: number, end: number, inserted: string): void {
    if (view.permission !== 'edit' || (start === end && inserted === '')) return;
    this.take(view, this.document.replace(start, end, inserted));
  }

  /** Puts a text at the caret, in place of what is selected. */
  insert(view: View, text: string): void {
    const { start, end } = selectionOf(view.caret);
    this.replace(view, start, end, text.replace(/\r\n?/g, '\n'));
  }

  selectionAsText(view: View): string {
    const { start, end } = selectionOf(view.caret);
    return this.text.slice(start, end);
  }

  selectionAsHtml(view: View): string {
    return writeHtml(this.selectionAsText(view));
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
    const types = [...view.clipboard.keys()];
    const type = ['text/plain', 'text/html'].flatMap((kind) =>
      types.filter((name) => name.startsWith(kind)),
    )[0];
    if (type) this.paste(view, type, view.clipboard.get(type) ?? Buffer.alloc(0));
  }

  undo(view: View): void {
    if (view.permission === 'edit') this.take(view, this.document.undo());
  }

  redo(view: View): void {
    if (view.permission === 'edit') this.take(view, this.document.redo());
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
      this.currentLayout = undefined;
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
      const area = changedArea(this.shownLayout, this.layout);
      this.shownLayout = this.layout;
      for (const view of this.presentViews) this.show(view, area);
      this.movers.clear();
    });
  }

  private show(view: View, area: Rectangle | undefined): void {
    const { pages } = this.layout;
    const currentPage = this.layout.pageOf(view.caret.offset);
    view.tell('pages', `statusupdate: ${this.statusOf(view)}`, String(pages.length));
    view.showChange(area);

    const mover = this.movers.has(view) ? view : (this.lastMover ?? view);
    const rectangle = this.caretRectangleOf(view);
    const caret = { viewId: String(mover.id), rectangle, mispelledWord: '0' };
    view.tell('caret', `invalidatecursor: ${JSON.stringify(caret)}`, rectangle);
    view.tell('page', `setpart: ${currentPage}`);
    for (const other of this.presentViews) {
      if (other === view) continue;
      const caret = { viewId: String(other.id), rectangle: this.caretRectangleOf(other), part: '0' };
      view.tell(`caret ${other.id}`, `invalidateviewcursor: ${JSON.stringify(caret)}`);
    }

    this.showSelection(view);

    const states = {
      ModifiedStatus: this.isModified,
      Undo: this.document.canUndo ? 'enabled' : 'disabled',
      Redo: this.document.canRedo ? 'enabled' : 'disabled',
      StatePageNumber: `Page ${currentPage + 1} of ${pages.length}`,
    };
    for (const [name, state] of Object.entries(states))
      view.tell(name, `statechanged: .vyn:${name}=${state}`);
  }

  private showSelection(view: View): void {
    const { start, end } = selectionOf(view.caret);
    const rectangles = this.layout.rectanglesBetween(start, end);
    const ends =
      rectangles.length > 0 ? [start, end].map((offset) => this.rectangleAt(offset)) : ['EMPTY', 'EMPTY'];
    view.tell('selection start', `textselectionstart: ${ends[0]}`);
    view.tell('selection end', `textselectionend: ${ends[1]}`);
    view.tell('selection', `textselection: ${rectangles.map(writeRectangle).join('; ') || 'EMPTY'}`);
  }

  private take(view: View, change: Change | undefined): void {
    if (!change) return;
    this.currentLayout = undefined;
    for (const other of this.views) {
      const { offset, anchor = offset } = other.caret;
      other.caret = { offset: shiftOffset(offset, change), anchor: shiftOffset(anchor, change) };
    }
    view.caret = { offset: change.start + change.inserted.length };
    this.noteMove(view);
  }

  private noteMove(view: View): void {
    this.movers.add(view);
    this.lastMover = view;
    this.update();
  }

  private caretRectangleOf(view: View): string {
    return this.rectangleAt(view.caret.offset);
  }

  private rectangleAt(offset: number): string {
    return writeRectangle(this.layout.caretAt(offset));
  }

  private freeId(): number {
    let id = 0;
    while (this.views.some((view) => view.id === id)) id++;
    return id;
  }
}

function writeRectangle({ x, y, width, height }: Rectangle): string {
  return `${x}, ${y}, ${width}, ${height}`;
}

function userOf(view: View): (typeof users)[number] {
  const user = users[view.id % users.length];
  if (!user) throw new Error(`View ${view.id} has no user.`);
  return user;
}
