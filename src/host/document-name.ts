import { decodeOrKeep } from '../base/safe-decode';
import type { Control } from '../frame/frame-parts';
import { fitToContent } from '../kit/fit-content';
import type { DocumentMap } from '../map/map';

/** The document's name in the title bar. Where the host allows it, one types another name there. */
export class DocumentNameInput implements Control {
  private map!: DocumentMap;
  private field: HTMLInputElement | undefined;
  private isEditable = false;

  onAdd(map: DocumentMap): void {
    this.map = map;
    this.nameWindow();
    const field = document.getElementById('document-name-input');
    if (!(field instanceof HTMLInputElement)) return;
    this.field = field;
    field.dir = 'auto';
    for (const label of field.labels ?? []) label.textContent = _('Document name');
    field.addEventListener('focus', () => this.onDocumentNameFocus());
    field.addEventListener('input', () => this.fit());
    field.addEventListener('blur', () => this.showName());
    field.addEventListener('keydown', (event) => this.onDocumentNameKeyPress(event));
    window.addEventListener('pointerdown', (event) => this.onPress(event), { capture: true });
    map.on('doclayerinit', () => this.onDocLayerInit());
    map.on('wopiprops', (properties) => this.onWopiProps(properties));
    this.showName();
  }

  private onWopiProps({ UserCanNotWriteRelative }: Record<string, unknown>): void {
    this.nameWindow();
    this.isEditable = UserCanNotWriteRelative === false && !ThisIsAMobileApp;
    const { field } = this;
    if (!field) return;
    field.disabled = !this.isEditable && !ThisIsAMobileApp;
    field.classList.toggle('editable', this.isEditable);
    if (document.activeElement !== field) this.showName();
    this.describe();
  }

  private onDocLayerInit(): void {
    const { field } = this;
    if (!field) return;
    this.describe();
    // There it is a copy, whose name says nothing.
    const isHidden = Boolean(globalThis.ThisIsTheAndroidApp);
    for (const element of [field, ...(field.labels ?? [])]) element.hidden = isHidden;
    this.showName();
  }

  private describe(): void {
    const path = this.findPath();
    if (path !== undefined && this.field)
      this.field.title = `${this.map.wopi.BaseFileName}\n${_('Path')}: ${path}`;
  }

  private findPath(): string | undefined {
    const address = URL.parse(decodeOrKeep(this.map.options.wopiSrc));
    if (!address) return undefined;
    const { BaseFileName } = this.map.wopi;
    return decodeOrKeep(address.pathname)
      .replace('/wopi/files', '')
      .replace(BaseFileName, () => '')
      .replace(/\/$/, '');
  }

  private showName(): void {
    const { map, field, name } = this;
    if (!field) return;
    field.value = name;
    if (name && !map.options.wopi && !globalThis.ThisIsTheAndroidApp) field.hidden = false;
    this.fit();
  }

  /** Beside a name that can be changed, the bar stays free. */
  private fit(): void {
    if (this.isEditable && this.field) fitToContent(this.field);
  }

  /** Without a host that names the document, that is the last piece of its address. */
  private get name(): string {
    const { options, wopi } = this.map;
    const piece = decodeOrKeep(options.doc.split('/').at(-1) ?? '');
    return ThisIsAMobileApp ? decodeOrKeep(piece) : wopi.BreadcrumbDocName || piece;
  }

  /** For the browser's tab. */
  private nameWindow(): void {
    if (this.name) document.title = this.name;
  }

  // ---- Typing another name ----------------------------------------------------------------------------------

  private onDocumentNameFocus(): void {
    const { map, field } = this;
    if (!field) return;
    if (!this.isEditable) {
      field.blur();
      return;
    }
    map.onLostFocus();
    const { BaseFileName } = map.wopi;
    field.value = BaseFileName;
    this.fit();
    const end = BaseFileName.lastIndexOf('.');
    field.setSelectionRange(0, end < 0 ? BaseFileName.length : end);
  }

  private onDocumentNameKeyPress(event: KeyboardEvent): void {
    if (event.isComposing || !this.isEditable) return;
    if (event.key === 'Enter') this.documentNameConfirm();
    else if (event.key !== 'Escape') return;
    event.preventDefault();
    this.leave();
  }

  /** A press elsewhere ends it, too. Most bars and menus would leave the keyboard here, and one would write on in the name. */
  private onPress({ target }: Event): void {
    const { field } = this;
    if (field && document.activeElement === field && target !== field) this.leave();
  }

  private leave(): void {
    this.field?.blur();
    this.map.onGotFocus();
  }

  private documentNameConfirm(): void {
    const { map, field } = this;
    const { BaseFileName, UserCanRename, SupportsRename } = map.wopi;
    const name = field && readName(field.value.trim(), endingOf(BaseFileName));
    // A file that begins with a dot is hidden in most places.
    if (!name?.stem || name.stem.startsWith('.') || name.stem + name.ending === BaseFileName) return;
    if (UserCanRename && SupportsRename && !name.isOtherFormat) map.renameFile(name.stem);
    // The copy is in the new format, or stands in for the new name.
    else map.saveAs(name.stem + name.ending);
  }
}

/** Templates and the like, too. */
const documentEnding =
  /^\.(f?od[tspg]|ot[tspg]|do[ct][xm]?|xl[st][xm]?|xlsb|pp[ts][xm]?|pot[xm]?|pdf|rtf|epub|html?|txt|csv)$/i;

/** What is no ending of a format, as in "Plan v2.1", is part of the name, and the document keeps its own ending. */
function readName(text: string, own: string): { stem: string; ending: string; isOtherFormat: boolean } {
  const typed = endingOf(text);
  const isOwn = typed.toLowerCase() === own.toLowerCase();
  const isOtherFormat = !isOwn && documentEnding.test(typed);
  const stem = isOwn || isOtherFormat ? text.slice(0, text.length - typed.length) : text;
  return { stem, ending: isOtherFormat ? typed : own, isOtherFormat };
}

/** With its dot. */
function endingOf(name: string): string {
  return /\.[^.]*$/.exec(name)?.[0] ?? '';
}
