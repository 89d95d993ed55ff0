import { randomBytes } from 'node:crypto';
import type { Connection } from '../connection';
import type { Disturbances } from '../control-client';
import { escapeMarkup, writeHtml } from '../protocol/html';
import type { Request } from '../protocol/request';
import { isSamePage } from '../same-page';
import { RecordNews } from './comments';
import type { Dialog } from './dialogs/dialog';
import { type DocumentFile, FileConflict } from './document-file';
import { pictureLetter } from './format';
import { type PaperPage, writePdf } from './pdf';
import type { Size } from './rectangle';
import type { FoundPlace, Search } from './search';
import { StyledText } from './styled-text';
import type { Tile } from './tile';
import type { View } from './view';

/** How many pages that went away we remember, in case they come back. */
const longestMemory = 20;

/** So long after the first change that is not saved yet, a document saves itself. */
const usualDelayMs = 10_000;

/** An open document and all who look at it. Each kind of document adds its content and what one can do with it. */
export abstract class DocumentSession<KindOfView extends View = View> {
  /** Who changed the document last. */
  lastEditor: KindOfView | undefined;
  protected readonly views: KindOfView[] = [];
  private isUpdating = false;
  private saving: Promise<unknown> = Promise.resolve();
  private isSaveDue = false;
  /** How long it took last to put the content together. Nobody is answered meanwhile. */
  private contentMs = 0;

  constructor(
    readonly file: DocumentFile,
    /** Of what the file holds. */
    private savedVersion: string,
    protected readonly disturbances: Disturbances,
  ) {}

  /** The document itself, where each view is an author with an undo of its own. */
  abstract readonly document: { canUndo(author: object): boolean; canRedo(author: object): boolean };
  /** What goes into the file. */
  protected abstract get content(): string;
  /** Differs when the content does, and is quicker to get. */
  protected get version(): string {
    return this.content;
  }
  /** Takes what others have written into the file. */
  protected abstract takeContent(content: string): void;
  protected abstract createView(id: number, pageStartMs: number): KindOfView;

  /** Carries out what a page has sent. */
  abstract answer(view: KindOfView, request: Request, attachment: Buffer): void | Promise<void>;
  /** Tells all pages what they do not know yet. */
  protected abstract tellNews(): void;

  /** Pages of a text, or slides. */
  abstract get partCount(): number;
  /** The fields of "status:". */
  protected abstract statusOf(view: KindOfView): string;
  /** Whether one can write in the document right after it has opened. */
  abstract readonly beginsWithCaret: boolean;
  /** Items of menus and bars for what we can't do and pages would do themselves, by their ids. Pages hide them. */
  abstract readonly absentItems: readonly string[];
  /** What pages offer and we don't do. They hear that it is disabled, so that no button pretends. */
  abstract readonly absentCommands: readonly string[];

  /** What there is to choose from, such as fonts, by the commands that take it. */
  protected abstract readonly choices: Readonly<Record<string, unknown>>;
  /** All comments as pages hear of them, by their ids. */
  abstract get commentRecords(): ReadonlyMap<string, object>;
  readonly commentNews = new RecordNews();

  /** What a page wants to know about a command: what it can choose from, or what the document holds of a kind. */
  valuesFor(view: KindOfView, commandName: string): object {
    if (commandName === '.vyn:ViewAnnotations')
      return { comments: this.commentNews.begin(view, this.commentRecords) };
    // Only texts have tracked changes.
    if (commandName === '.vyn:AcceptTrackedChanges') return { redlines: [] };
    return { commandName, commandValues: this.choices[commandName] ?? {} };
  }

  canEdit(view: KindOfView): boolean {
    return view.permission === 'edit';
  }
  /** Whether the user can change how things look. */
  canFormat(view: KindOfView): boolean {
    return this.canEdit(view);
  }

  /** The tools for what is selected, which stand beside the document. */
  abstract createSidebar(view: KindOfView): Dialog;
  /** What pages with the toolbar in tabs need from us. */
  abstract createFolibar(view: KindOfView): Dialog;

  abstract paint(tile: Tile): Promise<Buffer>;
  /** What a printer prints. */
  protected abstract get paperPages(): Iterable<PaperPage>;

  /** Of the file, without its extension. */
  protected get title(): string {
    return this.file.name.replace(/\.[^.]*$/, '');
  }

  /** The document as a file of another format; undefined for one that we can't write. */
  async exportAs(format: string): Promise<Buffer | undefined> {
    if (format === 'pdf') return writePdf(this.title, this.paperPages);
    return this.file.name.toLowerCase().endsWith(`.${format}`) ? Buffer.from(this.content) : undefined;
  }

  /** Selects the place that it found, or the first of all. */
  abstract find(view: KindOfView, search: Search): FoundPlace[];
  abstract selectedText(view: KindOfView): StyledText;
  /** Text or HTML from another program. */
  abstract paste(view: KindOfView, type: string, content: Buffer): void;

  /** Puts a picture where the user is, in a size of our choice unless told. False where the document can't hold it. */
  abstract insertPicture(view: KindOfView, picture: string, size?: Size): boolean;
  /** Puts it behind everything. Only slides have a background. */
  setBackground(_view: KindOfView, _picture: string): boolean {
    return false;
  }

  canUndo(view: KindOfView): boolean {
    return this.document.canUndo(view);
  }
  canRedo(view: KindOfView): boolean {
    return this.document.canRedo(view);
  }
  /** Takes back what this user did last. What others did stays. */
  abstract undo(view: KindOfView): void;
  abstract redo(view: KindOfView): void;

  /** Puts into the document what the user is writing beside it, as in a cell that is open. */
  finishWriting(_view: KindOfView): void {}

  get isModified(): boolean {
    return this.version !== this.savedVersion;
  }

  /** The message that tells when the file was last written. */
  get modificationTime(): string {
    return `lastmodtime: ${this.file.modifiedAt.toISOString().replace(/\.(\d+)Z$/, ',$1000Z')}`;
  }

  get presentViews(): KindOfView[] {
    return this.views.filter((view) => view.isPresent);
  }

  /** A page that lost its connection gets back its view, and with it its place. If we don't know it, it says on which part it was. */
  join(connection: Connection, pageStartMs: number, part = 0): KindOfView {
    // It has several when it came back before we noticed that the old connection was dead.
    const last = this.views.findLast((view) => isSamePage(view.pageStartMs, pageStartMs));
    const isKnown = last && !last.isPresent && !this.disturbances.isForgetful;
    const id = findFree(this.views.map((other) => other.id));
    const view = isKnown ? last : this.createView(id, pageStartMs);
    if (!isKnown) view.person = findFree(this.presentViews.map(({ person }) => person));
    if (!isKnown) this.views.push(view);
    if (!isKnown) view.beginAt(this.nearestPart(part));
    view.clipboardKeys = [randomBytes(8).toString('hex'), ...view.clipboardKeys.slice(0, 1)];
    view.connect(connection);
    return view;
  }

  /** The part itself, if somebody who comes can see it. */
  protected nearestPart(part: number): number {
    return part < this.partCount ? part : 0;
  }

  async leave(view: KindOfView): Promise<void> {
    this.finishWriting(view);
    view.disconnect();
    const absent = this.views.filter((other) => !other.isPresent);
    for (const forgotten of absent.slice(0, -longestMemory))
      this.views.splice(this.views.indexOf(forgotten), 1);
    // The pages take his caret and his frames away with him.
    for (const other of this.presentViews) other.forget(`caret ${view.id}`, `selection ${view.id}`);
    this.update();
    // Closing a page is not a reason to lose what was done in it.
    if (this.presentViews.length === 0) await this.saveQuietly();
  }

  /** Pages are told of a new status when this has changed. */
  protected statusEssence(_view: KindOfView): string {
    return String(this.partCount);
  }

  /** What kind of document this is, and how large. The first time it opens the document in the page. */
  tellStatus(view: KindOfView, message: 'status' | 'statusupdate' = 'statusupdate'): void {
    view.tell('status', `${message}: ${this.statusOf(view)}`, this.statusEssence(view));
  }

  viewWithClipboardKey(viewId: number, key: string): KindOfView | undefined {
    return this.views.find((view) => view.id === viewId && key !== '' && view.clipboardKeys.includes(key));
  }

  selectionAsHtml(view: KindOfView): string {
    const text = escapeMarkup(this.selectedText(view).text).replaceAll('\n', '<br/>');
    return writeHtml(`<p>${text}</p>`, view.clipboardAddress);
  }

  /** Fills the view's clipboard, unless nothing is selected. */
  copy(view: KindOfView): void {
    const { text } = this.selectedText(view);
    if (!text) return;
    view.clipboard = new Map([
      ['text/plain;charset=utf-8', Buffer.from(text.replaceAll(pictureLetter, ''))],
      ['text/html', Buffer.from(this.selectionAsHtml(view))],
    ]);
  }

  /** One save after the other; each takes the document as it is when its turn comes. */
  save(overwritesOthers = false): Promise<void> {
    const save = this.saving.then(async () => {
      const startMs = performance.now();
      const { content, version } = this;
      this.contentMs = performance.now() - startMs;
      if (this.disturbances.isSavingBroken) throw new Error('Saving was made to fail.');
      await this.file.write(content, overwritesOthers);
      this.savedVersion = version;
      for (const view of this.presentViews) view.send(this.modificationTime);
      this.update();
    });
    this.saving = save.catch(() => {});
    return save;
  }

  /** Gives the new file's name. */
  writeCopy(stem: string): Promise<string> {
    return this.file.writeBeside(stem, this.content);
  }

  /** Waits for a save that is under way, which would bring back the old name. */
  rename(stem: string): Promise<void> {
    const renaming = this.saving.then(() => this.file.rename(stem));
    this.saving = renaming.catch(() => {});
    return renaming;
  }

  /** Gives up what is not saved, and takes what is on the disk. */
  async reload(): Promise<void> {
    const content = await this.file.read();
    if (content !== this.content) this.takeContent(content);
    this.savedVersion = this.version;
    this.update();
  }

  /** Saves without anyone to tell about it. What cannot be saved stays here, and is tried again. */
  async saveQuietly(): Promise<void> {
    // Another save of the same may be under way.
    if (!this.isModified) {
      await this.saving;
      return;
    }
    try {
      await this.save();
    } catch (error) {
      const isConflict = error instanceof FileConflict;
      const reason = isConflict ? 'someone else has changed the file' : String(error);
      console.error(`"${this.file.name}" has changes that could not be saved: ${reason}`);
      // A conflict lasts until somebody decides it.
      if (!isConflict && !this.isSaveDue) this.saveSoon();
    }
  }

  /** Tells the pages what is new, once for all that happens in one turn. */
  update(): void {
    if (this.isUpdating) return;
    this.isUpdating = true;
    setImmediate(() => {
      this.isUpdating = false;
      try {
        this.tellNews();
      } catch (error) {
        // Other documents have nothing to do with it.
        console.error(`The news of "${this.file.name}" could not be told:`, error);
      }
      if (!this.isSaveDue && this.isModified) this.saveSoon();
    });
  }

  /** A large sheet takes a second, and nobody is to wait for that every few seconds. */
  private saveSoon(): void {
    this.isSaveDue = true;
    const delayMs = Math.max(usualDelayMs, 100 * this.contentMs);
    setTimeout(() => {
      this.isSaveDue = false;
      void this.saveQuietly();
    }, delayMs).unref();
  }
}

function findFree(taken: number[]): number {
  let number = 0;
  while (taken.includes(number)) number++;
  return number;
}
