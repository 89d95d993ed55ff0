import type { WidgetCallback } from '../../channel/incoming-message';
import { writesText } from '../../map/browser-keys';
import { isReached, openWriting } from '../../map/control-focus';
import type { DocumentMap } from '../../map/map';
import type { BuilderHost } from '../builder';
import type { WidgetNode } from '../nodes';
import { Levels } from './levels';
import { PhoneBuilder } from './phone-builder';

export interface PopupTree extends WidgetNode {
  /** The id of the element that it stands beside. Without one, it stands in the middle of the window. */
  popupParent?: string;
  collapsed?: boolean;
}

const gapCssPixels = 8;
/** What stays free of the document's view. */
const freeHeightCssPixels = 50;

/** On tablets and desktops, a tree that looks and is used as in the panel of phones. There is one at a time. */
export class PanelPopup {
  private shown: Popup | undefined;

  onAdd(map: DocumentMap): void {
    map.on('mobilewizardpopup', ({ data, callback }) => {
      if (this.shown?.renew(data, callback)) return;
      this.shown?.remove();
      this.shown = new Popup(map, data, callback);
    });
    map.on('mobilewizardpopupresize', () => this.shown?.place());
  }
}

class Popup implements BuilderHost {
  private readonly container = document.createElement('div');
  private readonly titlebar = document.createElement('table');
  private readonly backButton = document.createElement('button');
  private readonly title = document.createElement('div');
  private readonly content = document.createElement('div');
  private readonly levels = new Levels(this.content, () => this.showTitle());
  /** The element that it stands beside. */
  private readonly parent: HTMLElement | null;
  private readonly returnFocusTo: HTMLElement | undefined;
  private readonly ended = new AbortController();

  constructor(
    private readonly map: DocumentMap,
    private readonly tree: PopupTree,
    callback: WidgetCallback | undefined,
  ) {
    const { container, content } = this;
    const { signal } = this.ended;
    this.parent = tree.popupParent ? document.getElementById(tree.popupParent) : null;
    container.id = 'mobile-wizard-popup';
    container.className =
      'wiredialog-container ui-dialog ui-widget-content qokdialog_container mivo-annotation-collapsed modalpopup';
    container.classList.toggle('collapsed', tree.collapsed === true);
    container.classList.toggle('is-beside', this.parent !== null);
    container.role = 'dialog';
    container.ariaLabel = tree.text ?? null;
    container.tabIndex = -1;
    content.className = 'qokdialog ui-dialog-content';
    this.createTitlebar();
    container.append(this.titlebar, content);
    this.build(tree, callback);

    const focused = document.activeElement;
    (this.parent ?? document.body).append(container);
    this.place();
    // Afterwards, the focus returns here if the keyboard had led here, and otherwise to the document.
    if (focused instanceof HTMLElement && focused.matches(':focus-visible')) this.returnFocusTo = focused;
    if (!this.parent || this.parent.contains(focused)) container.focus({ preventScroll: true });

    const close = (): void => map.fire('mobilewizardpopupclose');
    for (const type of ['click', 'mousedown', 'mouseup', 'dblclick', 'wheel'])
      container.addEventListener(type, (event) => event.stopPropagation(), { passive: true });
    container.addEventListener('keydown', (event) => {
      event.stopPropagation();
      if (event.key === 'Escape' && !event.defaultPrevented && !event.isComposing) close();
      if (!this.isForDocument(event)) return;
      close();
      map.focus(true);
      map.keyboard.onKey(event);
    });
    // A press on what has opened this leaves the focus in the document, where one goes on.
    const closeFromOutside = (event: KeyboardEvent): void => {
      if (event.isComposing || container.contains(event.target as Node)) return;
      if (event.key === 'Escape') {
        event.preventDefault();
        event.stopPropagation();
        close();
      } else if (this.parent && map.hasFocus() && changesText(event)) close();
    };
    const work = map.getContainer().parentElement;
    work?.addEventListener('keydown', closeFromOutside, { signal, capture: true });
    window.addEventListener('resize', close, { signal });
    // A press in the document closes it, and does there what it does anyway. What was being written is done with the focus.
    const turnToDocument = (): void => {
      map.focus();
      close();
    };
    map.getContainer().addEventListener('mousedown', turnToDocument, { signal, capture: true });
    // A finger makes no such press.
    map.on('closepopups', close, signal);
    // The comments listen for longer, and so save what is being written in here before it goes.
    map.on('mobilewizardpopupclose', () => this.remove(), signal);
    const sizes = new ResizeObserver(() => this.place());
    sizes.observe(content);
    signal.addEventListener('abort', () => sizes.disconnect());
  }

  /** Beside a thread, one sees the caret in the text, and letters belong there. */
  private isForDocument(event: KeyboardEvent): boolean {
    if (this.parent === null || (event.target as Element).matches('input, textarea')) return false;
    // For who reads by keyboard, a blank presses a button, or scrolls.
    return writesText(event) && !(event.key === ' ' && isReached());
  }

  remove(): void {
    if (this.ended.signal.aborted) return;
    this.ended.abort();
    const hadFocus = this.container.contains(document.activeElement);
    this.container.remove();
    if (!hadFocus) return;
    if (this.returnFocusTo?.isConnected) this.returnFocusTo.focus({ preventScroll: true });
    else this.map.focus();
  }

  /** The same tree comes anew, while somebody may write in it. False when it is another one. */
  renew(tree: PopupTree, callback: WidgetCallback | undefined): boolean {
    const isSame = tree.id === this.tree.id && tree.popupParent === this.tree.popupParent;
    if (this.ended.signal.aborted || !isSame || !this.container.isConnected) return false;
    const { scrollTop } = this.content;
    const written = [...this.content.querySelectorAll<HTMLElement>(openWriting)];
    const hadFocus = this.container.contains(document.activeElement);
    if (written.length === 0) this.content.replaceChildren();
    this.build(tree, callback, written);
    this.content.scrollTop = scrollTop;
    if (hadFocus && !this.container.contains(document.activeElement))
      this.container.focus({ preventScroll: true });
    return true;
  }

  private build(tree: PopupTree, callback?: WidgetCallback, kept: HTMLElement[] = []): void {
    const { map, content } = this;
    const builder = new PhoneBuilder({
      map,
      windowId: tree.id ?? '',
      host: this,
      callback,
    });
    const built = document.createElement('div');
    builder.buildTree(built, [tree]);
    if (kept.length > 0) putAround(kept, [...built.querySelectorAll<HTMLElement>('.mivo-annotation')]);
    else content.replaceChildren(...built.childNodes);
    this.titlebar.hidden = !content.querySelector('.ui-explorable-entry');
  }

  private createTitlebar(): void {
    const { titlebar, backButton, title } = this;
    titlebar.className = 'mobile-wizard-titlebar';
    titlebar.role = 'presentation';
    const row = titlebar.insertRow();
    row.className = 'mobile-wizard-titlebar';
    backButton.type = 'button';
    backButton.className = 'mobile-wizard-back close-button';
    backButton.ariaLabel = _('Back');
    backButton.addEventListener('click', () => this.goLevelUp());
    title.className = 'mobile-wizard-title ui-widget';
    row.insertCell().append(backButton);
    row.insertCell().append(title);
  }

  /**
   * The style sheet puts it beside its parent. It stands below the line there or above it, where there is more room, so that
   * one sees what a comment is about.
   */
  place(): void {
    const { container, content, parent } = this;
    const view = this.map.getContainer().getBoundingClientRect();
    content.style.maxHeight = `${view.height - freeHeightCssPixels}px`;
    if (!parent) return;
    const { top, bottom, left, right } = parent.getBoundingClientRect();
    container.style.maxWidth = `${Math.max(left - view.left, view.right - right)}px`;
    const height = container.offsetHeight;
    const isBelow = view.bottom - bottom > top - view.top;
    const wanted = isBelow ? bottom + gapCssPixels : top - gapCssPixels - height;
    const lowest = view.bottom - gapCssPixels - height;
    const place = Math.max(view.top + gapCssPixels, Math.min(wanted, lowest));
    container.style.marginTop = `${Math.round(place - top)}px`;
  }

  // ---- Levels -----------------------------------------------------------------------------------------------

  goLevelDown(entry: HTMLElement): void {
    const { levels } = this;
    levels.enter(entry);
    history.pushState(
      { context: 'mobile-wizard', level: levels.depth },
      `mobile-wizard-level-${levels.depth}`,
    );
  }

  goLevelUp(): void {
    if (!this.levels.leave()) this.map.fire('mobilewizardpopupclose');
  }

  private showTitle(): void {
    const { levels, backButton, title } = this;
    title.textContent = levels.title ?? '';
    backButton.classList.toggle('close-button', levels.depth === 0);
  }
}

/** One may also select and copy what the thread says. */
function changesText({ key, ctrlKey, metaKey }: KeyboardEvent): boolean {
  if ((ctrlKey || metaKey) && /^[ac]$/i.test(key)) return false;
  return key.length === 1 || ['Enter', 'Backspace', 'Delete'].includes(key);
}

/** Those that somebody writes in stay on the page the whole time, or the keyboard would leave them. */
function putAround(kept: readonly HTMLElement[], rows: readonly HTMLElement[]): void {
  const parent = kept[0]!.parentElement!;
  for (const row of [...parent.children]) if (!kept.includes(row as HTMLElement)) row.remove();
  let next = parent.firstElementChild;
  for (const row of rows) {
    const own = kept.find(({ id }) => id === row.id);
    if (own) next = own.nextElementSibling;
    else parent.insertBefore(row, next);
  }
}
