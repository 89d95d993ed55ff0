import { untilAnswered } from '../../channel/answers';
import { VYNKey, VYNModifier } from '../../channel/key-codes';
import type { DocumentMap } from '../../map/map';
import { pressKey } from './caret-place';

/** What stands on both sides of the caret. */
interface TextAround {
  before: string;
  behind: string;
}

type Side = keyof TextAround;

const keys = { before: VYNKey.LEFT, behind: VYNKey.RIGHT };
const keysToEnd = { before: VYNKey.HOME | VYNModifier.CTRL, behind: VYNKey.END | VYNModifier.CTRL };

/** Reads the text around the caret. The core tells only what is selected, so it is selected for a moment. */
export class NearbyText {
  constructor(private readonly map: DocumentMap) {}

  /** Up to `length` letters on each side, and no further than to a picture. Never resolves when the connection is lost. */
  async read(length: number): Promise<TextAround> {
    return { before: await this.readSide('before', length), behind: await this.readSide('behind', length) };
  }

  /** The whole text. Undefined where pictures stand in it, or when it is too long to be told at once. */
  async readAll(): Promise<TextAround | undefined> {
    const before = await this.readSelected('before', Infinity);
    const behind = before === undefined ? undefined : await this.readSelected('behind', Infinity);
    return behind === undefined ? undefined : { before: before!, behind };
  }

  /** When the connection has gone while we read what is before the caret, the core may have kept that selected, and we add to it. */
  async readSide(side: Side, length: number): Promise<string> {
    const all = await this.readSelected(side, length);
    if (all !== undefined) return all;
    // The core does not tell where the picture is.
    let text = '';
    let [readable, unreadable] = [0, length];
    while (unreadable - readable > 1) {
      const middle = Math.floor((readable + unreadable) / 2);
      const read = await this.readSelected(side, middle);
      if (read === undefined) unreadable = middle;
      else [readable, text] = [middle, read];
    }
    return text;
  }

  /** Undefined when more than text stands there. */
  private async readSelected(side: Side, length: number): Promise<string | undefined> {
    if (length === Infinity) pressKey(keysToEnd[side] | VYNModifier.SHIFT);
    else pressKey(keys[side] | VYNModifier.SHIFT, length);
    const text = await this.readSelection();
    // Where nothing is selected, the key would move the caret.
    if (text !== '') {
      pressKey(keys[side === 'before' ? 'behind' : 'before']);
      await untilAnswered();
    }
    return text;
  }

  /** What is selected now. Undefined when that is more than text. */
  async readSelection(): Promise<string | undefined> {
    const { map } = this;
    const reading = new AbortController();
    let text: string | undefined = '';
    // Others ask, too, and get theirs as a page. Where nothing can be selected, theirs is the only answer. On a slide, what
    // the core tells of the shape says that it has no text itself.
    const isOther = /^$|^\s*<(!doctype|html)/i;
    map.on('selectioncontent', ({ content }) => isOther.test(content) || (text = content), reading.signal);
    map.on('complexselection', () => (text = undefined), reading.signal);
    map.on('docloaded', ({ status }) => status || reading.abort(), reading.signal);
    app.socket!.delivery.send('gettextselection mimetype=text/plain;charset=utf-8');
    await untilAnswered();
    reading.abort();
    return text;
  }
}
