import type { OfficeCommand } from '../protocol/office-command';
import type { SelectedLooks } from './selected-looks';
import type { TextSession } from './text-session';
import type { TextView } from './text-view';

/** An office command that a text carries out. */
export interface TextCommand {
  run(session: TextSession, view: TextView, command: OfficeCommand): void;
  /** What its button shows: whether it is pressed, a value, or "disabled". Without it, the command is always there. */
  state?(looks: SelectedLooks, session: TextSession, view: TextView): unknown;
  /** The state is a value to show, such as a font, also to those who can't change it. */
  hasValue?: boolean;
  /** Readers may give it, too. */
  isForReaders?: boolean;
  /** Plain texts have no formats, and so nothing to do with it. */
  isAboutFormats?: boolean;
}

export type CommandEntry = [name: string, command: TextCommand];

export function aboutFormats(entries: CommandEntry[]): CommandEntry[] {
  return entries.map(([name, command]) => [name, { ...command, isAboutFormats: true }]);
}
