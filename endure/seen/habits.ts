import { VYNKey } from '../../src/channel/key-codes';
import { press } from '../outages/keys';

/** What another core, page or colleague does in another way than the sample's. */
export interface Habit {
  /** What the core has to tell comes so long after its answer to a "ping". */
  newsMs?: number;
  /** So much later than the rest, it tells that one writes in a cell. */
  writingMs?: number;
  /** It tells of each change twice, and sends the new picture once. */
  tellsTwice?: boolean;
  /** It goes to a slide or sheet without a word. */
  switchesInSilence?: boolean;
  /** It never answers a "ping". */
  isMute?: boolean;
  /** The page's coordinates have decimals, as on phones. */
  hasDecimals?: boolean;
  /** Each click leaves a field, which tells the core something. */
  leavesField?: boolean;
  /** The colleague also sorts. */
  isSorting?: boolean;
}

export const habits: Record<string, Habit> = {
  usual: {},
  'news 50 ms late': { newsMs: 50 },
  'news 200 ms late': { newsMs: 200 },
  'news 500 ms late': { newsMs: 500 },
  'InsertMode late': { writingMs: 150 },
  'InsertMode never': { writingMs: Infinity },
  'invalidations twice': { tellsTwice: true },
  'no "setpart:"': { switchesInSilence: true },
  'no "pong"': { isMute: true },
  decimals: { hasDecimals: true },
  dialogevent: { leavesField: true },
  sorting: { isSorting: true },
};

export const escape = press(VYNKey.ESCAPE);
const dialogEvent = 'dialogevent 5 {"id":"size","cmd":"change","data":"3","type":"edit"}';

/** What the page sends when the user does that. */
export function withHabit(message: string, { hasDecimals, leavesField }: Habit): string[] {
  const isPress = message.startsWith('mouse type=buttondown');
  const sent = hasDecimals ? message.replace(/^(mouse .*x=\d+)( y=\d+)/, '$1.25$2.5') : message;
  return isPress && leavesField ? [dialogEvent, sent] : [sent];
}

/** What the core hears of it. Undefined for what is about nothing that it has. */
export function heardAs(message: string): string | undefined {
  return message === dialogEvent ? undefined : message.replace(/^(mouse .*x=\d+)\.25( y=\d+)\.5/, '$1$2');
}

/** Passes on what the core tells, in its way. */
export class Teller {
  private names = '';
  /** Where the user has gone last. */
  private toldPart = '';

  constructor(
    private readonly habit: Habit,
    private readonly pass: (message: string) => void,
  ) {}

  /** The core has just heard that. */
  note(message: string): void {
    this.toldPart = /^setclientpart part=(\d+)/.exec(message)?.[1] ?? this.toldPart;
  }

  tell(message: string): void {
    const { newsMs = 0, writingMs = 0, tellsTwice, switchesInSilence, isMute } = this.habit;
    if (isMute && message.startsWith('pong')) return;
    if (switchesInSilence && this.isAboutSwitch(message)) return;
    const isWriting = message.startsWith('statechanged: .vyn:InsertMode');
    const lateMs = (message.startsWith('pong') ? 0 : newsMs) + (isWriting ? writingMs : 0);
    if (lateMs === Infinity) return;
    const times = tellsTwice && message.startsWith('invalidatetiles:') ? 2 : 1;
    for (let time = 0; time < times; time += 1)
      if (lateMs > 0) setTimeout(() => this.pass(message), lateMs);
      else this.pass(message);
  }

  private isAboutSwitch(message: string): boolean {
    if (message.startsWith('setpart:')) return message.endsWith(this.toldPart);
    const [, part, names] = /^status(?:update)?: .*current=(\d+)[^\n]*([^]*)/.exec(message) ?? [];
    if (names === undefined) return false;
    const isSame = names === this.names;
    this.names = names;
    return message.startsWith('statusupdate') && isSame && part === this.toldPart;
  }
}
