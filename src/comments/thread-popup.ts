import type { Comment } from './comment';
import type { CommentSection } from './comment-section';

/** Shows one thread beside its small picture, where there is no room for its box. */
export class ThreadPopup {
  private shown: Comment | undefined;

  constructor(private readonly list: CommentSection) {
    list.docLayer._map.on('mobilewizardpopupclose', () => this.onClose());
  }

  open(comment: Comment): void {
    const { list } = this;
    this.shown = comment;
    const data = {
      ...list.getCommentWizardStructure(comment),
      popupParent: `comment-container-${comment.data.id}`,
    };
    list.docLayer._map.fire('mobilewizardpopup', { data });
  }

  /** Others may add to the thread, or take it away, while one reads it. */
  refresh(comment: Comment | undefined): void {
    const { shown, list } = this;
    if (!shown) return;
    if (!list.all.includes(shown)) this.close();
    else if (comment === shown) this.open(shown);
  }

  close(): void {
    if (this.shown) this.list.docLayer._map.fire('mobilewizardpopupclose');
  }

  private onClose(): void {
    if (!this.shown) return;
    this.shown = undefined;
    this.list.unselect();
  }
}
