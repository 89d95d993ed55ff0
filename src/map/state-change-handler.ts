import type { MapEvents } from './events';
import { Handler } from './handler';

/**
 * What the core reported last for a command: a text such as "true" or a font's name, a value read from JSON, or
 * nothing.
 */
export type CommandState = unknown;

/** Keeps the last state of each office command, for whoever can't wait until it changes again. */
export class StateChangeHandler extends Handler {
  // The names come from the core, and one may be called "constructor".
  private readonly items: Record<string, CommandState> = Object.create(null);

  protected override addHooks(signal: AbortSignal): void {
    this.map.on('commandstatechanged', (event) => this.onStateChanged(event), signal);
  }

  /** All states, for those who come late and catch up. */
  getItems(): Readonly<Record<string, CommandState>> {
    return this.items;
  }

  /** The prefix ".vyn:" may be left out. */
  getItemValue(command: string): CommandState {
    return this.items[withPrefix(command)];
  }

  setItemValue(command: string, state: CommandState): void {
    this.items[withPrefix(command)] = state;
  }

  onStateChanged({ commandName, state }: MapEvents['commandstatechanged']): void {
    const wasMaster = this.getItemValue('SlideMasterPage') === 'true';
    this.items[commandName] = readState(state);
    // The core also tells that nothing has changed, as when a document opens.
    if ((this.getItemValue('SlideMasterPage') === 'true') !== wasMaster) this.forgetTiles();
    if (commandName === '.vyn:FormatPaintbrush')
      this.map.getPane('mapPane').classList.toggle('bucket-cursor', state === 'true');
    this.markMasterView();
  }

  /** A slide and its master have the same number, and the tiles of one must not be shown for the other. */
  private forgetTiles(): void {
    const layer = this.map.docLayer;
    if (!layer) return;
    layer.masterPageChanged = true;
    layer.onMessage('invalidatetiles: EMPTY');
  }

  private markMasterView(): void {
    const state = this.getItemValue('SlideMasterPage');
    const isMaster = Boolean(state) && state !== 'false' && state !== 'undefined';
    const classes = this.map.options.documentContainer?.classList;
    classes?.toggle('slide-master-mode', isMaster);
    classes?.toggle('slide-normal-mode', !isMaster);
  }
}

function withPrefix(command: string): string {
  return !command || command.startsWith('.vyn:') ? command : `.vyn:${command}`;
}

function readState(state: unknown): CommandState {
  if (typeof state === 'object') return state ?? undefined;
  if (typeof state !== 'string') return undefined;
  const start = state.indexOf('{');
  if (start < 0) return state;
  try {
    return JSON.parse(state.slice(start));
  } catch {
    // Some texts just have a brace in them.
    return state;
  }
}
