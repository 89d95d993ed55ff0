import { bars } from '../kit/toolbar';
import { followPermission } from './bars/item-states';
import type { UIManager } from './ui-manager';

/** A button that the page which embeds the editor adds to our bars. */
export interface HostButton {
  id: string;
  imgurl: string;
  hint?: string;
  /** The office command that it runs. Without one, a click is reported to the host page. */
  vynCommand?: string;
  /** The item of the toolbar that it stands before. */
  insertBefore?: string;
  label?: string;
  /** It stands on phones, too. */
  mobile?: boolean;
}

/** Keeps the host's buttons, as bars come and go. */
export class HostButtons {
  private readonly buttons = new Map<string, HostButton>();
  /** Of any buttons, ours included. */
  private readonly hiddenIds = new Set<string>();

  constructor(private readonly manager: UIManager) {}

  register(button: HostButton): void {
    if (this.buttons.has(button.id)) return;
    this.buttons.set(button.id, button);
    this.insert(button);
    if (this.hiddenIds.has(button.id)) this.setShown(button.id, false);
  }

  insertAll(): void {
    for (const button of this.buttons.values()) this.insert(button);
    for (const id of this.hiddenIds) this.setShown(id, false);
  }

  private insert(button: HostButton): void {
    const { map, folibar } = this.manager;
    const { id, hint = '', mobile = false } = button;
    // All buttons are inserted again once it is known who may edit.
    const isRead = map.permission !== undefined && !map.isPermissionEdit();
    // Readers have menus, also where the tabs stay for whoever is about to edit.
    if (isRead && (mobile || !mode.isMobile())) map.fire('addmenu', { id, label: hint });
    if (folibar) folibar.insertButtonToShortcuts(button);
    else this.insertIntoToolbar(button);
  }

  private insertIntoToolbar(button: HostButton): void {
    const { id, imgurl, hint = '', vynCommand, insertBefore = 'save', mobile = false } = button;
    const { map } = this.manager;
    const toolbar = bars.get('editbar');
    if (!toolbar || toolbar.get(id) || !map.isPermissionEdit()) return;
    toolbar.insert(insertBefore, [
      {
        type: 'button',
        id,
        imgurl: isPicture(imgurl) ? imgurl : undefined,
        img: id,
        hint: _(hint),
        vyn: vynCommand,
        postmessage: !vynCommand,
        mobile,
        hidden: mode.isMobile() && !mobile,
      },
    ]);
    // The core has told the state of its command before.
    followPermission(map, { perm: 'edit' });
  }

  show(id: string, isShown: boolean): void {
    if (isShown) this.hiddenIds.delete(id);
    else this.hiddenIds.add(id);
    if (!this.setShown(id, isShown)) app.console.error(`Toolbar button with id "${id}" not found.`);
  }

  /** False when there is no such button. */
  private setShown(id: string, isShown: boolean): boolean {
    const { folibar } = this.manager;
    if (folibar) {
      folibar.showShortcutsButton(id, isShown);
      return true;
    }
    const holders = ['toolbar-up', 'actionbar', 'editbar'].flatMap((name) => bars.get(name) ?? []);
    const fitting = holders.filter((bar) => bar.get(id));
    // Bars also show and hide items by the device, whenever something else is selected. The host's word holds there, too.
    const byDevice = { mobile: isShown, tablet: isShown, desktop: isShown };
    for (const bar of fitting) bar.set(id, { hidden: !isShown, ...byDevice });
    return fitting.length > 0;
  }
}

/** The address comes from outside. Nothing but a picture is loaded from it. */
export function isPicture(address: string): boolean {
  const url = URL.parse(address, document.baseURI);
  return ['http:', 'https:'].includes(url?.protocol ?? '') || /^data:image\//i.test(address);
}
