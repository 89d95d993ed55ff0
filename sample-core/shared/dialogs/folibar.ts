import type { View } from '../view';
import { Dialog } from './dialog';
import type { Widget } from './widgets';

/** What pages with the toolbar in tabs can't know of it by themselves. Everything else there is their own. */
export class Folibar<Session = unknown, KindOfView extends View = View> extends Dialog<Session, KindOfView> {
  override readonly title = '';
  protected override readonly place = 'folibar';

  /** Each takes the place of the page's widget with its id. */
  protected describeLists(): Widget[] {
    return [];
  }

  protected override describe(): Widget {
    return { type: 'control', id: '' };
  }

  override open(): void {
    this.view.dialogs.set(this.id, this);
    this.send({ type: '', enabled: 'true', children: [this.describe()] });
    this.onNews();
  }

  override onNews(): void {
    this.renew(this.describeLists());
  }
}
