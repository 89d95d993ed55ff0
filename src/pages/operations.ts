import { tellMoved } from '../channel/notices';
import type { DocumentType } from '../document/document-layer';
import type { CommandArguments } from '../map/command-sender';
import type { DocumentMap } from '../map/map';
import { askForHiddenSheets } from './hidden-sheets';
import type { WayToPart } from './way-to-part';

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
    /**
     * Adds a slide after the one that is shown, and shows that or the one at this position. Or adds a sheet there, or at the end with
     * `Infinity`, and shows it.
     */
    insertPage(position?: number): void;
    /** Copies the slide that is shown, and shows the copy. */
    duplicatePage(): void;
    /** Removes the selected slides, and shows the one at this position; or removes the sheet there. */
    deletePage(position?: number): void;
    /** Gives the slide that is shown another layout, by its number. */
    applyLayout(layout: string): void;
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
    this.docLayer!.sheets!.finishWriting();
    const isLast = position === Infinity;
    const insert = (before: number): void => {
      // Another new one may have come to the end meanwhile.
      const index = isLast ? this.getNumberOfParts() + 1 : before + 2;
      send('.vyn:Insert', { Name: { type: 'string', value: '' }, Index: { type: 'long', value: index } });
      this.fire('insertpage', { selectedPart: this.getCurrentPartNumber(), parts: this.getNumberOfParts() });
    };
    const behind = isLast ? undefined : (position ?? this.getCurrentPartNumber() + 1) - 1;
    wayOf(this)?.change(insert, { behind, next: 'new' });
  },

  duplicatePage(this: DocumentMap): void {
    if (this.isPresentationOrDrawing()) addSlide(this, '.vyn:DuplicatePage');
  },

  deletePage(this: DocumentMap, position?: number): void {
    const shown = this.getCurrentPartNumber();
    if (this.isPresentationOrDrawing()) {
      if (this.isPermissionEdit())
        wayOf(this)?.change(() => send('.vyn:DeletePage'), { at: shown, next: 'neighbour', shown: position });
      return;
    }
    if (!canChangeSheets(this)) return;
    const at = position ?? shown;
    const remove = (part: number): void => {
      send('.vyn:Remove', { Index: { type: 'long', value: part + 1 } });
      this.fire('deletepage', { selectedPart: this.getCurrentPartNumber(), parts: this.getNumberOfParts() });
    };
    wayOf(this)?.change(remove, { at, next: at === shown ? 'neighbour' : undefined });
  },

  applyLayout(this: DocumentMap, layout: string): void {
    if (!layout) {
      this.fire('error', { cmd: 'setLayout', kind: 'incorrectparam' });
      return;
    }
    const assign = (part: number): void =>
      send('.vyn:AssignLayout', {
        WhatPage: { type: 'unsigned short', value: String(part) },
        WhatLayout: { type: 'unsigned short', value: layout },
      });
    if (this.isPermissionEdit()) wayOf(this)?.change(assign, { at: 'shown' });
  },

  renamePage(this: DocumentMap, name: string, position: number): void {
    if (!canChangeSheets(this)) return;
    const rename = (part: number): void =>
      send('.vyn:Name', {
        Name: { type: 'string', value: name },
        Index: { type: 'long', value: part + 1 },
      });
    wayOf(this)?.change(rename, { at: position });
  },

  showPage(this: DocumentMap): void {
    if (!canChangeSheets(this) || !this.hasAnyHiddenPart()) return;
    const { hiddenSheets: hidden = [], sheetNames: names = [] } = this.docLayer?.sheets ?? {};
    // By name: others may move sheets while one chooses.
    askForHiddenSheets(
      this,
      hidden.map((part) => ({ part, name: names[part] ?? '' })),
      (name) => {
        if (this.docLayer?.sheets?.sheetNames.includes(name))
          send('.vyn:Show', { aTableName: { type: 'string', value: name } });
        else tellMoved(this);
      },
    );
  },

  hidePage(this: DocumentMap, part: number): void {
    if (!canChangeSheets(this) || this.getNumberOfVisibleParts() <= 1) return;
    const hide = (now: number): void => send('.vyn:Hide', { nTabNumber: { type: 'int16', value: now } });
    const isShown = part === this.getCurrentPartNumber();
    wayOf(this)?.change(hide, { at: part, next: isShown ? 'neighbour' : undefined });
  },
};

/** The core puts it after the slide that is shown. */
function addSlide(map: DocumentMap, command: string, shown?: number): void {
  if (map.isPermissionEdit()) wayOf(map)?.change(() => send(command), { next: 'new', shown });
}

function wayOf({ docLayer }: DocumentMap): WayToPart | undefined {
  return (docLayer?.slides ?? docLayer?.sheets)?.way;
}

function canChangeSheets(map: DocumentMap): boolean {
  return map.getDocType() === 'spreadsheet' && map.isPermissionEdit();
}

function send(command: string, args?: CommandArguments): void {
  app.socket?.sendMessage(args ? `vyn ${command} ${JSON.stringify(args)}` : `vyn ${command}`);
}
