import type { WidgetCallback } from '../channel/incoming-message';
import { announceAtRest } from '../kit/announce';
import { isAnyDialogActive } from '../kit/dialog';
import { fadeOut } from '../kit/motion';
import type { DocumentMap } from '../map/map';
import { WidgetBuilder, type BuilderHost } from './builder';
import { DialogWindow, type DialogNode } from './dialog-window';
import { hasGoneOn, tellClosed } from './gone-on';
import { cleanLabel } from './labels';
import { leaveAnswered } from './leave-answered';
import type { WidgetChange, WidgetNode } from './nodes';
import { findOpener } from './popup-opener';
import { rememberFocus, replaceControl } from './replace-control';
import { hideSnackbarTree, showSnackbarTree } from './snackbar-tree';
import { keepBranches } from './widgets/branches';

/**
 * Shows the dialogs and pop-ups that the core describes, and those of our own that are described in the same way, on
 * desktops and tablets.
 */
export class DialogManager implements BuilderHost {
  /** By their ids. The numbers of the core come first, in their order, and the last one is the one on top. */
  private readonly dialogs: Record<string, DialogWindow> = Object.create(null);

  constructor(private readonly map: DocumentMap) {}

  listen(): void {
    this.map.on('wiredialog', ({ data, callback }) => this.onDialog(data, callback));
    this.map.on('wiredialogupdate', ({ data, callback }) => this.onUpdate(data, callback));
    this.map.on('wiredialogaction', ({ data }) => this.onAction(data));
    this.map.on('caretplaced', () => this.showSelection());
    this.map.on('docloaded', ({ status }) => !status && this.forgetCoreWindows());
  }

  hasDialogOpened(): boolean {
    return Object.keys(this.dialogs).length > 0;
  }

  /** Escape closes the last window, wherever the focus is. */
  handleKeyEvent(event: KeyboardEvent): boolean {
    const last = Object.keys(this.dialogs).at(-1);
    // A question of our own lies above it, and is closed by the same key.
    if (last === undefined || event.key !== 'Escape' || event.isComposing || isAnyDialogActive())
      return false;
    this.close(last, true);
    return true;
  }

  // ---- For the widgets --------------------------------------------------------------------------------------

  setTabs(strip: HTMLElement, { windowId }: WidgetBuilder): void {
    this.dialogs[String(windowId)]?.tabs.replaceChildren(strip);
  }

  onAnswer({ windowId }: WidgetBuilder): void {
    const window = this.dialogs[String(windowId)];
    if (window) leaveAnswered(window.element, () => this.leave(window));
  }

  // ---- What the core says -----------------------------------------------------------------------------------

  private onDialog(data: WidgetNode, callback?: WidgetCallback): void {
    const { id = '' } = data;
    if (data.action) hideSnackbarTree(id);
    if (data.type === 'snackbar' && !data.action)
      showSnackbarTree(data, this.createBuilder(id, callback).callback);
    else if (data.action === 'close') this.close(id, false);
    else if (data.action === 'fadeout') this.fadeOut(id);
    else this.open(id, data, callback);
  }

  private open(id: string, data: DialogNode, callback?: WidgetCallback): void {
    const previous = this.dialogs[id];
    const isLate = !previous && !callback && hasGoneOn();
    // What nothing has opened, such as a notice to wait, is nobody's menu.
    if (isLate && data.type === 'modalpopup' && data.popupParent) {
      findOpener(data)?.classList.remove('menu-opened');
      tellClosed(id);
      return;
    }
    const restoreFocus = previous && rememberFocus(previous.element);
    // The old window leaves the page first, as the new window has the same ids. Nothing is painted in between.
    previous?.remove();
    const window = new DialogWindow(this.createBuilder(id, callback), { ...data, id }, () =>
      this.close(id, true),
    );
    this.dialogs[id] = window;
    window.builder.buildTree(window.widgets, [data]);
    if (previous) keepBranches(previous.element, window.widgets);
    // Questions that come before the document take the place of the loading indicator.
    if (!this.map.docLayer && !window.isPopup) this.map.hideBusy();
    window.show(previous?.userPlace);
    if (window.isPopup && window.builder.reportsToCore) this.leaveByChoice(window);
    if (isLate) this.showBeside(window);
    else if (!previous || !this.map.hasFocus()) window.takeFocus();
    if (!data.init_focus_id) restoreFocus?.(window.element);
  }

  /** Most pop-ups close once one has chosen something. With the keyboard, one may go on choosing. */
  private leaveByChoice(window: DialogWindow): void {
    window.element.addEventListener('click', ({ target, detail }) => {
      const choices = 'button:not([aria-haspopup], [aria-expanded]), [role=option]';
      const isChosen = target instanceof Element && target.closest(choices) !== null;
      if (isChosen && detail > 0) leaveAnswered(window.element, () => this.leave(window));
    });
  }

  /** For who writes in the document, and goes on with that. */
  private showBeside(window: DialogWindow): void {
    window.leaveFree(() => selectedArea(this.map));
    announceAtRest(() => window.title);
  }

  private createBuilder(windowId: string, callback?: WidgetCallback): WidgetBuilder {
    return new WidgetBuilder({
      map: this.map,
      windowId,
      host: this,
      cssClass: 'wiredialog',
      callback,
    });
  }

  private onUpdate({ id = '', jsontype, control }: WidgetChange, callback?: WidgetCallback): void {
    const window = jsontype === 'dialog' ? this.dialogs[id] : undefined;
    if (!window || !control) return;
    const builder = this.createBuilder(id, callback);
    if (!replaceControl(window.element, control, builder, window.responses)) return;
    window.onUpdate();
    // Such as that nothing was found. Who works beside the dialog is not disturbed.
    if (control.type === 'fixedtext' && window.element.contains(document.activeElement))
      announceAtRest(() => cleanLabel(control.text).trim());
  }

  private onAction({ id = '', jsontype, data }: WidgetChange): void {
    const window = jsontype === 'dialog' ? this.dialogs[id] : undefined;
    if (window && data) window.builder.executeAction(window.element, data);
  }

  private fadeOut(id: string): void {
    const window = this.dialogs[id];
    if (!window) return;
    window.element.classList.add('fadeout');
    fadeOut(window.element, () => {
      // The core hears of a dialog that has gone, even of its own accord.
      if (this.dialogs[id] === window) this.close(id, !window.isPopup);
    });
  }

  /** The core of a new connection doesn't know them, so nothing would ever close them. */
  private forgetCoreWindows(): void {
    for (const [id, window] of Object.entries(this.dialogs)) {
      if (!window.builder.reportsToCore) continue;
      window.typed.keepInSight(this.map, window.title);
      this.remove(id, window);
    }
  }

  /** What one searches or changes with a dialog should not lie behind it. */
  private showSelection(): void {
    const inUse = Object.values(this.dialogs).find(({ element }) => element.contains(document.activeElement));
    if (inUse && !inUse.isPopup) inUse.leaveFree(() => selectedArea(this.map));
  }

  // ---- Closing ----------------------------------------------------------------------------------------------

  /** Given `asksCore`, a pop-up stays until the core has agreed; a dialog goes at once, and the core is told. */
  private close(id: string, asksCore: boolean): void {
    const window = this.dialogs[id];
    if (!window) return;
    if (window.isPopup && asksCore) {
      askToClose(window);
      this.leave(window);
      return;
    }
    this.remove(id, window);
    if (asksCore) window.builder.callback('dialog', 'close', { id: '__DIALOG__' }, null);
  }

  /** Takes the window out of the page, and the focus back to where the user was. */
  private remove(id: string, window: DialogWindow): void {
    delete this.dialogs[id];
    const { element, opener } = window;
    const hadFocus = element.contains(document.activeElement) || document.activeElement === document.body;
    window.remove();
    opener?.classList.remove('menu-opened');
    if (hadFocus) this.leave(window);
  }

  /** The focus goes to the window behind, or to the document. */
  private leave(window: DialogWindow): void {
    const behind = Object.values(this.dialogs).findLast((other) => other !== window);
    if (behind) behind.returnFocus();
    else this.map.focus();
  }
}

/** Of the caret and what is selected, in client pixels. */
function selectedArea(map: DocumentMap): DOMRect | undefined {
  const { ownCaret, textSelections } = map.docLayer ?? {};
  const { start = ownCaret?.bounds, end = ownCaret?.bounds } = textSelections ?? {};
  if (!start || !end) return undefined;
  const corners = [start, end].flatMap((bounds) => [bounds.getNorthWest(), bounds.getSouthEast()]);
  const points = corners.map((corner) => map.latLngToContainerPoint(corner));
  const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)];
  const [left, top] = [Math.min(...xs), Math.min(...ys)];
  const origin = map.getContainer().getBoundingClientRect();
  return new DOMRect(origin.x + left, origin.y + top, Math.max(...xs) - left, Math.max(...ys) - top);
}

/** Pop-ups belong to the core, which closes them when what opened them says so. */
function askToClose(window: DialogWindow): void {
  const { builder } = window;
  // Pressed again before the core has answered, it would open another.
  const opener = window.isAskedToClose ? undefined : window.opener;
  window.isAskedToClose = true;
  if (opener?.classList.contains('menubutton')) {
    opener.click();
    return;
  }
  if (opener?.classList.contains('has-dropdown'))
    opener.querySelector<HTMLElement>('.arrowbackground')?.click();
  builder.callback('popover', 'close', { id: '__POPOVER__' }, null);
}
