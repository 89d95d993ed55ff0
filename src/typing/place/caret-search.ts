import { untilTold } from '../../channel/answers';
import type { Actions } from '../../channel/delivery';
import { VYNKey } from '../../channel/key-codes';
import { leadsElsewhere } from '../../channel/message-kinds';
import type { DocumentMap } from '../../map/map';
import { findPlace, isSamePlace, type Place, placeCaret, pressKey } from './caret-place';
import { NearbyText } from './nearby-text';
import { ownWords } from './own-words';
import { endsWord, findEnds, lastWord } from './words-in-text';

/** So many letters in one go stand nowhere else by chance. Further away, a core may have corrected what stands at its caret. */
const leastLetters = 8;
/** So many that had arrived for certain tell one place from others. */
const enoughLetters = 20;
/** More than can be between the place that the core has told last and the caret. */
const nearby = 100;
/** Each letter on the way takes a key. */
const longestWay = 1000;

/**
 * Finds the user's last words in a document that is back, and how many letters have arrived behind them. The truth always fits
 * what stands there, so when only one answer fits, it is the truth. Otherwise, nobody but the user can know.
 */
export class CaretSearch {
  private readonly text: NearbyText;
  readonly place: Place | undefined;
  /**
   * The last words for each number of uncertain letters that may have arrived. All begin with the same letter. None when nobody
   * knows where they are.
   */
  private readonly versions: string[];
  /** Something was selected, and what has not arrived leaves that as it is, or takes its place. */
  private readonly hasSelection: boolean;
  /** We have put the core's caret elsewhere. */
  private hasLeft = false;

  /** Made when the connection is lost. */
  constructor(
    private readonly map: DocumentMap,
    actions: Actions,
    /** The core had told where the caret is, and the user has done nothing since. */
    private readonly isCertain: boolean,
    /** Nobody else can have changed the text. */
    private readonly isAlone: () => boolean,
  ) {
    this.text = new NearbyText(map);
    this.place = findPlace(map);
    const isSelected = map.docLayer?.textSelections.text.empty() === false;
    this.hasSelection = isSelected && !actions.uncertain.some((action) => leadsElsewhere(action));
    // What is typed over others leaves no place to tell it by.
    const versions = isSelected ? [] : ownWords(actions);
    const begin = Math.max(0, (versions[0] ?? '').length - enoughLetters);
    this.versions = versions.map((words) => words.slice(begin));
  }

  /** A core that has forgotten the user has no caret on a slide. */
  open(): void {
    const { map, place } = this;
    if (!place || !map.isPresentationOrDrawing() || place.part !== map.docLayer!.selectedPart) return;
    // No text is open there. A double click on the shape opens it.
    pressKey(VYNKey.ESCAPE);
    placeCaret(place);
    placeCaret(place, 2);
    this.hasLeft = true;
  }

  /**
   * How many of the uncertain letters have arrived; the caret stands behind them then. Undefined when that is not certain.
   * `isKnown` to a core that has kept the caret.
   */
  async run(isKnown: boolean): Promise<number | undefined> {
    const { map, place, versions } = this;
    if (this.hasLeft) await untilTold();
    if (!findPlace(map)) return undefined;
    const isKept = isKnown && !this.hasLeft;
    // Who knows nobody has nothing selected, and the first letter would have taken the place of what was.
    if (isKept && this.hasSelection) return (await this.text.readSelection()) === '' ? undefined : 0;
    if (!isKept) {
      if (place?.part !== map.docLayer!.selectedPart) return undefined;
      this.hasLeft = true;
      placeCaret(place);
      await untilTold();
    }
    if (versions.length === 0) return undefined;
    // Nobody can have moved the text, and the caret is where it was for certain.
    if (this.isCertain && this.isAlone() && isSamePlace(place, findPlace(map))) return 0;
    return isKept ? this.findAtCaret() : this.findNearby();
  }

  /** At a core that has kept the caret where the user was. */
  private async findAtCaret(): Promise<number | undefined> {
    const { versions } = this;
    const before = await this.text.readSide('before', enoughLetters);
    await untilTold();
    // A core puts somebody whom it does not know at the beginning.
    if (before === '') return this.run(false);
    const possible = versions.filter((words) => endsWith(before, lastWord(words)));
    const proven = possible.filter((words) => words.length >= leastLetters && endsWith(before, words));
    const answer = onlyOne(proven) ?? onlyOne(possible);
    // No words tell the place. Others may have moved its line up or down. Who deletes that puts the caret where another one begins.
    if (answer === '' && findPlace(this.map)?.x !== this.place?.x) return undefined;
    return answer === undefined ? undefined : versions.indexOf(answer);
  }

  /** Around the old place, at a core that knows nobody who comes back. */
  private async findNearby(): Promise<number | undefined> {
    const { versions, isAlone } = this;
    if (versions.some(({ length }) => length < leastLetters)) return undefined;
    // Others may have moved the words anywhere, and what is left nearby may only look like them.
    const around = isAlone()
      ? await this.text.read(nearby + versions.at(-1)!.length)
      : await this.text.readAll();
    if (!around) return undefined;
    const { before, behind } = around;
    const text = before + behind;
    const fits = versions.flatMap((words, count) => findEnds(words, text).map((end) => ({ count, end })));
    const answer = onlyOne(fits, ({ count, end }) => `${end} ${versions[count]!}`);
    if (!answer) return undefined;
    // That may be what came next, with its words corrected.
    const goesOn = /^./.test(text.slice(answer.end));
    if (goesOn && versions.slice(answer.count + 1).some(endsWord)) return undefined;
    const isBehind = answer.end > before.length;
    const between = isBehind ? behind.slice(0, answer.end - before.length) : before.slice(answer.end);
    // The caret steps over some characters at once.
    const stepCount = [...new Intl.Segmenter().segment(between)].length;
    if (stepCount > longestWay) return undefined;
    pressKey(isBehind ? VYNKey.RIGHT : VYNKey.LEFT, stepCount);
    // Others may have written in between meanwhile.
    const found = await this.text.readSide('before', enoughLetters);
    // Until then, we would draw the caret where it was while we read.
    await untilTold();
    return endsWith(found, versions[answer.count]!) ? answer.count : undefined;
  }
}

function endsWith(text: string, words: string): boolean {
  return findEnds(words.slice(-leastLetters), text).includes(text.length);
}

/** A letter that was deleted again leaves all as it was, so that several may come to the same. */
function onlyOne<Item>(items: readonly Item[], keyOf: (item: Item) => string = String): Item | undefined {
  return new Set(items.map(keyOf)).size === 1 ? items[0] : undefined;
}
