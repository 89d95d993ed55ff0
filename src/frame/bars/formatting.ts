import type { CommandArguments } from '../../map/command-sender';
import type { DocumentMap } from '../../map/map';
import { createFontBox, createFontSizeBox } from './font-boxes';

declare module '../../map/map' {
  interface DocumentMap {
    /** What the core told of a command, such as the names of all fonts. */
    getToolbarCommandValues(command: string): unknown;
    /** Runs a command, whose prefix ".vyn:" may be left out, for who may edit. */
    toggleCommandState(command: string): void;
    /** `family` is "ParagraphStyles" or "CellStyles". */
    applyStyle(style: string, family: string): void;
    applyFont(name: string): void;
    applyFontSize(size: string): void;
    /** Makes a select element the box that shows and changes the font, until `signal` aborts. */
    createFontSelector(select: HTMLSelectElement, signal?: AbortSignal): void;
    createFontSizeSelector(select: HTMLSelectElement, signal?: AbortSignal): void;
  }
}

/** Put on the map by the start-up. */
export const formattingFeatures = {
  getToolbarCommandValues(this: DocumentMap, command: string): unknown {
    return this.docLayer?.commandValues.toolbar[command];
  },

  toggleCommandState(this: DocumentMap, command: string): void {
    if (this.isPermissionEdit())
      this.sendVynCommand(command.startsWith('.vyn:') ? command : `.vyn:${command}`);
  },

  applyStyle(this: DocumentMap, style: string, family: string): void {
    if (!style || !family) this.fire('error', { cmd: 'setStyle', kind: 'incorrectparam' });
    else
      send(this, '.vyn:StyleApply', {
        Style: { type: 'string', value: style },
        FamilyName: { type: 'string', value: family },
      });
  },

  applyFont(this: DocumentMap, name: string): void {
    if (name) send(this, '.vyn:CharFontName', { 'CharFontName.FamilyName': { type: 'string', value: name } });
  },

  applyFontSize(this: DocumentMap, size: string): void {
    send(this, '.vyn:FontHeight', { 'FontHeight.Height': { type: 'float', value: size } });
  },

  createFontSelector(this: DocumentMap, select: HTMLSelectElement, signal?: AbortSignal): void {
    createFontBox(this, select, signal);
  },

  createFontSizeSelector(this: DocumentMap, select: HTMLSelectElement, signal?: AbortSignal): void {
    createFontSizeBox(this, select, signal);
  },
};

function send(map: DocumentMap, command: string, args: CommandArguments): void {
  if (map.isPermissionEdit()) app.socket?.sendMessage(`vyn ${command} ${JSON.stringify(args)}`);
}
