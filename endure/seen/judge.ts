import type { Rectangle } from '../../sample-core/shared/rectangle';

/** Something in a document that one sees and means. A cell is called after its row and its column, as in "r3 c2". */
export interface Thing {
  name: string;
  text: string;
  /** Where one clicks it. Nobody clicks what has no name of its own. */
  at: Rectangle | undefined;
}

/** What the user wants, by what was in sight then. */
interface Deed {
  /** A letter that is written three times, or "delete". */
  what: string;
  on: string;
  doneMs: number;
  /** To what it was done, once for each letter. */
  hits: string[];
  hitMs?: number;
  /** When the page offered the letters, or said that nothing came of it. */
  toldMs?: number;
  /** Where the core had the user when it had heard all that was said before. */
  placeThen?: string;
}

export const verdicts = ['hit', 'told', 'needless', 'void', 'wrong', 'lost'] as const;
export type Verdict = (typeof verdicts)[number];

const isOn = (name: string, thing: string): boolean => name === thing || name.split(' ').includes(thing);

/** Knows what the user meant, and sees what became of it in the document. */
export class Judge {
  readonly deeds: Deed[] = [];
  private offered = '';

  constructor(
    private things: readonly Thing[],
    private readonly note: (what: string) => void,
  ) {}

  expect(what: string, on: string): Deed {
    const deed = { what, on, doneMs: Date.now(), hits: [] };
    this.note(`user wants: ${what} on ${on}`);
    this.deeds.push(deed);
    return deed;
  }

  private get words(): Deed[] {
    return this.deeds.filter(({ what }) => what.length === 1);
  }

  /** The page has said that something came to nothing. */
  hearNotice(): void {
    for (const deed of this.deeds)
      if (deed.what === 'delete' && deed.hits.length === 0) deed.toldMs ??= Date.now();
  }

  hearOffer(offered: string): void {
    if (offered === this.offered) return;
    this.offered = offered;
    this.note(`on offer: ${offered}`);
    for (const deed of this.words) if (offered.includes(deed.what)) deed.toldMs ??= Date.now();
  }

  /** The core is about to hear what the page said at this moment. */
  look(sentMs: number, findPlace: () => string): void {
    for (const deed of this.deeds)
      if (deed.toldMs !== undefined && deed.toldMs < sentMs) deed.placeThen ??= findPlace();
  }

  /** The document is so now. Only the user writes the letters of the deeds. */
  compare(things: readonly Thing[], isUsersWork: boolean): void {
    const before = this.things;
    this.things = things;
    const textBefore = new Map(before.map(({ name, text }) => [name, text]));
    const changed = things.filter(({ name, text }) => textBefore.get(name) !== text);
    let hasWritten = false;
    for (const { what, hits } of this.words)
      for (const { name, text } of changed) {
        const count = countIn(text, what) - countIn(textBefore.get(name) ?? '', what);
        for (let hit = 0; hit < count; hit += 1) hits.push(name);
        hasWritten ||= count > 0;
      }
    if (!isUsersWork || hasWritten) return;
    const names = new Set(things.map(({ name }) => name));
    const gone = before.flatMap(({ name }) => (names.has(name) ? [] : [name]));
    if (gone.length === 0) return;
    this.note(`gone: ${gone.join()}`);
    const open = this.deeds.filter(({ what, hits }) => what === 'delete' && hits.length === 0);
    const deed = open.find(({ on }) => gone.every((name) => isOn(name, on))) ?? open.at(-1);
    if (!deed) return;
    deed.hits.push(...gone);
    deed.hitMs = Date.now();
  }

  verdictOf({ what, on, hits, toldMs, placeThen }: Deed): Verdict {
    if (hits.some((name) => !isOn(name, on)) || (what.length === 1 && hits.length > 3)) return 'wrong';
    if (what.length === 1 ? hits.length === 3 : hits.length > 0) return 'hit';
    const isComplete = what.length > 1 || hits.length + countIn(this.offered, what) >= 3;
    if (toldMs !== undefined && isComplete) return isOn(placeThen ?? '', on) ? 'needless' : 'told';
    const isThere = this.things.some(({ name }) => isOn(name, on));
    return what.length > 1 && !isThere ? 'void' : 'lost';
  }
}

function countIn(text: string, sign: string): number {
  return text.split(sign).length - 1;
}
