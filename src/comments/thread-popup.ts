import type { Comment } from './comment';
import type { CommentSection } from './comment-section';

/** Shows one thread beside its small picture, where there is no room for its boxes. */
export class ThreadPopup {
  /** The one whose picture the pop-up stands at. */
  private shown: Comment | undefined;

  constructor(private readonly list: CommentSection) {
    list.docLayer._map.on('mobilewizardpopupclose', () => this.onClose());
  }

  open(comment: Comment): void {
    const { list } = this;
    const thread = list.threadOf(comment.data.id);
    const isOpen = this.shown !== undefined && thread.includes(this.shown);
    if (!isOpen) this.close();
    const picture = isOpen ? this.shown : thread.find((member) => list.isShown(member));
    // While somebody writes in its box, that is there in full.
    if (!picture || (!isOpen && picture.existingBox?.isEdit)) return;
    this.shown = picture;
    // It may have just come into view.
    if (!picture.existingBox?.container.isConnected) list.layout(true);
    const data = {
      ...list.getCommentWizardStructure(comment),
      popupParent: `comment-container-${picture.data.id}`,
    };
    list.docLayer._map.fire('mobilewizardpopup', { data });
  }

  /** Others may add to the thread, or take parts of it away, while one reads it. */
  refresh(comment: Comment | undefined): void {
    const { shown, list } = this;
    if (!shown || !comment || !list.threadOf(comment.data.id).includes(shown)) return;
    if (list.isShown(shown)) this.open(shown);
    else this.close();
  }

  /** Who has answered in it goes on with the answer, which on slides is a comment of its own. */
  goOnTo(answer: Comment): void {
    if (this.shown && !this.list.threadOf(answer.data.id).includes(this.shown)) this.open(answer);
  }

  isOpenAt(comment: Comment): boolean {
    return this.shown === comment;
  }

  closeIf(isMeant: (shown: Comment) => boolean): void {
    if (this.shown && isMeant(this.shown)) this.close();
  }

  close(): void {
    if (this.shown) this.list.docLayer._map.fire('mobilewizardpopupclose');
  }

  private onClose(): void {
    if (!this.shown) return;
    this.shown = undefined;
    for (const comment of this.list.all) comment.takeBackWriting();
    this.list.removeHighlighters();
    this.list.unselect();
  }
}
