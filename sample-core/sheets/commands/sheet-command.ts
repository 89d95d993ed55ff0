import type { OfficeCommand } from '../../protocol/office-command';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';

/** An office command that a spreadsheet carries out. */
export interface SheetCommand {
  run(session: SheetSession, view: SheetView, command: OfficeCommand): void;
  /** What its button shows: whether it is pressed, a value, or "disabled". Without it, the command is always there. */
  state?(session: SheetSession, view: SheetView): unknown;
  /** The state is a value to show, such as a font, also to those who can't change it. */
  hasValue?: boolean;
  /** Readers may give it, too. */
  isForReaders?: boolean;
}

export type CommandEntry = [name: string, command: SheetCommand];
