import { beforeEach, expect, test, vi } from 'vitest';
import type { SheetSession } from '../../sample-core/sheets/sheet-session';
import { VYNKey } from '../../src/channel/key-codes';
import { BarePage } from './bare-page';
import { enter, goTo, press, type } from './keys';
import { join, Line, openSession, tell } from './line';
import { offer } from './offer';
import { cellKeys } from './sheets';

vi.mock('../../src/typing/lost-connection/unsent-text', () => import('./offer'));

const enterAll = (...texts: string[]): string[] => texts.flatMap((text) => [type(text), enter]);
/** For long enough that the page knows what has come of all before. */
const rest = '';
const toTwo = 'setclientpart part=1';
const [undo, redo] = ['vyn .vyn:Undo', 'vyn .vyn:Redo'];
const sheetPlot = cellKeys();
const file = JSON.stringify({ sheets: ['One', 'Two'].map((name) => ({ name, cells: {} })) });

interface Case {
  what: string;
  /** What somebody else writes during the outage, and where, or the command that is given there. */
  theirs: [address: string, text: string];
  /** Done from B2 on before the line falls silent, before the page notices, and after the outage. */
  before?: string[];
  /** The line goes before the page has made sure that it knows all that came of that. */
  isSudden?: boolean;
  /** Arrives after that, but the core's answers don't. */
  unanswered?: string[];
  lost: string[];
  /** Done when the page knows that the document is away. */
  away?: string[];
  /** Nobody was there for so long that the core has closed the document. */
  isReadAnew?: boolean;
  after?: string[];
  expected: string;
  offered?: string;
  /** That not everything could be done. */
  isTold?: boolean;
}

beforeEach(() => {
  vi.useFakeTimers();
  offer.text = undefined;
});

test.each<Case>([
  {
    what: 'a formula that shows nothing is not written over',
    ...{ theirs: ['B4', '=""'], lost: enterAll('a', 'b', 'c', 'd') },
    ...{ expected: 'B2=a B3=b B4==""', offered: 'c\nd' },
  },
  {
    what: 'nor is a text below the cell where one began a line with Tab',
    ...{ theirs: ['B4', 'z'], before: [type('a'), press(VYNKey.TAB)], lost: enterAll('b', 'c', 'd') },
    ...{ expected: 'B2=a B3=c B4=z C2=b', offered: 'd' },
  },
  {
    what: 'nor is it deleted, and the user is told so',
    ...{ theirs: ['B4', 'z'], lost: [...enterAll('a', 'b'), press(VYNKey.DELETE)] },
    // What one types next would be offered, too.
    ...{ expected: 'B2=a B3=b B4=z', offered: '', isTold: true },
  },
  {
    what: 'who undoes something above a text, and goes back, writes on there',
    ...{ theirs: ['B3', 'z'], lost: [...enterAll('a'), undo, redo, goTo('B2'), ...enterAll('b')] },
    ...{ expected: 'B2=b B3=z' },
  },
  {
    what: 'who has gone to another sheet writes there, although a text from before is on offer',
    ...{ theirs: ['B3', 'z'], lost: [...enterAll('a', 'b'), 'setclientpart part=1'] },
    ...{ after: [goTo('B3'), ...enterAll('c')], expected: 'B2=a B3=z Two!B3=c', offered: 'b' },
  },
  {
    what: 'who goes to another sheet after that writes there',
    ...{ theirs: ['B3', 'z'], lost: enterAll('a', 'b'), after: ['setclientpart part=1', ...enterAll('c')] },
    ...{ expected: 'B2=a B3=z Two!A1=c', offered: 'b' },
  },
  {
    what: 'who has gone to another sheet before the outage is still there when all is on offer',
    ...{ theirs: ['B2', 'z'], before: [...enterAll('a'), 'setclientpart part=1'], isSudden: true },
    ...{ lost: enterAll('b'), after: [goTo('B5'), ...enterAll('c')] },
    ...{ expected: 'B2=z Two!B5=c', offered: 'b' },
  },
  {
    what: 'what one has written on another sheet comes once, although the core told nothing of it any more',
    ...{ theirs: ['D9', 'z'], before: [toTwo, 'setclientpart part=0'] },
    ...{ unanswered: [...enterAll('a'), toTwo, ...enterAll('b')], lost: enterAll('c') },
    expected: 'B2=a D9=z Two!A1=b Two!A2=c',
  },
  {
    what: 'a newer text is on offer where an older one is in its place again',
    ...{ theirs: ['B3', 'z'], before: [...enterAll('a', 'b'), goTo('B2'), ...enterAll('new')] },
    ...{ isSudden: true, lost: enterAll('c'), expected: 'B2=a B3=z', offered: 'b\n\nnew\nc' },
  },
  {
    what: 'nothing comes into another column when one had gone back and forth before others put one in',
    ...{ theirs: ['A1', 'vyn .vyn:InsertColumns'], isSudden: true },
    ...{ before: [...enterAll('a', 'b'), press(VYNKey.UP), ...enterAll('new'), rest, enter] },
    ...{ lost: enterAll('c'), expected: 'C2=a C3=new', offered: 'c' },
  },
  {
    what: 'nor when the core had yet to tell where that had led',
    ...{ theirs: ['A1', 'vyn .vyn:InsertColumns'], isSudden: true },
    ...{ before: [...enterAll('a', 'b'), press(VYNKey.UP), ...enterAll('new')] },
    ...{ lost: enterAll('c'), expected: 'C2=a C3=new', offered: 'new\nc' },
  },
  {
    what: 'who has just gone back to a sheet goes on there in the same cell when the core has read it anew',
    ...{ theirs: ['D9', 'z'], before: [...enterAll('a'), toTwo, goTo('C5')], isReadAnew: true },
    ...{ lost: ['setclientpart part=0'], away: enterAll('b'), expected: 'B2=a B3=b D9=z' },
  },
])('$what', async ({ expected, offered, isTold = false, ...outage }) => {
  const { theirs, before = [], isSudden = false, unanswered = [], lost, away = [], after = [] } = outage;
  const life = new AbortController();
  const page = new BarePage(life.signal);
  let session = openSession(sheetPlot.documentName, file) as SheetSession;
  const other = join(session, 1);
  let isDeaf = false;
  const connect = (): void => {
    isDeaf = false;
    const hear = (message: string): void => void (isDeaf || page.hear(message));
    page.connect(new Line(session, () => 20, hear));
  };
  connect();
  await vi.advanceTimersByTimeAsync(1000);
  page.act(goTo('B2'));
  await vi.advanceTimersByTimeAsync(1000);
  for (const message of before) {
    if (message !== rest) page.act(message);
    await vi.advanceTimersByTimeAsync(isSudden && message !== rest ? 20 : 500);
  }
  isDeaf = unanswered.length > 0;
  for (const message of unanswered) page.act(message);
  if (isDeaf) await vi.advanceTimersByTimeAsync(4000);
  const { line } = page;
  line!.fallSilent();
  for (const message of lost) page.act(message);
  page.disconnect();
  void line!.close();
  const [place, text] = theirs;
  const theirMessages = text.startsWith('vyn ') ? [text] : enterAll(text);
  for (const message of [goTo(place), ...theirMessages]) tell(session, other, message);
  for (const message of away) page.act(message);
  if (outage.isReadAnew) {
    session = openSession(sheetPlot.documentName, session.document.json) as SheetSession;
    join(session, 1);
  }
  connect();
  await vi.advanceTimersByTimeAsync(5000);
  for (const message of after) page.act(message);
  await vi.advanceTimersByTimeAsync(1000);
  life.abort();
  const isNoticeShown = page.notice !== undefined;
  expect({ cells: sheetPlot.read(session), offered: offer.text?.trim(), isNoticeShown }).toEqual({
    cells: expected,
    offered,
    isNoticeShown: isTold,
  });
});

test.each([
  ['put in a row', 'InsertRows', 'B3=a B4=b', 'B5=c B6=d'],
  ['take out a row', 'DeleteRows', 'B1=a B2=b', 'B3=c B4=d'],
  ['put in a column', 'InsertColumns', 'C2=a C3=b', 'C4=c C5=d'],
])('whenever others %s right after an outage, nothing comes elsewhere', async (_, command, written, next) => {
  const outcomes = new Set<string>();
  for (let delayMs = 0; delayMs < 800; delayMs += 5) {
    const life = new AbortController();
    const page = new BarePage(life.signal);
    const session = openSession(sheetPlot.documentName, file) as SheetSession;
    const other = join(session, 1);
    const connect = (): void =>
      page.connect(
        new Line(
          session,
          () => 20,
          (message) => page.hear(message),
        ),
      );
    connect();
    await vi.advanceTimersByTimeAsync(1000);
    for (const messages of [[goTo('B2')], enterAll('a', 'b')]) {
      for (const message of messages) page.act(message);
      await vi.advanceTimersByTimeAsync(1000);
    }
    const { line } = page;
    line!.fallSilent();
    for (const message of enterAll('c', 'd')) page.act(message);
    page.disconnect();
    void line!.close();
    connect();
    await vi.advanceTimersByTimeAsync(delayMs);
    for (const message of [goTo('A1'), `vyn .vyn:${command}`]) tell(session, other, message);
    await vi.advanceTimersByTimeAsync(5000);
    life.abort();
    outcomes.add(`${sheetPlot.read(session)}, and ${offer.text?.trim().replace('\n', ' ') ?? 'nothing'}`);
    offer.text = undefined;
  }
  expect([...outcomes].sort()).toEqual([`${written} ${next}, and nothing`, `${written}, and c d`]);
});
