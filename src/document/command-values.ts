import { parseCoreJson } from '../base/core-json';
import type { DocumentMap } from '../map/map';

const toolbarCommands = ['.vyn:StyleApply', '.vyn:CharFontName'];

interface Answer {
  commandName: string;
  commandValues?: unknown;
}

/** What the core tells of its commands: which styles and fonts there are, what can be undone, and so on. */
export class CommandValues {
  /** By command, for those that the toolbar offers. */
  readonly toolbar: Record<string, unknown> = Object.create(null);
  /** In which the spelling can be checked, each as its name, ";" and its code. */
  languages: readonly unknown[] = [];

  constructor(private readonly map: DocumentMap) {}

  askForToolbar(): void {
    for (const command of toolbarCommands) app.socket?.sendMessage(`commandvalues command=${command}`);
  }

  /** The message has come as it is; what is no JSON is of no use. */
  onCommandValuesMsg(message: string): void {
    const answer = readAnswer(message) as Answer | undefined;
    if (!answer) return;
    const { commandName, commandValues } = answer;
    if (commandName === '.vyn:DocumentRepair') this.map.showDocumentRepair(answer);
    else if (commandName === '.vyn:CellCursor')
      // Like each other place, it comes again after a zoom.
      this.map.docLayer?.onMessage(`cellcursor: ${String(commandValues)}`);
    else if (toolbarCommands.includes(commandName)) {
      this.toolbar[commandName] = commandValues;
      this.map.fire('updatetoolbarcommandvalues', { commandName, commandValues });
    } else {
      if (commandName === '.vyn:LanguageStatus' && Array.isArray(commandValues))
        this.languages = commandValues;
      this.map.fire('commandvalues', { commandName, commandValues });
    }
  }
}

/** The JSON object of a "commandvalues:" message. */
export function readAnswer(message: string): object | undefined {
  const start = message.indexOf('{');
  return start < 0 ? undefined : parseCoreJson(message.slice(start));
}
