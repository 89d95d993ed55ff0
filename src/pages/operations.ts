import type { DocumentType } from '../document/document-layer';
import type { CommandArguments } from '../map/command-sender';
import type { DocumentMap } from '../map/map';
import { askForHiddenSheets } from './hidden-sheets';

declare module '../map/map' {
  interface DocumentMap {
    getNumberOfParts(): number;
    getNumberOfVisibleParts(): number;
    /** Null until there is a document. */
    getDocType(): DocumentType | null;
    isPresentationOrDrawing(): boolean;
    /** Only sheets can be hidden. */
    isHiddenPart(part: number): boolean;
    hasAnyHiddenPart(): boolean;
    /** Adds a slide after the one that is shown, or a sheet at this position. That position is shown next. */
    insertPage(position?: number): void;
    /** Copies the slide that is shown, and shows the copy. */
    duplicatePage(): void;
    /** Removes the selected slides, and shows the one at this position; or removes the sheet there. */
    deletePage(position?: number): void;
    renamePage(name: string, position: number): void;
    /** Asks which hidden sheets are to be shown again. */
    showPage(): void;
    hidePage(part: number): void;
  }
}

/** Put on the map by the start-up. */
export const partFeatures = {
  getNumberOfParts(this: DocumentMap): number {
    return this.docLayer?.partCount ?? 0;
  },

  getNumberOfVisibleParts(this: DocumentMap): number {
    return this.getNumberOfParts() - (this.docLayer?.sheets?.hiddenSheets.length ?? 0);
  },

  getDocType(this: DocumentMap): DocumentType | null {
    return this.docLayer?.docType ?? null;
  },

  isPresentationOrDrawing(this: DocumentMap): boolean {
    const docType = this.getDocType();
    return docType === 'presentation' || docType === 'drawing';
  },

  isHiddenPart(this: DocumentMap, part: number): boolean {
    return this.docLayer?.sheets?.hiddenSheets.includes(part) ?? false;
  },

  hasAnyHiddenPart(this: DocumentMap): boolean {
    return (this.docLayer?.sheets?.hiddenSheets.length ?? 0) > 0;
  },

  insertPage(this: DocumentMap, position?: number): void {
    if (this.isPresentationOrDrawing()) {
      addSlide(this, '.vyn:InsertPage', position);
      return;
    }
    if (!canChangeSheets(this)) return;
    const at = position ?? this.getCurrentPartNumber() + 1;
    send('.vyn:Insert', { Name: { type: 'string', value: '' }, Index: { type: 'long', value: at + 1 } });
    this.fire('insertpage', { selectedPart: this.getCurrentPartNumber(), parts: this.getNumberOfParts() });
    this.docLayer?.sheets?.expectSheet(at, 1);
    this.setPart(at);
  },

  duplicatePage(this: DocumentMap): void {
    if (this.isPresentationOrDrawing()) addSlide(this, '.vyn:DuplicatePage');
  },

  deletePage(this: DocumentMap, position?: number): void {
    if (this.isPresentationOrDrawing()) {
      deleteSlide(this, position);
      return;
    }
    if (!canChangeSheets(this)) return;
    const at = position ?? this.getCurrentPartNumber();
    send('.vyn:Remove', { Index: { type: 'long', value: at + 1 } });
    // The core decides, and may refuse to be left with nothing to show.
    const next = findNeighbour(this, at);
    if (next === undefined) return;
    this.fire('deletepage', { selectedPart: this.getCurrentPartNumber(), parts: this.getNumberOfParts() });
    this.docLayer?.sheets?.expectSheet(at, -1);
    this.setPart(next > at ? next - 1 : next);
  },

  renamePage(this: DocumentMap, name: string, position: number): void {
    if (!canChangeSheets(this)) return;
    send('.vyn:Name', {
      Name: { type: 'string', value: name },
      Index: { type: 'long', value: position + 1 },
    });
  },

  showPage(this: DocumentMap): void {
    if (!canChangeSheets(this) || !this.hasAnyHiddenPart()) return;
    const { hiddenSheets: hidden = [], sheetNames: names = [] } = this.docLayer?.sheets ?? {};
    // By name: others may move sheets while one chooses.
    askForHiddenSheets(
      hidden.map((part) => ({ part, name: names[part] ?? '' })),
      (name) => send('.vyn:Show', { aTableName: { type: 'string', value: name } }),
    );
  },

  hidePage(this: DocumentMap, part: number): void {
    if (!canChangeSheets(this) || this.getNumberOfVisibleParts() <= 1) return;
    send('.vyn:Hide', { nTabNumber: { type: 'int16', value: part } });
  },
};

/** The core puts it after the slide that is shown. */
function addSlide(map: DocumentMap, command: string, shownNext: number | 'next' = 'next'): void {
  if (!map.isPermissionEdit()) return;
  send(command);
  map.docLayer?.slides?.expectSlide(map.getCurrentPartNumber() + 1);
  map.setPart(shownNext);
}

function deleteSlide(map: DocumentMap, shownNext?: number): void {
  if (!map.isPermissionEdit()) return;
  send('.vyn:DeletePage');
  const shown = map.getCurrentPartNumber();
  const selected = map.docLayer?.slides?.selectedSlides ?? [];
  const deleted = selected.includes(shown) ? selected : [shown];
  // The core decides which one is left when all are to go.
  if (map.getNumberOfParts() <= deleted.length) return;
  map.docLayer?.slides?.expectWithout(deleted);
  map.setPart(shownNext ?? map.getCurrentPartNumber());
}

function canChangeSheets(map: DocumentMap): boolean {
  return map.getDocType() === 'spreadsheet' && map.isPermissionEdit();
}

function send(command: string, args?: CommandArguments): void {
  app.socket?.sendMessage(args ? `vyn ${command} ${JSON.stringify(args)}` : `vyn ${command}`);
}

/** The sheet that one sees in place of another: the next one that is not hidden, or else the one before. */
function findNeighbour(map: DocumentMap, position: number): number | undefined {
  const parts = Array.from({ length: map.getNumberOfParts() }, (_, part) => part);
  const visible = parts.filter((part) => part !== position && !map.isHiddenPart(part));
  return visible.find((part) => part > position) ?? visible.at(-1);
}
