import type { OfficeCommand } from '../protocol/office-command';
import type { Command } from './commands';
import type { DocumentSession } from './document-session';
import type { View } from './view';

/** An office command that a kind of document carries out. Each kind adds how its button shows what is so now. */
export interface TableCommand<Session, KindOfView> {
  run(session: Session, view: KindOfView, command: OfficeCommand): void;
  /** The state is a value to show, such as a font, also to those who can't change it. */
  hasValue?: boolean;
  /** Readers may give it, too. */
  isForReaders?: boolean;
  /** Some documents, such as plain texts, have no formats, and so nothing to do with it. */
  isAboutFormats?: boolean;
}

/** All that one can do with a kind of document, each with what its button shows. */
export class CommandTable<
  Session extends DocumentSession<KindOfView>,
  KindOfView extends View,
  Entry extends TableCommand<Session, KindOfView>,
> {
  private readonly commands: ReadonlyMap<string, Entry>;
  private readonly byState: [stateName: string, command: Entry][];

  constructor(entries: [name: string, command: Entry][]) {
    this.commands = new Map(entries);
    this.byState = entries.map(([name, command]) => [stateNameOf(name), command]);
  }

  get entries(): [name: string, command: Command<Session, KindOfView>][] {
    return Array.from(this.commands.keys(), (name) => [name, this.run]);
  }

  readonly run = (session: Session, view: KindOfView, officeCommand: OfficeCommand): void => {
    const { name } = officeCommand;
    const command = this.commands.get(name);
    if (!command) return;
    if (isAllowed(command, session, view)) command.run(session, view, officeCommand);
    // The page may show what was asked for already, so it needs to hear what has come of it.
    view.forget(stateNameOf(name));
    session.update();
  };

  /** What all buttons show for a user, by the names of their states. A command without a state is always there. */
  statesFor(
    session: Session,
    view: KindOfView,
    stateOf: (command: Entry) => unknown,
  ): Record<string, unknown> {
    const states: Record<string, unknown> = {};
    for (const [name, command] of this.byState) {
      // Whoever writes a plain text could take a font for one to choose.
      const isShown = isAllowed(command, session, view) || (command.hasValue && !session.canEdit(view));
      states[name] = isShown ? (stateOf(command) ?? 'enabled') : 'disabled';
    }
    return states;
  }
}

function isAllowed<KindOfView extends View>(
  { isForReaders, isAboutFormats }: TableCommand<never, never>,
  session: DocumentSession<KindOfView>,
  view: KindOfView,
): boolean {
  return isAboutFormats ? session.canFormat(view) : isForReaders === true || session.canEdit(view);
}

function stateNameOf(name: string): string {
  return name.replace('.vyn:', '');
}
