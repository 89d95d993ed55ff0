import { vi } from 'vitest';
import { Dice } from '../../e2e/random';
import { Teller } from '../../sample-core/habits';
import type { DocumentSession } from '../../sample-core/shared/document-session';
import type { Rectangle } from '../../sample-core/shared/rectangle';
import type { View } from '../../sample-core/shared/view';
import { BarePage } from '../outages/bare-page';
import { backspace } from '../outages/keys';
import { join, Line, tell } from '../outages/line';
import { offer } from '../outages/offer';
import { escape, type Habit, heardAs, withHabit } from './habits';
import { Judge, longestWaitMs, type Said, type Thing } from './judge';

/** How long the core takes to answer, there and back. */
export const answersMs = [4, 20, 100, 300, 1000] as const;
export const lines = ['steady', 'pausing', 'cut', 'cut and forgotten'] as const;

/** One kind of document, and what people do there. */
export interface Scene<Session extends DocumentSession = DocumentSession> {
  open(isForgetful: boolean): Session;
  /** All that one sees, in its order. */
  read(session: Session): Thing[];
  /** Where the core has a user. */
  placeOf(session: Session, view: View): string;
  /** The things are slides or sheets. */
  isList?: boolean;
  /** Others select a thing before they do something to it. */
  isSelectedFirst?: boolean;
  /** The user's next deed. */
  act(story: Story): Promise<void>;
  /** What somebody else does, who leaves the place alone where the user is. Something new gets this name. */
  change(dice: Dice, session: Session, place: string, name: string, habit: Habit): string[];
}

export interface StoryOptions {
  habit?: Habit;
  isAlone?: boolean;
}

/** Until one sees what the page has heard. */
const usualPaintingMs = 10;
/** Nobody acts sooner on what is in sight. */
export const reactionMs = 200;

/**
 * Somebody acts on what the page shows, while others put things in and take them out above and beside. The three of them and the
 * line have dice of their own, so that none of them does anything else when the page does.
 */
export class Story {
  readonly diary: string[] = [];
  readonly dice: Dice;
  readonly answerMs: (typeof answersMs)[number];
  readonly line: (typeof lines)[number];
  readonly judge: Judge;
  readonly page: BarePage;
  private readonly startMs = Date.now();
  private readonly life = new AbortController();
  private readonly session: DocumentSession;
  private readonly other: View | undefined;
  readonly habit: Habit;
  /** The page waits for something that never comes. */
  isStuck = false;
  /** How often the page has pressed Escape by itself. */
  escapeCount = 0;
  private user: View | undefined;
  /** What there was to see, and since when. */
  private readonly pictures: { sinceMs: number; things: Thing[] }[] = [];
  /** At which time the page had heard all that the core had told by then. */
  private readonly heard = [{ atMs: 0, toldMs: 0 }];
  private readonly ids = new Set<string>();
  private partInSight: string | undefined;
  private isOver = false;
  private changeCount = 0;

  constructor(
    private readonly scene: Scene,
    private readonly seed: number,
    { habit = {}, isAlone = false }: StoryOptions = {},
  ) {
    this.habit = habit;
    offer.text = undefined;
    this.line = lines[seed % lines.length]!;
    this.dice = this.diceFor(1);
    this.answerMs = this.dice.pick(answersMs);
    this.page = new BarePage(this.life.signal);
    this.page.paintingMs = habit.paintingMs ?? 0;
    this.session = scene.open(this.line === 'cut and forgotten');
    this.judge = new Judge(scene.read(this.session), (what) => this.note(what));
    this.watch();
    if (!isAlone) this.other = join(this.session, 1);
    this.note(`a ${this.line} line, ${this.answerMs} ms to the answer`);
    this.page.on('documentaway', ({ isAway }) => this.note(`the document is ${isAway ? 'away' : 'back'}`));
    this.page.on('outagereminder', () => this.hearNotice('The document is away.', true));
  }

  private diceFor(who: number): Dice {
    return new Dice(this.seed * 7919 + who);
  }

  note(what: string): void {
    // Slides have long names.
    const shortNames = what.replace(
      /\b[\da-f]{12}\b/g,
      (id) => `s${this.ids.add(id) && [...this.ids].indexOf(id)}`,
    );
    this.diary.push(`${Date.now() - this.startMs} ${shortNames.replaceAll('\n', '⏎')}`);
  }

  private get paintingMs(): number {
    return this.habit.paintingMs ?? usualPaintingMs;
  }

  // ---- The user ---------------------------------------------------------------------------------------------

  /** What is in sight. */
  get things(): Thing[] {
    return this.thingsAt(this.knownMs(Date.now() - this.paintingMs));
  }

  /** What one has seen by now. */
  get seenThings(): Thing[] {
    return this.thingsAt(this.knownMs(Date.now() - this.paintingMs - reactionMs));
  }

  get isAlone(): boolean {
    return this.other === undefined;
  }

  /** What one can click. */
  get targets(): (Thing & { at: Rectangle })[] {
    return this.things.filter((thing) => thing.at !== undefined) as (Thing & { at: Rectangle })[];
  }

  /** Others have deleted it, and one has had the time to see that. */
  isSeenGone(name: string): boolean {
    return !this.thingsAt(this.knownMs(Date.now() - reactionMs)).some((thing) => thing.name === name);
  }

  private thingsAt(ms: number): Thing[] {
    return (this.pictures.findLast(({ sinceMs }) => sinceMs <= ms) ?? this.pictures[0]!).things;
  }

  send(messages: readonly string[]): void {
    for (const message of messages) {
      this.note(`user: ${readable(message)}`);
      if (message === escape) this.escapeCount -= 1;
      const pressedMs = Date.now();
      for (const sent of withHabit(message, this.habit))
        this.page.turns.sendLate(pressedMs, () => this.page.act(sent));
      this.listen();
    }
  }

  /**
   * One looks what one's last keys have done. With others there, some don't for long. Who is alone and clicks the old picture hits what
   * their own keys have moved there.
   */
  async untilShown(): Promise<void> {
    const { page, other, habit } = this;
    const isWaiting = (ms: number): boolean => ms < 500 || (!other && !page.isAway);
    // Nobody knows when a core without answers has got something.
    const isUnderWay = (): boolean => !habit.isMute && !page.delivery.isSettled;
    for (let ms = 0; isWaiting(ms) && isUnderWay(); ms += 10) await wait(10);
    await wait(2 * this.paintingMs + (other ? 0 : (habit.newsMs ?? 0)));
  }

  /** Until one sees what has come of the last deed, or the page has said why not. */
  async untilClear(): Promise<void> {
    const deed = this.judge.deeds.at(-1)!;
    const isClear = (): boolean => deed.toldMs !== undefined || deed.hitMs! < this.heard.at(-1)!.toldMs;
    while (!isClear() && Date.now() < deed.doneMs + longestWaitMs) await wait(100);
  }

  private listen(): void {
    const { page, judge } = this;
    if (page.notice) this.hearNotice(page.notice);
    page.notice = undefined;
    if (this.scene.isList && page.partInSight !== this.partInSight) {
      this.partInSight = page.partInSight;
      this.note(`in sight: ${page.partInSight}`);
    }
    judge.hearOffer(offer.text ?? '');
  }

  private hearNotice(notice: string, isAway = false): void {
    this.note(`notice: ${notice}`);
    if (notice.endsWith('something else may have changed.')) this.judge.hearMishap();
    else this.judge.hearNotice(isAway);
  }

  // ---- The core and the line --------------------------------------------------------------------------------

  /** Looks what has become of the document, by what the user has said or by others. */
  private watch(said?: Said): void {
    const things = this.scene.read(this.session);
    this.judge.compare(things, said);
    this.pictures.push({ sinceMs: Date.now(), things });
  }

  /** What the page could have heard when it said something. What has come in the same moment may have come after. */
  private knownMs(sentMs: number): number {
    return this.heard.findLast(({ atMs }) => atMs < sentMs)!.toldMs;
  }

  private connect(dice: Dice): void {
    const { session, page, judge, scene } = this;
    const delayMs = this.answerMs / 2;
    // What is said in one go arrives together.
    let packet = { ms: 0, delayMs };
    const findDelayMs = (): number => {
      const ms = Date.now();
      const lateMs = dice.chance(10) > 0 ? 0 : dice.chance(delayMs);
      if (packet.ms !== ms) packet = { ms, delayMs: delayMs + lateMs };
      return packet.delayMs;
    };
    const teller = new Teller(this.habit, (frame) => {
      if (page.line !== line) return;
      page.hear(String(frame));
      this.listen();
    });
    const line = new Line(
      session,
      findDelayMs,
      (message, sentMs) => {
        const hear = (): void => void this.heard.push({ atMs: Date.now(), toldMs: sentMs });
        if (this.habit.newsMs) setTimeout(hear, this.habit.newsMs);
        else hear();
        teller.tell(message);
      },
      (sent, view, sentMs) => {
        const message = heardAs(sent);
        if (message === undefined) return;
        teller.note(message);
        if (message === escape) this.escapeCount += 1;
        this.listen();
        const said = { message, sentMs, knownMs: this.knownMs(sentMs) };
        judge.look(said, () => scene.placeOf(session, view));
        tell(session, view, message);
        if (message.startsWith('ping')) return;
        this.note(`core hears ${readable(message)}`);
        this.watch(said);
      },
    );
    this.user = line.view;
    page.connect(line);
  }

  private async fail(dice: Dice): Promise<void> {
    while (this.line !== 'steady') {
      await wait(2000 + dice.chance(8000));
      if (this.isOver) return;
      const line = this.page.line!;
      this.note('the line falls silent');
      line.fallSilent();
      if (this.line === 'pausing') {
        await wait(1000 + dice.chance(6000));
        line.goOn();
        this.note('it goes on');
        continue;
      }
      await wait(dice.pick([0, 500, 3000]));
      this.page.disconnect();
      void line.close();
      this.note('it is cut');
      await wait(dice.pick([100, 1500, 4000]));
      this.connect(dice);
      this.note('it is back');
    }
  }

  // ---- The others -------------------------------------------------------------------------------------------

  private async disturb(dice: Dice): Promise<void> {
    const paceMs = Number(process.env['PACE'] ?? dice.pick([1000, 3000, 10_000]));
    while (!this.isOver) {
      await wait(dice.chance(2 * paceMs));
      const { scene, session, user } = this;
      const name = `n${(this.changeCount += 1)}`;
      const messages = scene.change(dice, session, scene.placeOf(session, user!), name, this.habit);
      this.note(`others: ${messages.map(readable).join(', ')}`);
      for (const message of messages) {
        // What is selected is told before it is deleted.
        if (message === backspace) await wait(10);
        // One has to find it in a menu.
        if (message.startsWith('vyn .vyn:Sort')) {
          await wait(500);
          this.page.sortedMs = Date.now();
        }
        tell(session, this.other!, message);
        if (!scene.isSelectedFirst) continue;
        // The core tells what is selected.
        this.watch();
        await wait(10);
      }
      this.watch();
    }
  }

  // ---- All of it --------------------------------------------------------------------------------------------

  async play(): Promise<void> {
    const { page, judge } = this;
    const lineDice = this.diceFor(2);
    this.connect(lineDice);
    await vi.advanceTimersByTimeAsync(4000);
    const act = async (): Promise<void> => {
      while (judge.deeds.length < 10) await this.scene.act(this);
      await wait(2000);
    };
    const acting = act().finally(() => (this.isOver = true));
    if (this.other) void this.disturb(this.diceFor(3));
    void this.fail(lineDice);
    const endMs = Date.now() + 1_200_000;
    for (let restMs = 3000; restMs > 0; restMs = this.isOver && page.isAtRest ? restMs - 100 : 3000) {
      await vi.advanceTimersByTimeAsync(100);
      this.listen();
      this.isStuck = Date.now() > endMs;
      if (this.isStuck) break;
    }
    if (!this.isStuck) await acting;
    const place = this.scene.placeOf(this.session, this.user!);
    judge.look({ message: '', sentMs: Infinity, knownMs: Infinity }, () => place);
    // The page shows the slide or sheet where the core has the user.
    if (this.scene.isList) judge.expect('be', page.partInSight ?? '').hits.push(place);
    for (const deed of judge.deeds) this.note(`${judge.verdictOf(deed)}: ${judge.describe(deed)}`);
    this.life.abort();
    vi.clearAllTimers();
  }
}

function readable(message: string): string {
  return decodeURIComponent(
    message.replaceAll('%', (sign, at: number) => (/^%[\dA-F]{2}/.test(message.slice(at)) ? sign : '%25')),
  ).trim();
}

export function wait(delayMs: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, delayMs));
}
