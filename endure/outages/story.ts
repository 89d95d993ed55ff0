import { vi } from 'vitest';
import { Dice } from '../../e2e/random';
import type { DocumentSession } from '../../sample-core/shared/document-session';
import type { View } from '../../sample-core/shared/view';
import { kindOf } from '../../src/channel/message-kinds';
import { isInCells } from '../../src/typing/place/cell-steps';
import { BarePage } from './bare-page';
import { correct, isClick, type, uncorrect } from './keys';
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

/** What people do in one kind of document. Each of them is asked with the document as it would be without outages. */
export interface Plot<Session extends DocumentSession = DocumentSession> {
  documentName: string;
  createFile(dice: Dice): string;
  /** The way to where the user begins, and what is written there before all this. */
  sitDown(dice: Dice): string[];
  /** The next key of the user, or some that belong together. */
  act(dice: Dice, copy: Copy<Session>, setting: Setting): string[];
  /** The same for somebody else, who keeps out of the user's way. */
  actBeside(dice: Dice, copy: Copy<Session>): string[];
  /** They move what the user writes in. */
  isRestless?(): boolean;
  /** Ends what is half done. */
  lastKeys: string[];
  /** In what somebody writes in; empty where something is selected. */
  textBefore(view: View, session: Session): string;
  /** The user's part of the document. */
  read(session: Session): string;
  /** Whether the document may be so while this is on offer. */
  isOnTheWay(found: string, offered: string, history: History): boolean;
}

export interface History {
  actions: readonly string[];
  /** The user's part without outages: before all of these, and after each. */
  states: readonly string[];
}

const minuteMs = 60_000;
const hourMs = 60 * minuteMs;

/**
 * Somebody writes for a moment, on a line that fails several times. All of it also goes straight to a twin of the document,
 * which tells what must come of it.
 */
export class Story<Session extends DocumentSession> {
  /** What has happened, and when. */
  readonly diary: string[] = [];
  outageCount = 0;
  private readonly dice: Dice;
  private readonly delayMs: number;
  /** What was under way still arrives when the page is back. */
  private readonly isLate: boolean;
  /** The core writes some signs and words in its own way. */
  private readonly isCorrecting: boolean;
  /** Most people see that the document is away, and only type then. */
  private readonly isStubborn: boolean;
  private readonly startMs = Date.now();
  private readonly life = new AbortController();
  private readonly page = new BarePage(this.life.signal);
  private readonly real: Copy<Session>;
  private readonly twin: Copy<Session>;
  readonly actions: string[] = [];
  readonly states: string[];
  private isFailing = true;
  private hasSlept = false;
  /** When the document will be back. */
  private backMs = 0;

  constructor(
    private readonly plot: Plot<Session>,
    private readonly setting: Setting,
    seed: number,
  ) {
    offer.text = undefined;
    this.dice = new Dice(seed * 7919 + 1);
    this.delayMs = this.dice.pick([1, 5, 20, 60, 150, 400]);
    this.isLate = this.dice.chance(4) === 0;
    this.isCorrecting = this.dice.chance(4) === 0;
    this.isStubborn = this.dice.chance(10) === 0;
    const file = plot.createFile(this.dice);
    this.twin = this.open(file, (session) => join(session, 0));
    // Nobody looks at it, and to tell them what is new takes most of the time.
    this.twin.session.update = () => {};
    this.real = this.open(file, (session) => this.connect(session).view);
    this.states = [this.read(this.twin)];
  }

  /** Whatever a page does, it has to ask more often otherwise. */
  get isUsual(): boolean {
    return (
      !this.isLate &&
      !this.isStubborn &&
      !this.hasSlept &&
      !(this.plot.isRestless?.() && !this.setting.isAlone)
    );
  }

  /** `asked` when the page has left it to the user where the last words belong. */
  async play(): Promise<'right' | 'asked' | 'wrong'> {
    const { gate, delivery, turns } = this.page;
    await vi.advanceTimersByTimeAsync(2000);
    for (const message of this.plot.sitDown(this.dice)) this.act(message);
    await vi.advanceTimersByTimeAsync(3000);
    let isWriting = true;
    void Promise.all([this.fail(), this.write(), this.writeBeside()]).then(() => (isWriting = false));
    const isOver = (): boolean =>
      !isWriting && !gate.isAway && turns.waiting.length === 0 && delivery.isSettled;
    // On a slow line, to fill many cells again takes minutes.
    for (let seconds = 0; seconds < 3600 && !isOver(); seconds += 1)
      await vi.advanceTimersByTimeAsync(Math.max(1000, this.backMs - Date.now()));
    const outcome = isOver() ? this.judge() : 'wrong';
    this.life.abort();
    vi.clearAllTimers();
    return outcome;
  }

  private judge(): 'right' | 'asked' | 'wrong' {
    const [found, expected] = [this.read(this.real), this.states.at(-1)];
    const offered = uncorrect(offer.text ?? '');
    if (process.env['SHOW']) console.log(expected, '\n', found, offered);
    this.note(JSON.stringify({ expected, found, offered, notice: this.page.notice }, undefined, 1));
    if (!this.isAsked) return found === expected ? 'right' : 'wrong';
    const isTold = Boolean(offer.text) || this.page.notice !== undefined;
    // What was typed after something in vain may have been deleted again.
    if (!isTold && !this.isStubborn && found !== expected) return 'wrong';
    return this.plot.isOnTheWay(found, offered, this) ? 'asked' : 'wrong';
  }

  private get isAsked(): boolean {
    return (offer.text ?? this.page.notice) !== undefined;
  }

  /** Something is missing that is not on offer, so the twin no longer tells what comes of the next keys. */
  private get isInDoubt(): boolean {
    return this.isAsked && !offer.text;
  }

  private read({ session }: Copy<Session>): string {
    return uncorrect(this.plot.read(session));
  }

  private open(file: string, arrive: (session: Session) => View): Copy<Session> {
    const session = openSession(this.plot.documentName, file, this.setting.isForgetful) as Session;
    return { session, user: arrive(session), other: this.setting.isAlone ? undefined : join(session, 1) };
  }

  private connect(session: Session): Line {
    const { dice, delayMs, page } = this;
    const line = new Line(
      session,
      () => delayMs + (dice.chance(20) > 0 ? 0 : dice.chance(delayMs + 20)),
      (message) => {
        if (news.test(message)) this.note(`page hears ${message}`);
        page.hear(message);
      },
      (message, view) => {
        this.note(`core hears ${message}`);
        this.tell(session, view, message);
      },
    );
    page.connect(line);
    return line;
  }

  private tell(session: Session, view: View, message: string): void {
    const messages = this.isCorrecting ? correct(message, this.plot.textBefore(view, session)) : [message];
    for (const corrected of messages) tell(session, view, corrected);
  }

  /** Often again before the page has found its place. */
  private async fail(): Promise<void> {
    const { dice, page, delayMs } = this;
    const closings: Promise<void>[] = [];
    await wait(dice.chance(2000));
    for (let left = 1 + dice.chance(3); left > 0 && !this.isInDoubt; left -= 1) {
      if (!this.isAsked) this.outageCount += 1;
      const line = page.line!;
      this.note('the line falls silent');
      line.fallSilent();
      if (dice.chance(8) === 0) {
        this.hasSlept = true;
        // Nothing is under way for an hour.
        await Promise.all(closings);
        await this.pass(hourMs, sleep);
      }
      await wait(dice.pick([0, 0, 100, 700, 2500, 5000 + dice.chance(15_000)]));
      // After a long sleep, the page may have given it up already.
      if (page.line && dice.chance(4) === 0) {
        this.note('it goes on');
        line.goOn();
      } else {
        this.note('the page notices');
        page.disconnect();
        closings.push(line.close(this.isLate ? 1000 + dice.chance(4000) : undefined));
        await this.comeBack();
      }
      await wait(dice.chance(dice.pick([12 * delayMs, 3000])));
      if (!page.line) {
        this.note('the page has given it up all the same');
        closings.push(line.close());
        await this.comeBack();
      }
    }
    await Promise.all(closings);
    this.isFailing = false;
  }

  private async comeBack(): Promise<void> {
    const { dice } = this;
    const shortMs = dice.pick([1, 100, 1000]);
    const awayMs = dice.chance(6) > 0 ? shortMs : dice.pick([10_000, 5 * minuteMs, 3 * hourMs]);
    this.note(`the document is away for ${awayMs} ms`);
    this.backMs = Date.now() + awayMs;
    await this.pass(awayMs);
    if (this.real.other && dice.chance(4) === 0) this.sendOthersAway();
    this.connect(this.real.session);
  }

  /** When that takes long, others write meanwhile. Where nobody is, somebody comes for that, and leaves again. */
  private async pass(timeMs: number, go = wait): Promise<void> {
    // A click that is under way would hit what they have moved there.
    if (timeMs < minuteMs || this.page.delivery.uncertainActions.some(isClick)) return go(timeMs);
    const isVisit = !this.real.other;
    if (isVisit) for (const copy of [this.real, this.twin]) copy.other = join(copy.session, 1);
    this.real.session.update();
    await go(timeMs);
    for (let count = 0; count < 9; count += 1) this.actBeside();
    if (isVisit) this.sendOthersAway();
  }

  private sendOthersAway(): void {
    this.note('the others leave');
    for (const copy of [this.real, this.twin]) {
      void copy.session.leave(copy.other!);
      copy.other = undefined;
    }
  }

  /** In bursts. While the page asks something, only letters, which belong to what is on offer. */
  private async write(): Promise<void> {
    const { dice, plot, twin, setting } = this;
    const paceMs = dice.pick([40, 120, 250]);
    while (this.isFailing && !this.isInDoubt) {
      const { isAsked } = this;
      const messages = isAsked ? [type(dice.pick([...'aeinorst']))] : plot.act(dice, twin, setting);
      const isPossible =
        this.isStubborn || !this.page.gate.isAway || messages.every((message) => this.isTyping(message));
      for (const message of isPossible ? messages : []) {
        if (this.isAsked === isAsked) this.act(message);
        // The page tells of a click when the button is up again.
        if (!isClick(message)) await wait(paceMs);
      }
      if (!isPossible) await wait(paceMs);
      if (dice.chance(15) === 0) await this.rest(1500);
    }
    if (!this.isAsked) for (const message of plot.lastKeys) this.act(message);
  }

  /** In a sheet, keys that lead to the next cell belong to it. */
  private isTyping(message: string): boolean {
    return this.page.docLayer.docType === 'spreadsheet' ? isInCells(message) : kindOf(message) === 'typing';
  }

  private act(message: string): void {
    const { twin, page } = this;
    const isDone = !page.gate.isCutOff || this.isTyping(message);
    // The twin can't tell which words that takes back; `offers.test.ts` does.
    if (!isDone && message.endsWith('Undo')) return;
    this.note(`user sends ${message}${isDone ? '' : ', in vain'}`);
    page.act(message);
    if (isDone) this.tell(twin.session, twin.user, message);
    else if (kindOf(message) !== 'move') return;
    this.actions.push(message);
    this.states.push(this.read(twin));
  }

  private async writeBeside(): Promise<void> {
    const { dice, twin } = this;
    while (this.isFailing && twin.other) {
      this.actBeside();
      await (dice.chance(20) > 0 ? wait(dice.chance(600)) : this.rest(600));
    }
  }

  private actBeside(): void {
    const { dice, real, twin, plot } = this;
    for (const message of plot.actBeside(dice, twin))
      for (const { session, other } of [twin, real]) tell(session, other!, message);
  }

  /** Until the document is back when it takes long. */
  private async rest(mostMs: number): Promise<void> {
    const awayMs = this.backMs - Date.now();
    await wait(awayMs < minuteMs ? this.dice.chance(mostMs) : awayMs);
  }

  private note(what: string): void {
    this.diary.push(`${Date.now() - this.startMs} ${what.replaceAll('\n', '⏎')}`);
  }
}

/** That tells where the user is. */
const news =
  /^(pong|graphicselection|invalidatecursor|cursorvisible|setpart|textselectioncontent|celladdress|cellformula)/;

/** Of a laptop. It goes on as if no time had passed, and mostly believes in its connection. */
async function sleep(timeMs: number): Promise<void> {
  vi.setSystemTime(Date.now() + timeMs);
}

function wait(delayMs: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, delayMs));
}
