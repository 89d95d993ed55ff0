import { formattingLocale, hasWordsForTimes, writeDateTime } from '../base/translation';
import { whenIdle } from '../base/when-idle';
import type { DocumentMap } from './map';

const secondMs = 1000;
const minuteMs = 60 * secondMs;
const hourMs = 60 * minuteMs;
const dayMs = 24 * hourMs;

/** Tells in the menu bar when the document was last saved, and keeps that true while time passes. */
export class ModificationIndicator {
  private element: HTMLElement | undefined;
  private relative: Intl.RelativeTimeFormat | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly map: DocumentMap) {
    map.on('unload', () => clearTimeout(this.timer));
  }

  /** The menu bar may come later than the document, or be built anew. */
  initialize(): void {
    const item = document.getElementById('menu-last-mod');
    const place = item?.querySelector('a');
    if (!item || !place || place.childElementCount > 0) return;
    // Whether the item itself shows is up to the host page.
    place.style.display = this.map.lastSavedTime ? '' : 'none';
    if (!this.map.lastSavedTime) return;
    const wrapper = document.createElement('div');
    this.element = document.createElement('span');
    wrapper.append(this.element);
    // A browser takes long to learn how a language tells the time.
    whenIdle(() => this.update());
    place.replaceChildren(wrapper);
    if (Params.revHistoryEnabled) item.style.cursor = 'pointer';
  }

  /** `time` is the core's text, such as "2024-05-01T10:00:00,000000Z". */
  update(time?: unknown): void {
    if (typeof time === 'string') {
      this.map.lastSavedTime = time;
      // A new document has no time before its first save.
      if (!this.element) this.initialize();
    }
    clearTimeout(this.timer);
    if (!this.element) return;
    const saved = Date.parse(this.map.lastSavedTime.replace(/,.*/, 'Z'));
    if (Number.isNaN(saved)) return;
    const elapsedMs = Date.now() - saved;
    const label = _('Last saved:');
    this.element.textContent = `${label} ${this.describe(saved, elapsedMs)}`;
    // Else the document's name, which stands beside it, would move with each digit more.
    this.element.dataset.longest = this.longestTimes.map((time) => `${label} ${time}`).join('\n');
    this.timer = setTimeout(() => this.update(), elapsedMs < minuteMs ? 6 * secondMs : minuteMs);
  }

  private get longestTimes(): string[] {
    const { relative } = this;
    if (!relative) return [];
    return [relative.format(-60, 'seconds'), relative.format(-60, 'minutes'), relative.format(-24, 'hours')];
  }

  private describe(saved: number, elapsedMs: number): string {
    if (elapsedMs >= dayMs || !hasWordsForTimes()) return writeDateTime(saved);
    // To make one takes several milliseconds, and this goes on every few seconds while one works.
    const relative = (this.relative ??= createRelativeFormat());
    if (elapsedMs < minuteMs) return relative.format(-Math.round(elapsedMs / secondMs), 'seconds');
    if (elapsedMs < hourMs) return relative.format(-Math.round(elapsedMs / minuteMs), 'minutes');
    return relative.format(-Math.round(elapsedMs / hourMs), 'hours');
  }
}

function createRelativeFormat(): Intl.RelativeTimeFormat {
  const locale = formattingLocale();
  // The shortest form has only "m" for minutes, which reads like metres in some languages. In Hebrew, already the short
  // one has the same letters for seconds and years.
  return new Intl.RelativeTimeFormat(locale, { style: locale?.startsWith('he') ? 'long' : 'short' });
}
