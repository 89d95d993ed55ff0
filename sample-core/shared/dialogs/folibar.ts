import type { OfficeCommand } from '../../protocol/office-command';
import type { View } from '../view';
import { Dialog } from './dialog';
import type { Widget } from './widgets';

/** What pages with the toolbar in tabs can't know of it by themselves. Everything else there is their own. */
export class Folibar<Session = unknown, KindOfView extends View = View> extends Dialog<Session, KindOfView> {
  override readonly title = '';
  protected override readonly place = 'folibar';
  private shown = new Map<string, string>();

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
    for (const list of this.describeLists()) {
      const text = JSON.stringify(list);
      if (this.shown.get(list.id!) === text) continue;
      this.shown.set(list.id!, text);
      this.replace(list);
    }
  }
}

/** Pages say when they show this toolbar, and when it goes. */
export function switchFolibar<Session, KindOfView extends View>(
  Kind: new (session: Session, view: KindOfView) => Folibar<Session, KindOfView>,
): (session: Session, view: KindOfView, command: OfficeCommand) => void {
  return (session, view, command) => {
    for (const [id, dialog] of view.dialogs) if (dialog instanceof Folibar) view.dialogs.delete(id);
    if (command.textOf('Mode') === 'folibar_online.ui') new Kind(session, view).open();
  };
}
