/*
 * Describes what a command of the text is, and how commands that change formats are marked.
 */
import type { TableCommand } from '../../shared/command-table';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';
import type { SelectedLooks } from './selected-looks';

export interface TextCommand extends TableCommand<TextSession, TextView> {
  /** What its button shows: whether it is pressed, a value, or "disabled". */
  state?(looks: SelectedLooks, session: TextSession, view: TextView): unknown;
}

export type CommandEntry = [name: string, command: TextCommand];

/**
 * Gives back copies, so the entries passed in stay unmarked. The mark replaces one that an entry
 * already has.
 */
export function aboutFormats(entries: CommandEntry[]): CommandEntry[] {
  return entries.map(([name, command]) => [name, { ...command, isAboutFormats: true }]);
}
