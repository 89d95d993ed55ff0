import { isCaretKey, keyOf, kindOf, selectsAll, targetOf } from '../channel/message-kinds';
import type { OutgoingMessage } from '../channel/transport';
import type { DocumentMap } from '../map/map';

interface OwnStep {
  /** Its caret is where the user goes on. */
  leadsOn: boolean;
  /** An arrow key or the like, which also moves the end of a selection. */
  isCaretKey: boolean;
  /** A press or a drag of the mouse. */
  isPress?: boolean;
  /** All is selected. */
  isOnAll?: boolean;
}

/** Where a document opens or comes back, one begins where the core is. */
const start: OwnStep = { leadsOn: true, isCaretKey: false };

/** What one chooses from a menu, a bar or the sidebar for the selected text, unless it takes the place of that. */
const choice = /^(dialogevent |vyn \.vyn:(?!Cut|Paste|Delete|Insert))/;

/**
 * Answers whether the view follows what the core tells: it follows what the user's own last step has moved, unless they have scrolled
 * since. On a slow line, the news of a step comes long after it.
 */
export class OwnSteps {
  /** Absent since the user has scrolled, or has gone to see something else. */
  last: OwnStep | undefined = start;
  /** Caret keys lead to cells for a formula, and not through its text. They do so until one does something else. */
  isPointingByKey = false;
  /** When the user has last scrolled. */
  scrolledMs = 0;
  private isFollowing = false;

  constructor(
    private readonly map: DocumentMap,
    private readonly signal: AbortSignal,
  ) {
    map.on('userstep', ({ message }) => this.note(message), signal);
    for (const move of ['userscroll', 'dragstart', 'scrollby', 'scrollto'] as const)
      map.on(move, () => this.onScroll(), signal);
    map.on('docloaded', ({ status }) => status && this.startAnew(), signal);
  }

  /** For what brings the user's own place into sight, which is no scrolling of theirs. */
  follow(move: () => void): void {
    const wasFollowing = this.isFollowing;
    this.isFollowing = true;
    move();
    this.isFollowing = wasFollowing;
  }

  /** What the user has done up to now leaves the view alone, also when it has to wait for its turn. */
  stay(): void {
    this.scrolledMs = Date.now() + 1;
    this.last = undefined;
  }

  /** The core takes the user to another place. */
  startAnew(): void {
    this.last = start;
  }

  private note(message: OutgoingMessage): void {
    if (['release', 'view', 'save'].includes(kindOf(message))) return;
    // It may have waited for its turn.
    if (app.socket!.turns.actedMs < this.scrolledMs) return;
    // Such as a style or an indent: one goes on reading.
    const isForAll = this.last?.isOnAll && kindOf(message) === 'change' && choice.test(String(message));
    const leadsOn = !isForAll && !this.leavesViewAlone(message);
    const isOnAll = selectsAll(message) || (!leadsOn && this.last?.isOnAll);
    const isPress = String(message).startsWith('mouse ');
    this.last = { leadsOn, isCaretKey: isCaretKey(keyOf(message)), isPress, isOnAll };
    this.isPointingByKey &&= this.last.isCaretKey;
    if (isForAll) this.whenTold(() => this.followToPlace());
  }

  /** Calls back when the core has told what came of the last step, if the user has neither gone on nor scrolled by then. */
  whenTold(onNews: () => void): void {
    const { last } = this;
    const onTold = (): void => {
      if (last && this.last === last && !this.signal.aborted) onNews();
    };
    // The step may yet have to be sent.
    queueMicrotask(() => app.socket?.delivery.whenTold(onTold));
  }

  /** "Find Next" in a dialog and a second Undo lead from all to one place. What was for all leaves selected what one sees. */
  private followToPlace(): void {
    const { map } = this;
    const layer = map.docLayer!;
    if (!layer.isText()) return;
    const { text } = layer.textSelections;
    if (!text.empty() && map.getPixelBoundsCore().intersects(text.getBounds())) return;
    this.startAnew();
    layer.ownCaret.showInView();
  }

  /**
   * Who selects all, or says how the selected text looks, goes on reading. A command that is on or off is such a look. What one points at for a
   * formula stays under the pointer, while the caret is wherever the formula is.
   */
  private leavesViewAlone(message: OutgoingMessage): boolean {
    if (selectsAll(message) || kindOf(message) === 'format') return true;
    // What is found comes into view by itself. The caret may yet be on its way back from a search in vain.
    if (String(message).startsWith('vyn .vyn:ExecuteSearch') && this.map.docLayer?.isText()) return true;
    const isPointing =
      targetOf(message) === 'seen' || String(message).startsWith('vyn .vyn:CurrentFormulaRange');
    if (isPointing && this.map.docLayer?.sheets?.isWriting) return true;
    const [, command = ''] = /^vyn (\.vyn:\w+)/.exec(String(message)) ?? [];
    const state = this.map.stateChangeHandler.getItemValue(command);
    return state === 'true' || state === 'false';
  }

  private onScroll(): void {
    if (this.isFollowing) return;
    this.scrolledMs = Date.now();
    this.last = undefined;
  }
}
