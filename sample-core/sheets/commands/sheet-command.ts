import type { TableCommand } from '../../shared/command-table';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';

export interface SheetCommand extends TableCommand<SheetSession, SheetView> {
  /** What its button shows: whether it is pressed, a value, or "disabled". */
  state?(session: SheetSession, view: SheetView): unknown;
}

export type CommandEntry = [name: string, command: SheetCommand];
