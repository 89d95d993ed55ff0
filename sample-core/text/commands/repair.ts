/*
 * Runs undo and redo, several steps at a time if asked, and describes both histories for the page
 * to list. Each entry gets a label made from what its edit added or removed, and its index in its
 * own list.
 */
import type { OfficeCommand } from '../../protocol/office-command';
import type { Command } from '../../shared/commands';
import { pictureLetter } from '../../shared/format';
import type { EditSummary } from '../text-document';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';

/** The page lists what one did, and takes back all up to the entry that one chooses. */
export const repairCommands: [name: string, command: Command<TextSession, TextView>][] = [
  ['.vyn:Undo', (session, view, command) => repeat(stepsOf(command, 'Undo'), () => session.undo(view))],
  ['.vyn:Redo', (session, view, command) => repeat(stepsOf(command, 'Redo'), () => session.redo(view))],
];

export function describeHistory({ document }: TextSession, view: TextView): object {
  const { done, undone } = document.summariesOf(view);
  return {
    commandName: '.vyn:DocumentRepair',
    Undo: { actions: done.map((edit, index) => describe(edit, index, view)) },
    Redo: { actions: undone.map((edit, index) => describe(edit, index, view)) },
  };
}

function describe({ madeAt, added, removed }: EditSummary, index: number, { id }: TextView): object {
  // An edit that both adds and removes text counts as typing. One that does neither has changed
  // only formats.
  const comment = added ? `Typing: ${quote(added)}` : removed ? `Delete: ${quote(removed)}` : 'Formatting';
  const dateTime = madeAt.toLocaleString('en-US', { dateStyle: 'medium', timeStyle: 'medium' });
  return { index, comment, viewId: id, dateTime };
}

/** A short piece of a text, such as one can show in a list. */
export function quote(text: string): string {
  // Line feeds and tabs shrink to single spaces, so the piece fits on one line.
  const line = text.trim().replace(/\s+/g, ' ').replaceAll(pictureLetter, '🖼');
  // The quotation marks and the ellipsis come on top of the 40 characters.
  return `“${line.length > 40 ? `${line.slice(0, 40)}…` : line}”`;
}

function stepsOf(command: OfficeCommand, name: string): number {
  // A command that names no number, or 0, still takes one step.
  return Math.max(1, command.numberOf(name));
}

function repeat(count: number, step: () => void): void {
  // A request for 250 steps ends after 100, which bounds the work that one message can cause.
  for (let done = 0; done < Math.min(count, mostSteps); done += 1) step();
}

const mostSteps = 100;
