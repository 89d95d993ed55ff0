import { isEdit, kindOf } from '../../channel/message-kinds';
import type { OutgoingMessage } from '../../channel/transport';
import type { DocumentMap } from '../../map/map';
import { HeldText } from './held-text';
import type { LostPlace } from './lost-place';
import { TextForNextPage } from './text-for-next-page';
import type { TextOffer } from './text-offer';
import { messageToType, showTyped } from './typed-text';

/** Most of what one does is at the core by then, and nobody needs to hear of it. */
const momentMs = 300;
const lookMs = 100;
/** When letters stay invisible for longer, people stop, or type them again. */
const longestBlindMs = 2000;

/**
 * What the user wrote or changed and the core may not have. As long as there is any, the status line and the page around ours know of
 * it, and what was typed is kept for the next page, if this one goes.
 */
export class UnsentWork {
  private isTold = false;
  private isShown = false;
  /** The user has left without it, and done nothing since. */
  private isGivenUp = false;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private readonly held: HeldText;
  private readonly forNextPage: TextForNextPage;

  constructor(
    private readonly map: DocumentMap,
    private readonly offer: TextOffer,
    private readonly findLost: () => LostPlace | undefined,
  ) {
    this.held = new HeldText(map);
    this.forNextPage = new TextForNextPage(map);
  }

  listen(signal: AbortSignal): void {
    this.held.listen(signal);
    for (const type of ['turntaken', 'userplace', 'commentwriting'] as const)
      this.map.on(type, () => this.watch(), signal);
    this.map.on('documentaway', () => this.show(), signal);
    signal.addEventListener('abort', () => clearTimeout(this.timer));
  }

  /** It would go with the page. */
  get isThere(): boolean {
    const isAny = app.socket!.turns.isEditing || this.offer.text !== '' || this.list().some(isEdit);
    return isAny && !this.isGivenUp;
  }

  /** The user has done something, or it has lost its place. */
  watch(): void {
    this.isGivenUp = false;
    this.timer ??= setTimeout(() => this.look(), momentMs);
    // Nothing else shows what one types then.
    if (this.map.isAway) queueMicrotask(() => this.show());
  }

  private look(): void {
    const isThere = this.isThere || this.map.comments?.isAnyBegun === true;
    // What has just arrived is not saved, and the core will say so.
    if (isThere !== this.isTold && (isThere || app.socket!.delivery.hasToldAll)) {
      this.isTold = isThere;
      this.map.fire('unsentwork', { isThere });
    }
    this.keep();
    this.show();
    // While the document is away, only what the user does changes it.
    const mayArrive = this.isTold && !this.map.isAway;
    this.timer = mayArrive ? setTimeout(() => this.look(), lookMs) : undefined;
  }

  /** At the caret, while the document is away. Otherwise, the core may be busy, or the line dead, which a browser notices much later. */
  show(): void {
    const { delivery, turns } = app.socket!;
    const { waitingSinceMs = Date.now() } = delivery;
    // Once they are in sight, letters would come and go with each answer otherwise.
    const answerMs = this.isShown ? delivery.answerMs : Date.now() - waitingSinceMs;
    const isSlow = Math.max(answerMs, turns.waitingMs) >= longestBlindMs;
    const isWanted = this.map.isAway || (isSlow && this.map.isPermissionEdit());
    const text = isWanted ? showTyped(this.list()) : '';
    this.isShown = text !== '';
    this.held.show(text);
  }

  keep(): void {
    const typed = this.offer.read(this.list(this.findLost()?.missing));
    const comments = this.map.comments?.unsentTexts ?? [];
    this.forNextPage.keep(this.isGivenUp ? '' : [typed, ...comments].filter(Boolean).join('\n'));
  }

  giveUp(): void {
    this.isGivenUp = true;
    this.keep();
  }

  /** Offers what the last page has left. Nobody knows what that has sent in its last moment. */
  restore(): void {
    const text = this.forNextPage.take();
    if (text) this.offer.add([messageToType(text)], { mayBeThere: true });
  }

  /** In its order. */
  list(sent?: readonly OutgoingMessage[]): OutgoingMessage[] {
    const { delivery, turns } = app.socket!;
    const { uncertain = delivery.uncertainActions, waiting = [] } = this.findLost() ?? {};
    return [
      ...(sent ?? uncertain),
      ...waiting,
      // What is typed in a dialog may be a password.
      ...turns.waiting.filter((action) => kindOf(action) !== 'window'),
    ];
  }
}
