import { runWithoutPopups } from '../kit/popup';
import type { Comment } from './comment';
import type { Comments } from './comments';
import { getCommentWizardStructure } from './tree';

/** Shows one thread beside its small picture, where there is no room for its boxes. */
export class ThreadPopup {
  /** The one whose picture the pop-up stands at. */
  private shown: Comment | undefined;

  constructor(private readonly comments: Comments) {
    const { map, ended } = comments.docLayer;
    map.on('mobilewizardpopupclose', () => this.onClose(), ended.signal);
  }

  open(comment: Comment): void {
    const { comments } = this;
    const thread = comments.list.threadOf(comment.data.id);
    const isOpen = this.shown !== undefined && thread.includes(this.shown);
    if (!isOpen) this.close();
    const picture = isOpen ? this.shown : thread.find((member) => comments.isShown(member));
    // While somebody writes in its box, that is there in full.
    if (!picture || (!isOpen && picture.existingBox?.isEdit)) return;
    this.shown = picture;
    // The box has just come into view and is not in the page yet.
    if (!picture.existingBox?.container.isConnected) comments.section.layout(true);
    const data = {
      ...getCommentWizardStructure(comments, comment),
      popupParent: `comment-container-${picture.data.id}`,
    };
    comments.docLayer.map.fire('mobilewizardpopup', { data });
  }

  /** Others may add to the thread, or take parts of it away, while one reads it. */
  refresh(comment: Comment | undefined): void {
    const { shown, comments } = this;
    // The menu that one chooses from belongs to a box that would be another one.
    if (shown && comment && comments.list.threadOf(comment.data.id).includes(shown))
      runWithoutPopups(this.renew);
  }

  private readonly renew = (): void => {
    const { shown } = this;
    if (shown && this.comments.isShown(shown)) this.open(shown);
    else this.close();
  };

  /** Who still reads the answered comment sees the answer: on slides, that is a comment of its own. */
  goOnTo(answer: Comment, answeredId: string): void {
    const isInThread = this.comments.list.threadOf(answer.data.id).some((member) => member === this.shown);
    if (this.shown?.data.id === answeredId && !isInThread) this.open(answer);
  }

  isOpenAt(comment: Comment): boolean {
    return this.shown === comment;
  }

  isOpenIn(root: Comment): boolean {
    return this.shown !== undefined && this.comments.list.rootOf(this.shown.data.id) === root;
  }

  closeIf(isMeant: (shown: Comment) => boolean): void {
    if (this.shown && isMeant(this.shown)) this.close();
  }

  close(): void {
    if (this.shown) this.comments.docLayer.map.fire('mobilewizardpopupclose');
  }

  private onClose(): void {
    if (!this.shown) return;
    this.shown = undefined;
    for (const comment of this.comments.list.all) comment.takeBackWriting();
    this.comments.removeHighlights();
    this.comments.unselect();
  }
}
