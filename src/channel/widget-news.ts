import type { Delivery } from './delivery';
import type { OutgoingMessage } from './transport';

/** These show at once what the user enters. */
const inputEvent =
  /^dialogevent (\S+) \{"id":(".*?"), "cmd": .*"type": "(spinfield|edit|checkbox|radiobutton|combobox)"\}$/;

const typedEvent = /"cmd": "(change|set|value)", .*"type": "(spinfield|edit|combobox)"\}$/;
/** For cores that never say what they have heard: what they send back of a text is here by then. */
const longestEchoMs = 2000;

/** No event tells that a list is closed again. */
const nextLookMs = 100;
const openList = CSS.supports('selector(:open)') ? 'select:open' : ':not(*)';
/** The core hears of the number when the arrow beside it is released. */
const heldArrow = '.spinfieldarrows > .is-held';

/** A widget, or a whole window. */
interface Subject {
  windowId: string;
  /** As it is written in messages. */
  id?: string;
}

interface News extends Subject {
  show(): void;
}

/**
 * What the core tells of a field before it knows what the user has entered since is old: a number would jump back, and
 * the next step would go on from there. It waits until the core has heard of all that, but no longer, since a field that
 * comes anew takes a click that is just being made. A list that comes anew would close, and an arrow lose what it counts, so nothing is
 * shown while one is open or held.
 */
export class WidgetNews {
  /** What the user has entered, and the core has yet to answer. */
  private unheard: Subject[] = [];
  /** In the order in which it came. */
  private waiting: News[] = [];
  private nextLook: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly delivery: Delivery) {}

  /** Hears of all that is sent. */
  note(message: OutgoingMessage): void {
    const { hasAnswered, isMute } = this.delivery;
    const [text = '', windowId, id] = inputEvent.exec(String(message)) ?? [];
    if (!windowId || !(hasAnswered || typedEvent.test(text))) return;
    const entry = { windowId, id };
    this.unheard.push(entry);
    const onHeard = (): void => {
      this.unheard = this.unheard.filter((other) => other !== entry);
      this.showNews();
    };
    if (!isMute) this.delivery.whenAnswered(onHeard);
    if (!hasAnswered) setTimeout(onHeard, longestEchoMs);
  }

  /** Calls `show` when it is time for that, mostly at once. Without an id, the news is about the whole window. */
  tell(windowId = '', id: string | undefined, show: () => void): void {
    this.waiting.push({ windowId, id: id && JSON.stringify(id), show });
    this.showNews();
  }

  /** The window goes at once, and what still waits for it with it. */
  close(windowId = '', close: () => void): void {
    this.waiting = this.waiting.filter((news) => news.windowId !== windowId);
    close();
  }

  /** The core of a new connection answers nothing of before. */
  startAnew(): void {
    this.unheard = [];
    this.waiting = [];
  }

  private showNews(): void {
    clearTimeout(this.nextLook);
    const isInUse = document.activeElement?.matches(openList) || document.querySelector(heldArrow);
    if (this.waiting.length > 0 && isInUse) {
      this.nextLook = setTimeout(() => this.showNews(), nextLookMs);
      return;
    }
    const news = this.waiting;
    this.waiting = [];
    for (const each of news)
      if ([...this.unheard, ...this.waiting].some((other) => isSame(each, other))) this.waiting.push(each);
      else each.show();
  }
}

function isSame(one: Subject, other: Subject): boolean {
  return one.windowId === other.windowId && (!one.id || !other.id || one.id === other.id);
}
