import { kindOf } from '../channel/message-kinds';
import type { Comments } from './comments';
import { unsavedId } from './records';

/**
 * A new comment comes to where the core has its selection when it hears of it, or its cursor in a sheet. Both move along with what
 * stands there. This knows when that is no longer what the user means: others have deleted it, or it has no proven place since an
 * outage. Then the user has to point at something again.
 */
export class MeantPlace {
  /** So many of the user's actions had gone out by then. */
  private lostAt: number | undefined;
  private wasSelected = false;

  constructor(private readonly comments: Comments) {}

  listen(signal: AbortSignal): void {
    const { map } = this.comments.docLayer;
    const { sent } = this.comments.commands;
    map.on('userplace', () => map.isAway || (map.textInput.isPlaceless && this.tell()), signal);
    // On a slow line, it may turn out so late that others have moved what the user has clicked.
    map.on('placegone', ({ lost }) => sent.onDropped(lost), signal);
    // What waits for its turn comes to nothing when the document goes away.
    map.on('outagereminder', ({ message }) => message && sent.onDropped([message]), signal);
    // Actions are counted anew.
    map.on('docloaded', ({ status }) => status || (this.lostAt &&= 0), signal);
    map.on('messagesdone', () => this.watchSelection(), signal);
    map.on('placedeleted', () => this.isWriting && this.lose(), signal);
  }

  get isLost(): boolean {
    return this.comments.docLayer.map.textInput.isPlaceless || !this.hasPointed;
  }

  private get hasPointed(): boolean {
    const { list, commands } = this.comments;
    const isAsked = commands.draft !== '' || list.all.some(({ isStray }) => isStray);
    if (!isAsked || this.lostAt === undefined) return true;
    const { delivery } = app.socket!;
    let newCount = delivery.sentCount - this.lostAt;
    return delivery.findLast((action) => newCount-- > 0 && kindOf(action) === 'move') !== undefined;
  }

  lose(): void {
    this.lostAt = app.socket!.delivery.sentCount;
    this.tell();
  }

  private tell(): void {
    for (const comment of this.comments.list.all) if (comment.needsSelection) comment.isStray = true;
  }

  // ---- Others delete it -------------------------------------------------------------------------------------

  /** The user writes a comment, and leaves the selection as it is. */
  private get isWriting(): boolean {
    return this.comments.list.get(unsavedId)?.isStray === false;
  }

  private watchSelection(): void {
    const { docLayer } = this.comments;
    // Until the user's place is found, the page itself selects and reads what is there.
    if (!docLayer.isText() || docLayer.map.textInput.isPlaceless) return;
    const isSelected = !docLayer.textSelections.text.empty();
    const isGone = this.wasSelected && !isSelected;
    if (isGone && this.isWriting && this.comments.docLayer.map.isNewsOfOthers) this.lose();
    this.wasSelected = isSelected;
  }
}
