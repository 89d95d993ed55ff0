import { untilNewsIsHere } from '../../channel/answers';
import type { Map } from '../../map/map';
import { findPlace, isSamePlace, openText, type Place, placeCaret } from './caret-place';
import { edge, moveCaretRight, NearbyText } from './nearby-text';
import { split } from './typed-text';

/** What we know from before the connection went. */
export interface LastSeen {
  viewId: number | undefined;
  /** What the user has written in one go, for each number of letters that may have arrived. */
  words: string[];
  /** Where the caret was last. */
  place: Place | undefined;
  /** Where it was when all before those letters had arrived, if the core had told that by then. */
  start: Place | undefined;
  /** Nobody else had the document open. */
  isAlone: boolean;
  /** Something was selected, or what was under way may have led elsewhere. Then the words may have others in between. */
  mayBeElsewhere: boolean;
}

/** So many letters in one go stand nowhere else by chance, and so many not where the user was. */
const leastWords = { anywhere: 8, there: 3 };
const longestWords = 20;
/** Of these, a core may have changed some. */
const wordsAtCaret = 8;
/** Others may have moved them so far. */
const nearby = { alone: 100, shared: 400 };

/**
 * Finds the user's last words in a document that is back, and how many letters have arrived behind them. The truth always fits
 * what stands there, so when only one answer fits, it is the truth. Otherwise, nobody but the user can know.
 */
export class CaretSearch {
  private readonly text: NearbyText;
  private readonly words: string[];
  /** We have put the core's caret elsewhere. */
  private hasLeft = false;

  constructor(
    private readonly map: Map,
    private readonly last: LastSeen,
  ) {
    this.text = new NearbyText(map);
    this.words = last.words.map(plain);
  }

  /** A core that has forgotten the user has no caret on a slide. */
  open(): void {
    const { map, last } = this;
    if (!map.isPresentationOrDrawing() || last.place?.part !== map.docLayer!.selectedPart) return;
    openText(last.place);
    this.hasLeft = true;
  }

  /** How many of the uncertain letters have arrived; the caret stands behind them then. Undefined when that is not certain. */
  async run(): Promise<number | undefined> {
    const { map, last } = this;
    if (last.place?.part !== map.docLayer!.selectedPart) return undefined;
    if (this.hasLeft) await untilNewsIsHere();
    if (!findPlace(map)) return undefined;
    return this.hasLeft || map.docLayer!.viewId !== last.viewId ? this.findWords() : this.findAtCaret();
  }

  private get isAlone(): boolean {
    return this.last.isAlone && this.map.isAlone;
  }

  /** At a core that has kept the caret where the user was. */
  private async findAtCaret(): Promise<number | undefined> {
    const { last, words, isAlone } = this;
    const { start } = last;
    const isUnmoved = (): boolean => isSamePlace(start, findPlace(this.map));
    if (last.mayBeElsewhere) return undefined;
    if (isUnmoved() && isAlone && words.length === 1) return 0;
    const before = plain((await this.text.read(longestWords)).before);
    await untilNewsIsHere();
    const hasMoved = isAlone && start !== undefined && !isUnmoved();
    const fits = countsOf(words).filter(
      (count) => before.endsWith(words[count]!.slice(-wordsAtCaret)) && !(count === 0 && hasMoved),
    );
    // A core puts somebody whom it does not know at the beginning.
    if (before === edge || fits.length === 0) return this.findWords();
    const found = onlyOne(fits, (count) => words[count]!);
    return found !== undefined && (words[found] !== '' || isUnmoved()) ? found : undefined;
  }

  /** Around the old place, at a core that knows nobody who comes back. */
  private async findWords(): Promise<number | undefined> {
    const { map, last, words, isAlone } = this;
    const { start } = last;
    this.hasLeft = true;
    placeCaret(start ?? last.place!);
    await untilNewsIsHere();
    if (last.mayBeElsewhere) return undefined;
    const isThere = isAlone && isSamePlace(start, findPlace(map));
    if (isThere && words.length === 1) return 0;
    const least = isThere ? leastWords.there : leastWords.anywhere;
    if (words.some(({ length }) => length < least)) return undefined;
    const { before, behind } = await this.text.read(isAlone ? nearby.alone : nearby.shared);
    const all = plain(before + behind);
    const begin = before.length - words[0]!.length;
    const fits = countsOf(words)
      .flatMap((count) => endsIn(all, endOf(words[count]!)).map((end) => ({ count, end })))
      .filter(({ count, end }) => !isThere || end - words[count]!.length === begin);
    const found = onlyOne(fits, ({ count, end }) => `${end} ${words[count]!}`);
    if (!found || mayLookDifferent(words, found.count)) return undefined;
    moveCaretRight(split((before + behind).slice(0, found.end)).length - split(before).length);
    // Others may have written in between meanwhile.
    const isSame =
      isAlone || plain((await this.text.read(longestWords)).before).endsWith(endOf(words[found.count]!));
    return isSame ? found.count : undefined;
  }
}

/** Cores change some of what is typed. */
function plain(text: string): string {
  return text
    .replace(/\u00a0/g, ' ')
    .replace(/[‘’‚]/g, "'")
    .replace(/[“”„«»]/g, '"')
    .replace(/[A-ZÀ-Þ]/g, (letter) => letter.toLowerCase());
}

/** The next letter would show that it has arrived. A sign may be another one there, or stand behind a blank. */
function mayLookDifferent(words: readonly string[], count: number): boolean {
  const [now = '', next] = words.slice(count);
  return next !== undefined && next.length > now.length && !/[\p{L}\p{N}\s]$/u.test(next);
}

function countsOf(words: readonly string[]): number[] {
  return [...words.keys()];
}

function endOf(words: string): string {
  return words.slice(-longestWords);
}

/** Where these words end in the text. */
function endsIn(text: string, words: string): number[] {
  const ends: number[] = [];
  for (let start = text.indexOf(words); start >= 0; start = text.indexOf(words, start + 1))
    ends.push(start + words.length);
  return ends;
}

/** A letter that was deleted again leaves all as it was, so that several may be the same. */
function onlyOne<Item>(items: readonly Item[], keyOf: (item: Item) => string): Item | undefined {
  return new Set(items.map(keyOf)).size === 1 ? items[0] : undefined;
}
