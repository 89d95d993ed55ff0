import type { Delivery } from './delivery';
import type { OutgoingMessage } from './transport';

/** These show at once what the user enters. */
const inputEvent =
  /^dialogevent (\S+) \{"id":(".*?"), "cmd": .*"type": "(spinfield|edit|checkbox|radiobutton|combobox)"\}$/;

interface Widget {
  /** So many of the user's entries have yet to be answered. */
  unheard: number;
  /** What the core has told meanwhile, oldest first. */
  news: (() => void)[];
}

/**
 * What the core tells of a field before it knows what the user has entered since is old: a number would jump back, and
 * the next step would go on from there. It waits until the core has told what came of all that.
 */
export class WidgetNews {
  /** By their windows and ids. */
  private widgets = new Map<string, Widget>();

  constructor(private readonly delivery: Delivery) {}

  /** Hears of all that is sent. */
  note(message: OutgoingMessage): void {
    const [, windowId, id] = (this.delivery.hasAnswered && inputEvent.exec(String(message))) || [];
    if (!id) return;
    const { widgets } = this;
    const key = `${windowId} ${id}`;
    const widget = widgets.get(key) ?? { unheard: 0, news: [] };
    widgets.set(key, widget);
    widget.unheard += 1;
    this.delivery.whenNewsIsHere(() => {
      widget.unheard -= 1;
      if (widget.unheard > 0) return;
      widgets.delete(key);
      for (const show of widget.news) show();
    });
  }

  /** Calls `show` when it is time for that, mostly at once. */
  tell(windowId: string | undefined, id: string | undefined, show: () => void): void {
    const widget = this.widgets.get(`${windowId} ${JSON.stringify(id)}`);
    if (widget) widget.news.push(show);
    else show();
  }

  /** The core of a new connection answers nothing of before. */
  startAnew(): void {
    this.widgets = new Map();
  }
}
