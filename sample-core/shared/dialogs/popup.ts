import type { View } from '../view';
import { Dialog, type WidgetEvent } from './dialog';

/** A small window that hangs on a button. The page asks us to close it when the user has gone on. */
export abstract class Popup<Session = unknown, KindOfView extends View = View> extends Dialog<
  Session,
  KindOfView
> {
  override readonly title = '';
  protected override readonly answers = {};
  /** The element around the button, and the id or the command of the button itself. */
  protected abstract readonly opener: { popupParent: string; clickToClose: string };

  override open(): void {
    this.view.dialogs.set(this.id, this);
    this.send({ type: 'modalpopup', cancellable: true, ...this.opener, children: [this.describe()] });
  }

  override receive(event: WidgetEvent): void {
    if (event.type === 'popover') this.close();
    else super.receive(event);
  }
}

/** Buttons with a menu open it, and close it when it is open. */
export function togglePopup(popup: Popup): void {
  const open = popup.findOpenOne();
  if (open) open.close();
  else popup.open();
}
