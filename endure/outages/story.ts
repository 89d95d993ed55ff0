import { vi } from 'vitest';
import { Dice } from '../../e2e/random';
import type { DocumentSession } from '../../sample-core/shared/document-session';
import type { View } from '../../sample-core/shared/view';
import { showTyped } from '../../src/typing/lost-connection/typed-summary';
import { kindOf } from '../../src/channel/message-kinds';
import { isInCells } from '../../src/typing/lost-connection/open-cell';
import { BarePage } from './bare-page';
import { isClick } from './keys';
import { join, Line, openSession, tell } from './line';
import { offer } from './offer';

export interface Setting {
  /** The core knows nobody who comes back. */
  isForgetful: boolean;
  isAlone: boolean;
}

/** A document as it is open at a core, and those who write in it. */
export interface Copy<Session extends DocumentSession = DocumentSession> {
  session: Session;
  user: View;
  other: View | undefined;
}

/** What the page shows. */
export interface Seen {
  /** That a shape is selected. Undefined for who has just clicked at one, and may be faster than the core. */
  hasFrame: boolean | undefined;
  /** This slide, from 0. */
  part: number;
}

/** What people do in one kind of document. Each of them is asked with the document as it would be without outages. */
export interface Plot<Session extends DocumentSession = DocumentSession> {
  documentName: string;
  createFile(dice: Dice): string;
  /** The way to where the user begins. */
  sitDown(dice: Dice): string[];
  /** What the user has written there before all this. */
  warmUp?(dice: Dice): string[];
  /** The next key of the user, or some that belong together. */
  act(dice: Dice, copy: Copy<Session>, setting: Setting, seen: Seen): string[];
  /** The same for somebody else, who keeps out of the user's way. */
  actBeside(dice: Dice, copy: Copy<Session>): string[];
  /** Ends what is half done. */
  lastKeys: string[];
  /** The user's part of the document. */
  read(session: Session): string;
  /** Whether the document may be so while the rest is on offer. */
  isOnTheWay(found: string, offered: string, history: History): boolean;
}

export interface History {
  /** All that the user's part would have been, before and after each action. */
  states: readonly string[];
  actions: readonly string[];
}

const minuteMs = 60_000;
const hourMs = 60 * minuteMs;

/**
 * Somebody writes for a moment, on a line that fails several times. All of it also goes straight to a twin of the document,
 * which tells what must come of it.
 */
export class Story<Session extends DocumentSession> {
  readonly diary: string[] = [];
  outageCount = 0;
  private readonly dice: Dice;
  private readonly life = new AbortController();
  private readonly page = new BarePage(this.life.signal);
  private readonly real: Copy<Session>;
  private readonly twin: Copy<Session>;
  readonly states: string[] = [];
  readonly actions: string[] = [];
  private readonly delayMs: number;
  private readonly startMs = Date.now();
  private isFailing = true;
  private isWriting = true;
  /** When the document will be back. */
  private backMs = 0;

  constructor(
    private readonly plot: Plot<Session>,
    private readonly setting: Setting,
    seed: number,
  ) {
    offer.text = undefined;
    Line.lateCount = 0;
    this.dice = new Dice(seed * 7919 + 1);
    this.delayMs = this.dice.pick(process.env.DELAYS?.split(',').map(Number) ?? [1, 5, 20, 60, 150, 400]);
    const file = plot.createFile(this.dice);
    this.twin = this.open(file, (session) => join(session, 0));
    this.real = this.open(file, (session) => this.connect(session).view);
  }

  /** `asked` when the page has left it to the user where the last words belong. */
  async play(): Promise<'right' | 'asked' | 'wrong'> {
    const { dice, plot } = this;
    await vi.advanceTimersByTimeAsync(2000);
    for (const message of plot.sitDown(dice)) this.act(message);
    await vi.advanceTimersByTimeAsync(3000);
    for (const message of plot.warmUp?.(dice) ?? []) this.act(message);
    await vi.advanceTimersByTimeAsync(3000);
    void this.fail().then(() => (this.isFailing = false));
    void Promise.all([this.write(), this.writeBeside()]).then(() => (this.isWriting = false));
    // On a slow line, to do again what one has done on several sheets takes minutes.
    for (let seconds = 0; seconds < 600 && !this.isOver; seconds += 1)
      await vi.advanceTimersByTimeAsync(Math.max(1000, this.backMs - Date.now()));
    this.life.abort();
    vi.clearAllTimers();
    const [found, expected] = [plot.read(this.real.session), plot.read(this.twin.session)];
    this.states.push(expected);
    const offered = offer.text ?? this.page.notice;
    this.note(JSON.stringify({ expected, found, offered }, undefined, 1));
    if (!this.isOver) return 'wrong';
    if (offered !== undefined) return plot.isOnTheWay(found, offered, this) ? 'asked' : 'wrong';
    return found === expected ? 'right' : 'wrong';
  }

  private get isOver(): boolean {
    const { gap, delivery, isHoldingKeys } = this.page;
    return Line.lateCount === 0 && !this.isWriting && !isHoldingKeys && !gap.isOpen && delivery.isSettled;
  }

  private get isAsked(): boolean {
    return (offer.text ?? this.page.notice) !== undefined;
  }

  private open(file: string, arrive: (session: Session) => View): Copy<Session> {
    const { documentName: name } = this.plot;
    const session = openSession(name, file, this.setting.isForgetful) as Session;
    return { session, user: arrive(session), other: this.setting.isAlone ? undefined : join(session, 1) };
  }

  private connect(session: Session): Line {
    const { dice, delayMs, page } = this;
    const line = new Line(session, () => delayMs + (dice.chance(20) > 0 ? 0 : dice.chance(delayMs + 20)), {
      core: (message) => this.note('core hears', message),
      page: (message) => {
        if (
          /^(pong|graphicselection|invalidatecursor|cursorvisible|setpart|textselectioncontent|celladdress|cellformula)/.test(
            message,
          )
        )
          this.note('page hears', message);
        page.hear(message);
      },
    });
    page.connect(line);
    return line;
  }

  /** Often again before the page has found its place. */
  private async fail(): Promise<void> {
    const { dice, page } = this;
    await wait(dice.chance(2000));
    for (let left = 1 + dice.chance(3); left > 0 && !this.isAsked; left -= 1) {
      this.outageCount += 1;
      this.note('the line falls silent');
      page.line!.isSilent = true;
      await wait(dice.pick([0, 0, 100, 700, 2500]));
      this.note('the page notices');
      page.disconnect();
      const awayMs =
        dice.chance(6) > 0 ? dice.pick([1, 100, 1000]) : dice.pick([10_000, 5 * minuteMs, 3 * hourMs]);
      this.note(`the document is away for ${awayMs} ms`);
      this.backMs = Date.now() + awayMs;
      await wait(awayMs);
      const othersLeave = !this.setting.isAlone && dice.chance(4) === 0;
      if (othersLeave) this.sendOthersAway();
      this.connect(this.real.session);
      await wait(dice.chance(dice.pick([12 * this.delayMs, 3000])));
      if (othersLeave) this.callOthersBack();
    }
  }

  /** In bursts, and not on while the page asks something. */
  private async write(): Promise<void> {
    const { dice, plot } = this;
    const paceMs = dice.pick([40, 120, 250]);
    while (this.isFailing && !this.isAsked) {
      const messages = plot.act(dice, this.twin, this.setting, this.seen);
      // Whoever sees that the document is away only types.
      if (
        !process.env.STUBBORN &&
        this.page.gap.isOpen &&
        !messages.every((message) => kindOf(message) === 'typing')
      ) {
        await wait(paceMs);
        continue;
      }
      if (messages.length === 0) await wait(paceMs);
      for (const message of messages) {
        if (!this.isAsked) this.act(message);
        // The page tells of a click when the button is up again.
        if (!isClick(message)) await wait(paceMs);
      }
      if (dice.chance(15) === 0) await this.rest(1500);
    }
    if (!this.isAsked) for (const message of plot.lastKeys) this.act(message);
  }

  private get seen(): Seen {
    const { graphicSelection, selectedPart } = this.page.docLayer;
    const hasClicked = this.actions.at(-1)?.startsWith('mouse ');
    return { hasFrame: graphicSelection.isAny || (hasClicked ? undefined : false), part: selectedPart };
  }

  private act(message: string): void {
    const { twin, plot } = this;
    this.note('user sends', message);
    this.states.push(plot.read(twin.session));
    // While the document is away, nothing but typing is done, and one sees that.
    if (
      !this.page.gap.isOpen ||
      kindOf(message) === 'typing' ||
      message.startsWith('setclientpart') ||
      (plot.documentName.endsWith('.sheet') && isInCells(message))
    )
      tell(twin.session, twin.user, message);
    this.states.push(plot.read(twin.session));
    this.actions.push(message);
    this.page.act(message);
  }

  /** The user finds nobody else there, but what they wrote until then. */
  private sendOthersAway(): void {
    this.note('the others leave');
    for (const copy of [this.twin, this.real]) {
      void copy.session.leave(copy.other!);
      copy.other = undefined;
    }
  }

  private callOthersBack(): void {
    this.note('the others are back');
    for (const copy of [this.twin, this.real]) copy.other = join(copy.session, 1);
  }

  private async writeBeside(): Promise<void> {
    while (this.isFailing && !this.setting.isAlone) {
      for (const message of this.twin.other ? this.plot.actBeside(this.dice, this.twin) : [])
        for (const { session, other } of [this.twin, this.real]) tell(session, other!, message);
      await (this.dice.chance(20) > 0 ? wait(this.dice.chance(600)) : this.rest(600));
    }
  }

  /** Until the document is back when it takes long. */
  private async rest(mostMs: number): Promise<void> {
    const awayMs = this.backMs - Date.now();
    await wait(awayMs < minuteMs ? this.dice.chance(mostMs) : awayMs);
  }

  private note(what: string, message = ''): void {
    const shown = showTyped([message]);
    const short = message === '' || shown === '' ? message : shown;
    this.diary.push(`${Date.now() - this.startMs} ${what} ${short.replaceAll('\n', '⏎')}`);
  }
}

function wait(delayMs: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, delayMs));
}
