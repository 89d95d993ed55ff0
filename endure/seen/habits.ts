import type { Habits } from '../../sample-core/habits';
import { VYNKey } from '../../src/channel/key-codes';
import { press } from '../outages/keys';

/** What another core, page or colleague does in another way than the sample's. */
export interface Habit extends Partial<Habits> {
  /** The page's coordinates have decimals, as on phones. */
  hasDecimals?: boolean;
  /** Each click leaves a field, which tells the core something. */
  leavesField?: boolean;
  /** The new picture comes so long after the news of a change. */
  paintingMs?: number;
  /** The colleague also sorts. */
  isSorting?: boolean;
  /** The colleague also takes back what they have done. */
  isUndoing?: boolean;
}

export const habits: Record<string, Habit> = {
  usual: {},
  'news 50 ms late': { newsMs: 50 },
  'news 200 ms late': { newsMs: 200 },
  'news 500 ms late': { newsMs: 500 },
  'InsertMode late': { writingMs: 150 },
  'InsertMode never': { writingMs: 'never' },
  'invalidations twice': { tellsTwice: true },
  'no "setpart:"': { switchesInSilence: true },
  'no "pong"': { isMute: true },
  'shapes cleared first': { clearsShapeFirst: true },
  decimals: { hasDecimals: true },
  dialogevent: { leavesField: true },
  'pictures 300 ms late': { paintingMs: 300 },
  sorting: { isSorting: true },
  undoing: { isUndoing: true },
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
