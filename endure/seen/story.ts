import { vi } from 'vitest';
import { Dice } from '../../e2e/random';
import type { DocumentSession } from '../../sample-core/shared/document-session';
import type { View } from '../../sample-core/shared/view';
import { BarePage } from '../outages/bare-page';
import { join, Line, tell } from '../outages/line';
import { offer } from '../outages/offer';
import { Judge, type Thing } from './judge';

export const lines = ['steady', 'pausing', 'cut', 'cut and forgotten'] as const;

/** One kind of document, and what people do there. */
export interface Scene<Session extends DocumentSession = DocumentSession> {
  open(isForgetful: boolean): Session;
  /** All that one sees, in its order. */
  read(session: Session): Thing[];
  /** Where the core has a user. */
  placeOf(session: Session, view: View): string;
  /** The user's next deed. */
  act(story: Story): Promise<void>;
  /** What somebody else does, who leaves the place alone where the user is. Something new gets this name. */
  change(dice: Dice, session: Session, place: string, name: string): string[];
}

/** Nobody acts sooner on what is in sight. */
const reactionMs = 200;

/**
 * Somebody acts on what the page shows, while others put things in and take them out above and beside. The three of them and the
 * line have dice of their own, so that none of them does anything else when the page does.
 */
export class Story {
  readonly diary: string[] = [];
  readonly dice: Dice;
  readonly delayMs: number;
  readonly line: (typeof lines)[number];
  readonly judge: Judge;
  readonly page: BarePage;
  private readonly startMs = Date.now();
  private readonly life = new AbortController();
  private readonly session: DocumentSession;
  private readonly other: View;
  private user: View | undefined;
  /** What there was to see, and since when. */
  private readonly pictures: { sinceMs: number; things: Thing[] }[] = [];
  /** The page has heard all that the core had told by then. */
  private toldMs = 0;
  private isOver = false;
  private changeCount = 0;

  constructor(
    private readonly scene: Scene,
    private readonly seed: number,
  ) {
    offer.text = undefined;
    this.line = lines[seed % lines.length]!;
    this.dice = this.diceFor(1);
    this.delayMs = this.dice.pick([2, 10, 50, 150, 500]);
    this.page = new BarePage(this.life.signal);
    this.session = scene.open(this.line === 'cut and forgotten');
    this.judge = new Judge(scene.read(this.session), (what) => this.note(what));
    this.watch(true);
    this.other = join(this.session, 1);
    this.page.on('outagereminder', () => this.judge.hearNotice());
  }

  private diceFor(who: number): Dice {
    return new Dice(this.seed * 7919 + who);
  }

  note(what: string): void {
    this.diary.push(`${Date.now() - this.startMs} ${what.replaceAll('\n', '⏎')}`);
  }

  // ---- The user ---------------------------------------------------------------------------------------------

  /** What is in sight. */
  get things(): Thing[] {
    return this.pictures.findLast(({ sinceMs }) => sinceMs <= this.toldMs)!.things;
  }

  /** Does this to what one has just seen. */
  async react(act: () => void): Promise<void> {
    await wait(reactionMs);
    act();
  }

  send(messages: readonly string[]): void {
    for (const message of messages) {
      this.note(`user: ${readable(message)}`);
      this.page.act(message);
      this.listen();
    }
  }

  /** Until one sees what has come of the last deed, or the page has said why not. */
  async untilClear(): Promise<void> {
    const deed = this.judge.deeds.at(-1)!;
    const isClear = (): boolean => deed.toldMs !== undefined || deed.hitMs! <= this.toldMs;
    for (let count = 0; count < 80 && !isClear(); count += 1) await wait(100);
  }

  private listen(): void {
    const { page, judge } = this;
    if (page.notice) {
      this.note(`notice: ${page.notice}`);
      judge.hearNotice();
    }
    page.notice = undefined;
    judge.hearOffer(offer.text ?? '');
  }

  // ---- The core and the line --------------------------------------------------------------------------------

  private watch(isUsersWork: boolean): void {
    const things = this.scene.read(this.session);
    this.judge.compare(things, isUsersWork);
    this.pictures.push({ sinceMs: Date.now(), things });
  }

  private connect(dice: Dice): void {
    const { session, page, judge, scene, delayMs } = this;
    const line = new Line(
      session,
      () => delayMs + (dice.chance(10) > 0 ? 0 : dice.chance(delayMs)),
      (message, sentMs) => {
        this.toldMs = sentMs;
        page.hear(message);
        this.listen();
      },
      (message, view, sentMs) => {
        this.listen();
        judge.look(sentMs, () => scene.placeOf(session, view));
        if (!message.startsWith('ping')) this.note(`core hears ${readable(message)}`);
        tell(session, view, message);
        this.watch(true);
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
      const messages = scene.change(dice, session, scene.placeOf(session, user!), name);
      this.note(`others: ${messages.map(readable).join(', ')}`);
      for (const message of messages) tell(session, this.other, message);
      this.watch(false);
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
      this.isOver = true;
    };
    void Promise.all([act(), this.disturb(this.diceFor(3)), this.fail(lineDice)]);
    const isBusy = (): boolean =>
      !this.isOver || page.gap.isAway || page.turns.isHolding || !page.delivery.isSettled;
    for (let restMs = 3000; restMs > 0; restMs = isBusy() ? 3000 : restMs - 100) {
      await vi.advanceTimersByTimeAsync(100);
      this.listen();
    }
    judge.look(Infinity, () => this.scene.placeOf(this.session, this.user!));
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
