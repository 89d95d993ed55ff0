import type { Rectangle } from '../../sample-core/shared/rectangle';

/** Something in a document that one sees and means. A cell is called after its row and its column, as in "r3 c2". */
export interface Thing {
  name: string;
  text: string;
  /** Where one clicks it. Nobody clicks what has no name of its own. */
  at?: Rectangle | undefined;
}

/** What the user wants, by what was in sight then. */
export interface Deed {
  /** A letter that is written three times, or what is done to the thing. */
  what: string;
  /** Also what comes of an earlier deed, when one has not seen that yet. */
  on: string | Deed;
  /** The one that it was to pass. */
  past?: string | undefined;
  doneMs: number;
  /** To what it was done, once for each letter. */
  hits: string[];
  hitMs?: number;
  /** For how long the page has kept the first letter. */
  heldMs?: number;
  /** The user has gone on from there. */
  isLeft?: boolean;
  /** The new slide or sheet. */
  made?: string;
  /** The page has said that others had deleted it, and that something else may have changed. */
  isExplained?: boolean;
  /** Somebody else's change has met it on the line. */
  isCrossed?: boolean;
  /** Others have brought it there, so it can't go on. */
  isAtEnd?: boolean;
  /** When the page offered the letters, or said that nothing came of it. */
  toldMs?: number;
  /** Where the core had the user when it had heard all that was said before. */
  placeThen?: string;
}

/** What the core has heard from the user. */
export interface Said {
  message: string;
  sentMs: number;
  /** The page had heard all that the core had told by then. */
  knownMs: number;
}

export const verdicts = ['hit', 'told', 'needless', 'void', 'crossed', 'wrong', 'lost'] as const;
export type Verdict = (typeof verdicts)[number];

/** Nobody waits longer for something to happen. */
export const longestWaitMs = 8000;

const isWord = ({ what }: Deed): boolean => what.length === 1;
const isOn = (name: string, thing: string): boolean => name === thing || name.split(' ').includes(thing);
const nameOf = ({ on }: Deed): string => (typeof on === 'string' ? on : (on.made ?? 'nothing'));

/** Knows what the user meant, and sees what became of it in the document. */
export class Judge {
  readonly deeds: Deed[] = [];
  private offered = '';
  private readonly goneMs = new Map<string, number>();
  /** When others have moved it last, or deleted it. */
  private readonly movedMs = new Map<string, number>();
  /** When others have changed the list of things last. */
  private changedMs = 0;

  constructor(
    private things: readonly Thing[],
    private readonly note: (what: string) => void,
  ) {}

  expect(what: string, on: string | Deed, past?: string): Deed {
    const deed: Deed = { what, on, past, doneMs: Date.now(), hits: [] };
    this.note(`user wants: ${what} on ${nameOf(deed)}`);
    this.deeds.push(deed);
    this.noteEnds();
    return deed;
  }

  /** The user has deleted it, and still sees it. */
  isGoing(name: string): boolean {
    return this.deeds.some(
      ({ what, on, toldMs, doneMs }) =>
        what === 'delete' && on === name && toldMs === undefined && Date.now() < doneMs + 5 * longestWaitMs,
    );
  }

  /** The page has said that something came to nothing. While the document is away, nobody could do it. */
  hearNotice(isAway: boolean): void {
    for (const deed of this.deeds)
      if (!isWord(deed) && deed.hits.length === 0 && deed.toldMs === undefined)
        Object.assign(deed, { toldMs: Date.now() }, isAway && { placeThen: '' });
  }

  /** Others had deleted what the user was at when something that they had done arrived. */
  hearMishap(): void {
    for (const deed of this.deeds) deed.isExplained ||= this.goneMs.has(nameOf(deed));
  }

  hearOffer(offered: string): void {
    if (offered === this.offered) return;
    this.offered = offered;
    this.note(`on offer: ${offered}`);
    for (const deed of this.deeds)
      if (isWord(deed) && offered.includes(deed.what)) deed.toldMs ??= Date.now();
  }

  /** The core is about to hear what the page said at `sentMs`, when it had heard all that was told until `knownMs`. */
  look({ message, sentMs, knownMs }: Said, findPlace: () => string): void {
    for (const deed of this.deeds) {
      if (deed.toldMs !== undefined && deed.toldMs < sentMs) deed.placeThen ??= findPlace();
      if (!isWord(deed) || deed.heldMs !== undefined || !message.endsWith(encodeURIComponent(deed.what)))
        continue;
      deed.heldMs = sentMs - deed.doneMs;
      deed.isCrossed = this.goneMs.get(nameOf(deed))! >= knownMs;
    }
  }

  /** The document is so now, since the user has said this, or by others. Only the user writes the letters of the deeds. */
  compare(things: readonly Thing[], said?: Said): void {
    const before = this.things;
    this.things = things;
    if (!said) this.noteMoves(before);
    const hasWritten = this.findLetters(before, !said);
    const [now, then] = [things, before].map((list) => list.map(({ name }) => name)) as [string[], string[]];
    const gone = then.filter((name) => !now.includes(name));
    for (const name of gone) this.goneMs.set(name, Date.now());
    this.noteEnds();
    const isChanged = now.join() !== then.join();
    if (isChanged && things.length < 20) this.note(`now: ${now.join()}`);
    if (isChanged && !said) this.changedMs = Date.now();
    // A command also enters what was written in a cell.
    if (!said || (hasWritten && !said.message.startsWith('vyn '))) return;
    const goesByNumber = /^vyn .*Index|^moveselected/.test(said.message);
    const isCrossed = (deed: Deed): boolean => {
      const wasThere = then.includes(nameOf(deed));
      const lastMs = Math.max(
        wasThere ? 0 : (this.goneMs.get(nameOf(deed)) ?? 0),
        goesByNumber ? this.changedMs : 0,
      );
      // The core tells the list a moment after all else.
      return lastMs >= said.knownMs;
    };
    const isOpen = (deed: Deed): boolean => !isWord(deed) && deed.hits.length === 0 && !deed.isCrossed;
    if (!isChanged) {
      const next = this.deeds.find((deed) => isOpen(deed) && !deed.toldMs);
      if (next && goesByNumber) next.isCrossed = isCrossed(next);
      return;
    }

    const added = now.findIndex((name) => !then.includes(name));
    const moved = now.filter((name, index) => then[index] !== name);
    const results: Record<string, string[] | undefined> =
      gone.length > 0
        ? { delete: gone }
        : added >= 0
          ? { add: [now[added - 1] ?? 'the start'] }
          : // One has passed the others.
            { up: moved.slice(0, 1), down: moved.slice(-1) };
    this.note(`what came of it: ${JSON.stringify(results)}`);
    const open = this.deeds.filter((deed) => results[deed.what] && isOpen(deed));
    const untold = open.filter(({ toldMs }) => toldMs === undefined);
    // Where others have moved it meanwhile, it may come there from the other side.
    const isBesidePast = (name: string, { what, past = '' }: Deed): boolean =>
      moved.includes(name) && now[now.indexOf(name) + (what === 'up' ? 1 : -1)] === past;
    const findHits = (deed: Deed): string[] =>
      isBesidePast(nameOf(deed), deed) ? [nameOf(deed)] : results[deed.what]!;
    const isMeant = (deed: Deed): boolean => findHits(deed).every((name) => isOn(name, nameOf(deed)));
    const next = untold.find((deed) => isMeant(deed) && !deed.isAtEnd) ?? untold.find(isMeant);
    const deed = next ?? untold.at(-1) ?? open.findLast(isMeant) ?? open.at(-1);
    if (!deed) return;
    const hits = findHits(deed);
    Object.assign(deed, { hits, hitMs: Date.now(), isCrossed: isCrossed(deed), made: now[added] });
  }

  private noteMoves(before: readonly Thing[]): void {
    const now = new Map(this.things.map(({ name, at }, index) => [name, `${index} ${at?.x} ${at?.y}`]));
    for (const [index, { name, at }] of before.entries())
      if (now.get(name) !== `${index} ${at?.x} ${at?.y}`) this.movedMs.set(name, Date.now());
  }

  /** Nobody has moved or deleted it since the user has looked. */
  private wasStill(deed: Deed): boolean {
    return !(this.movedMs.get(nameOf(deed))! > deed.doneMs - 6000);
  }

  private noteEnds(): void {
    for (const deed of this.deeds)
      if (this.things.at({ up: 0, down: -1 }[deed.what] ?? Infinity)?.name === nameOf(deed))
        deed.isAtEnd = true;
  }

  private findLetters(before: readonly Thing[], isByOthers: boolean): boolean {
    // An Undo of others takes letters along, or brings them back.
    const deeds = this.deeds.filter((deed) => isWord(deed) && !(isByOthers && deed.hits.length > 0));
    const texts = new Map(before.map(({ name, text }) => [name, text]));
    let isFound = false;
    for (const { name, text } of this.things) {
      const textBefore = texts.get(name) ?? '';
      // A copy brings its words along, and so does the second half of a paragraph.
      if (before.some((other) => other.text.includes(text))) continue;
      for (const deed of deeds)
        for (let count = countIn(textBefore, deed.what); count < countIn(text, deed.what); count += 1) {
          deed.hits.push(name);
          deed.hitMs ??= Date.now();
          isFound = true;
        }
    }
    return isFound;
  }

  describe(deed: Deed): string {
    return `${deed.what} on ${nameOf(deed)} came to ${deed.hits.join() || 'nothing'}`;
  }

  /** Before anything has come of what the user did next. */
  private wasGone(deed: Deed): boolean {
    const next = this.deeds.slice(this.deeds.indexOf(deed) + 1).find(({ hitMs, toldMs }) => hitMs ?? toldMs);
    return this.goneMs.get(nameOf(deed))! <= (next?.hitMs ?? next?.toldMs ?? Infinity);
  }

  verdictOf(deed: Deed): Verdict {
    const { what, hits, toldMs, isCrossed } = deed;
    const on = nameOf(deed);
    const wantedCount = isWord(deed) ? 3 : 1;
    if (hits.some((name) => !isOn(name, on)) || (isWord(deed) && hits.length > wantedCount))
      return deed.isExplained ? 'told' : isCrossed ? 'crossed' : 'wrong';
    if (hits.length >= wantedCount) return 'hit';
    const isWhole = !isWord(deed) || hits.length + countIn(this.offered, what) >= wantedCount;
    if (toldMs !== undefined && isWhole)
      return isOn(deed.placeThen ?? '', on) || this.wasStill(deed) ? 'needless' : 'told';
    if (isWord(deed)) return 'lost';
    if (on === 'nothing' || deed.isAtEnd || this.wasGone(deed)) return 'void';
    return isCrossed ? 'crossed' : 'lost';
  }
}

function countIn(text: string, sign: string): number {
  return text.split(sign).length - 1;
}
