import { isTyping } from '../../channel/message-kinds';
import type { DocumentMap } from '../../map/map';
import { showTyped } from './typed-summary';
import type { UnsentText } from './unsent-text';

/** When letters stay invisible for longer, people stop, or type them again. */
const longestBlindMs = 2000;
const lookMs = 100;

/** Shows what the core has not answered: it may be busy, or the line dead, which a browser notices only much later. */
export class UnansweredText {
  private timer: ReturnType<typeof setTimeout> | undefined;
  private isShown = false;

  constructor(
    private readonly map: DocumentMap,
    private readonly unsent: UnsentText,
  ) {}

  /** Something is on its way to the core, or waits for its turn. */
  watch(): void {
    this.timer ??= setTimeout(() => this.look(), longestBlindMs);
  }

  /** From now on, it waits for the document and is shown with all that follows. */
  end(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.isShown = false;
  }

  private look(): void {
    const { map } = this;
    const { delivery, turns } = app.socket!;
    const isSlow = Math.max(delivery.answerMs, turns.waitingMs) >= longestBlindMs;
    const actions =
      isSlow && !map.isAway && map.isPermissionEdit() ? [...delivery.uncertainActions, ...turns.waiting] : [];
    // What is typed in a dialog may be a password.
    const typed = actions.filter(isTyping);
    const isAnyTyped = typed.length > 0;
    if (isAnyTyped || this.isShown) this.unsent.showHeld(showTyped(typed));
    this.isShown = isAnyTyped;
    const isOver = !turns.isHolding && (delivery.isSettled || delivery.isMute);
    this.timer = isOver ? undefined : setTimeout(() => this.look(), lookMs);
  }
}
