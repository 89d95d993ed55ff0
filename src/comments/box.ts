import { createDateFormat } from '../base/translation';
import { announceAtRest } from '../kit/announce';
import { createAvatar } from '../kit/avatar';
import { createIcon } from '../kit/icon';
import type { Menu } from '../kit/menu';
import { glide } from '../kit/motion';
import { writesText } from '../map/browser-keys';
import { isCommentSelected } from '../map/control-focus';
import type { Comment } from './comment';
import type { Comments } from './comments';
import { linkAddresses } from './linked-text';
import { openCommentMenu } from './menus';
import { unsavedId, type CommentRecord } from './records';
import { WritingArea } from './writing-area';

const longestName = 80;
const glowMs = 1500;
const doubleClickMs = 300;

interface BoxOptions {
  /** It stands in a panel or a pop-up, and not beside the document. */
  isCopy?: boolean;
  /** In the phone's panel, this row stands for its whole thread. */
  isRoot?: boolean;
  hasMenu?: boolean;
}

/** These stay in the box: it lies over the document, which would take them for its own. */
const ownEvents = [
  'click',
  'dblclick',
  'mousedown',
  'mouseup',
  'mouseover',
  'mouseout',
  'keydown',
  'keypress',
  'keyup',
  'touchstart',
  'touchmove',
  'touchend',
] as const;

interface Tool {
  className: string;
  icon: string;
  label: string;
  isAllowed(this: void): boolean;
  onClick(this: void): void;
}

/** One comment to be read, edited and answered. */
export class CommentBox {
  readonly container = createElement('div', 'mivo-annotation');
  readonly editing: WritingArea;
  readonly answering: WritingArea;
  private readonly wrapper: HTMLElement;
  private readonly collapsed = createElement('button', 'mivo-annotation-collapsed');
  private readonly replyCount = createElement('div', 'mivo-annotation-reply-count-collapsed');
  private readonly resolved = createElement('div', 'mivo-annotation-content-resolved');
  private readonly author = createElement('div', 'mivo-annotation-content-author');
  private readonly date = createElement('div', 'mivo-annotation-date');
  private readonly avatar = createElement('td', 'mivo-annotation-img');
  private readonly caption = createElement('div', 'mivo-annotation-caption');
  private readonly content = createElement('div', 'mivo-annotation-content mivo-dont-break');
  private readonly notice = createElement('div', 'mivo-annotation-notice');
  /** In CSS pixels, from the top of what it stands in. */
  top = 0;
  private left: number | undefined;
  private menu: Menu | undefined;
  private selecting: ReturnType<typeof setTimeout> | undefined;
  /** What the comment said when its writer began. */
  private textBefore = '';
  isShown = false;
  /** A small picture stands for it. */
  isCollapsed = false;
  /** What needs a right, by the test for it. */
  private readonly tools: { cell: HTMLElement; isAllowed: () => boolean }[] = [];

  constructor(
    private readonly comments: Comments,
    public data: CommentRecord,
    readonly options: BoxOptions = {},
  ) {
    const { container, collapsed } = this;
    const { id, change } = data;
    container.id = `comment-container-${id}`;
    container.role = 'article';
    container.tabIndex = 0;
    container.classList.toggle('rtl', document.documentElement.dir === 'rtl');
    this.wrapper = createElement('div', `mivo-annotation-${change ? 'redline-' : ''}content-wrapper`);
    if (mode.isMobile()) this.wrapper.classList.add('wizard-comment-box');
    const common = {
      isForWriter: () => Boolean(this.comment?.notice),
      onCancel: () => comments.commands.cancel(this),
      onGrow: () => {
        this.refresh();
        comments.docLayer.map.fire('commentwriting');
      },
      onFree: () =>
        options.isCopy ? container.focus({ preventScroll: true }) : comments.docLayer.map.focus(),
    };
    this.editing = new WritingArea({
      ...common,
      className: 'modify-annotation',
      fieldId: `annotation-modify-textarea-${id}`,
      label: _('Comment'),
      cancelId: `annotation-cancel-${id}`,
      doneId: `annotation-save-${id}`,
      doneLabel: _('Save'),
      onDone: (text) => this.save(text),
    });
    this.answering = new WritingArea({
      ...common,
      className: 'reply-annotation',
      fieldId: `annotation-reply-textarea-${id}`,
      label: _('Reply'),
      cancelId: `annotation-cancel-reply-${id}`,
      doneId: `annotation-reply-${id}`,
      doneLabel: _('Reply'),
      onDone: (text) => comments.commands.saveReply(this.data, text),
    });
    this.content.id = `annotation-content-area-${id}`;
    this.caption.dir = 'auto';
    this.wrapper.append(this.createHead());
    if (change) this.wrapper.append(this.caption);
    this.notice.role = 'status';
    this.wrapper.append(this.notice, this.content, this.editing.element, this.answering.element);
    collapsed.hidden = true;
    container.append(this.wrapper, collapsed);
    container.addEventListener('click', ({ target }) => this.onClick(target));
    container.addEventListener('keydown', (event) => this.goOnWriting(event));
    for (const type of options.isCopy ? (['click'] as const) : ownEvents)
      container.addEventListener(type, (event) => event.stopPropagation());
    if (mode.isDesktop() && !options.isCopy) {
      container.addEventListener('wheel', (event) => this.scrollDocument(event));
      container.addEventListener('keydown', (event) => this.onKeyDown(event));
    }
    this.fill();
  }

  remove(): void {
    this.closeMenu();
    this.editing.isOpen = false;
    this.answering.isOpen = false;
    if (this.hasFocus()) this.comments.takeKeyboardBack();
    this.container.remove();
  }

  /** The box is about to go, and what one would choose for it would come to nothing. */
  closeMenu(): void {
    this.menu?.close();
  }

  private createHead(): HTMLElement {
    const { id, change } = this.data;
    const table = createElement('table', 'mivo-annotation-table');
    table.role = 'presentation';
    const resolvedRow = table.insertRow();
    resolvedRow.insertCell().className = 'mivo-annotation-resolved';
    resolvedRow.cells[0]!.append(this.resolved);
    resolvedRow.cells[0]!.colSpan = 5;
    const row = table.insertRow();
    row.id = `author table row ${id}`;
    const names = createElement('td', 'mivo-annotation-author');
    names.append(this.author, this.date);
    row.append(this.avatar, names);
    const { map } = this.comments.docLayer;
    if (change) {
      const canDecide = (): boolean => map.isPermissionEdit();
      this.addTool(row, {
        className: 'mivo-redline-accept-button',
        icon: 'accepttrackedchange',
        label: _('Accept change'),
        isAllowed: canDecide,
        onClick: () => map.fire('RedlineAccept', { id }),
      });
      this.addTool(row, {
        className: 'mivo-redline-reject-button',
        icon: 'rejecttrackedchange',
        label: _('Reject change'),
        isAllowed: canDecide,
        onClick: () => map.fire('RedlineReject', { id }),
      });
    }
    if (id !== unsavedId && (this.options.hasMenu ?? true)) {
      const menu = this.addTool(row, {
        className: change ? 'mivo-annotation-menu-redline' : 'mivo-annotation-menu',
        icon: 'more',
        label: _('Open menu'),
        isAllowed: () => map.isPermissionEdit() || (!change && map.isPermissionEditForComments()),
        onClick: () => {
          this.menu = openCommentMenu(menu, this, this.comments, this.options.isRoot ?? false);
        },
      });
      menu.id = `comment-annotation-menu-${id}`;
      menu.ariaHasPopup = 'menu';
    }
    return table;
  }

  private addTool(
    row: HTMLTableRowElement,
    { className, icon, label, isAllowed, onClick }: Tool,
  ): HTMLButtonElement {
    const button = createElement('button', className);
    button.type = 'button';
    button.dataset.title = label;
    button.ariaLabel = label;
    button.append(createIcon(icon));
    button.addEventListener('click', (event) => {
      event.stopPropagation();
      // After the first click of a double click, another comment may be under the pointer.
      if (event.detail < 2) onClick();
    });
    const cell = createElement('td', 'mivo-annotation-menubar');
    cell.append(button);
    row.append(cell);
    this.tools.push({ cell, isAllowed });
    return button;
  }

  /** Tablets open documents for reading, and one comes to edit them later. */
  followPermission(): void {
    for (const { cell, isAllowed } of this.tools) cell.hidden = this.isGone || !isAllowed();
  }

  private get isGone(): boolean {
    return this.comment?.isGone ?? false;
  }

  private get comment(): Comment | undefined {
    return this.comments.list.get(this.data.id);
  }

  // ---- What it shows ----------------------------------------------------------------------------------------

  /** What is being written stays as it is. */
  setData(data: CommentRecord): void {
    this.data = data;
    this.updateContent();
  }

  private updateContent(): void {
    this.fill();
    this.comments.section.layout();
  }

  private fill(): void {
    const { author, dateTime, text, change } = this.data;
    const { docLayer, list } = this.comments;
    // The author alone would not tell the comments apart.
    const name = [author, change?.description, text].filter(Boolean).join(', ');
    const color = this.comments.authors.colorOf(author);
    this.container.ariaLabel = `${_('Comment')}: ${shorten(name)}`;
    this.container.style.setProperty('--author', color);
    // Its user may have selected words there, and the core also tells that the comment has moved.
    if (this.content.textContent !== text) {
      // Browsers look for the direction anew with each node, from the first one on.
      this.content.dir = '';
      this.content.replaceChildren(
        ...linkAddresses(text, (url) => docLayer.map.fire('warn', { url, cmd: 'openlink' })),
      );
      this.content.dir = 'auto';
    }
    this.author.textContent = author;
    this.date.textContent = formatDate(dateTime);
    this.resolved.textContent = list.isResolved(this.data) ? _('Resolved') : '';
    if (change && this.caption.textContent !== change.description)
      this.caption.textContent = change.description;
    this.avatar.replaceChildren(this.createAvatar());
    if (this.isCollapsed) this.drawPicture();
    this.collapsed.ariaLabel = this.container.ariaLabel;
    this.showParts();
  }

  private drawPicture(): void {
    this.collapsed.replaceChildren(this.createAvatar(), this.replyCount);
  }

  private createAvatar(): HTMLImageElement {
    const { author } = this.data;
    return createAvatar(this.comments.authors.colorOf(author), this.comments.authors.pictureOf(author));
  }

  /** Its height may be another one now. */
  private refresh(): void {
    this.showParts();
    this.comments.section.layout();
  }

  private showParts(): void {
    const { text, change } = this.data;
    const { classList } = this.container;
    classList.toggle('modify-annotation-container', this.editing.isOpen);
    classList.toggle('reply-annotation-container', this.answering.isOpen);
    this.content.hidden = (this.editing.isOpen && !this.isOvertaken) || (text === '' && change !== undefined);
    this.notice.textContent = this.comment?.notice ?? '';
    this.followPermission();
  }

  /** Of why the text can't be saved as it is. */
  remind(): void {
    const { notice } = this;
    // A colour draws the eye without any movement.
    notice.animate({ background: ['var(--color-accent)', ''], color: ['#ffffff', ''] }, glowMs);
    announceAtRest(() => notice.textContent);
  }

  /** Only shown while the boxes are small: with others, how many comments the thread has. */
  showReplyCount(count: number): void {
    this.replyCount.textContent = count > 1 ? String(count) : '';
    this.replyCount.hidden = count <= 1;
    this.collapsed.ariaLabel = [this.container.ariaLabel, this.replyCount.textContent]
      .filter(Boolean)
      .join(' ');
  }

  /** What is being written, or about to be, is always there in full. */
  setCollapsed(isCollapsed: boolean): void {
    const showsPicture = isCollapsed && !this.isEdit && this.data.id !== unsavedId;
    if (showsPicture === this.isCollapsed) return;
    const { activeElement } = document;
    const isAtPicture = activeElement === this.collapsed;
    const isAtBox = activeElement === this.container || this.wrapper.contains(activeElement);
    this.isCollapsed = showsPicture;
    this.wrapper.hidden = showsPicture;
    if (showsPicture) this.drawPicture();
    this.collapsed.hidden = !showsPicture;
    // Only the picture can be pressed.
    this.container.tabIndex = showsPicture ? -1 : 0;
    if (showsPicture && isAtBox) this.collapsed.focus({ preventScroll: true });
    if (!showsPicture && isAtPicture) this.container.focus({ preventScroll: true });
  }

  // ---- Where it is ------------------------------------------------------------------------------------------

  /** In CSS pixels, like the height. */
  get width(): number {
    return this.container.offsetWidth;
  }

  get height(): number {
    return this.container.offsetHeight;
  }

  moveTo(xCssPixels: number, yCssPixels: number, isAnimated = false): void {
    // Most stay where they are, and there may be hundreds.
    if (this.left === xCssPixels && this.top === yCssPixels) return;
    if (isAnimated && this.left !== undefined)
      glide(this.container, this.left - xCssPixels, this.top - yCssPixels);
    this.left = xCssPixels;
    this.top = yCssPixels;
    this.container.style.transform = `translate(${xCssPixels}px, ${yCssPixels}px)`;
  }

  show(): void {
    this.setShown(true);
  }

  /** What is being written stays in sight. */
  hide(): void {
    if (!this.isEdit) this.setShown(false);
  }

  /** Takes the box out of the page. It has no place until somebody moves it to one. */
  takeOut(): void {
    this.container.remove();
    this.left = undefined;
  }

  private setShown(isShown: boolean): void {
    if (isShown === this.isShown) return;
    this.isShown = isShown;
    if (!isShown && this.hasFocus()) this.comments.takeKeyboardBack();
    this.container.classList.toggle('is-shown', isShown);
  }

  /** On tablets, others are as small or large as the document. */
  showFullSize(isFullSize: boolean): void {
    this.container.classList.toggle('is-full-size', isFullSize);
  }

  markActive(isActive: boolean): void {
    this.container.classList.toggle('annotation-active', isActive);
  }

  // ---- Writing ----------------------------------------------------------------------------------------------

  get isEdit(): boolean {
    return this.editing.isOpen || this.answering.isOpen;
  }

  /** Texts with words that nobody else has yet. */
  get begunTexts(): string[] {
    return [this.editing, this.answering].filter(({ isBegun }) => isBegun).map(({ field }) => field.value);
  }

  /** Others have changed the comment that is being written anew. */
  get isOvertaken(): boolean {
    return this.editing.isOpen && this.data.text !== this.textBefore;
  }

  /** Its user goes on elsewhere with what was begun here. */
  leave(): void {
    for (const area of [this.editing, this.answering]) if (area.isBegun) area.leave();
  }

  edit(): void {
    this.answering.close();
    if (!this.editing.isOpen) this.textBefore = this.data.text;
    this.editing.open(this.data.text);
    this.setCollapsed(false);
    this.show();
  }

  /** A text of this comment, or an answer, has not arrived. */
  bringBack(text: string, isReply: boolean): void {
    this.setCollapsed(false);
    if (isReply) this.answering.bringBack(text);
    else {
      this.textBefore = this.data.text;
      this.editing.bringBack(text);
    }
    this.show();
  }

  /** A text of this comment has arrived, and somebody else's has replaced it, which is there to be read. */
  bringBackReplaced(text: string): void {
    this.bringBack(text, false);
    this.textBefore = text;
    this.updateContent();
  }

  reply(): void {
    this.setCollapsed(false);
    this.answering.open('');
    this.show();
  }

  /** Somebody writes in another box of the same comment, and goes on in this one. */
  goOnFrom(other: CommentBox): void {
    const hadFocus = other.hasFocus();
    this.setCollapsed(false);
    this.show();
    if (other.editing.isOpen) this.textBefore = other.textBefore;
    this.editing.goOnFrom(other.editing);
    this.answering.goOnFrom(other.answering);
    if (!hadFocus) return;
    // Only what is on the page can take the keyboard.
    this.comments.section.layout(true);
    this.focus();
  }

  hasFocus(): boolean {
    return this.container.contains(document.activeElement);
  }

  focus(): void {
    if (this.editing.isOpen) this.editing.focus();
    else if (this.answering.isOpen) this.answering.focus();
    else this.container.focus({ preventScroll: true });
  }

  private save(text: string): boolean {
    if (!this.comments.commands.save(this.data, text)) return false;
    this.data.text = text;
    this.updateContent();
    return true;
  }

  private onClick(target?: EventTarget | null): void {
    if (this.isEdit) {
      // One has looked at what one answers, or is about to copy from it.
      if (!isCommentSelected()) this.focus();
      return;
    }
    const { isCopy } = this.options;
    if (this.comments.docLayer.isSpreadsheet() && !mode.isDesktop() && !isCopy) this.hide();
    const select = (): void => this.comments.click(this.data.id);
    clearTimeout(this.selecting);
    // The box moves by that, and the second click of a double click would hit another word. A thread that is closed by then stays closed.
    if (mode.isDesktop() && !this.data.change && target instanceof Node && this.content.contains(target))
      this.selecting = setTimeout(() => this.container.isConnected && select(), doubleClickMs);
    else select();
  }

  /** Who has selected words of what they answer writes on in the field. */
  private goOnWriting(event: KeyboardEvent): void {
    if (!this.isEdit || event.target !== this.container || !writesText(event)) return;
    event.stopPropagation();
    this.focus();
  }

  /** Escape leads back to the document. What is being written hears of the keys first. */
  private onKeyDown({ key, target, defaultPrevented }: KeyboardEvent): void {
    if (key === 'Enter' && target === this.container) this.onClick();
    if (key !== 'Escape' || defaultPrevented || this.isEdit) return;
    if (target instanceof HTMLElement) target.blur();
    this.comments.docLayer.map.focus();
    this.comments.commands.cancel(this);
  }

  private scrollDocument(event: WheelEvent): void {
    event.stopPropagation();
    const { target } = event;
    if (target instanceof HTMLTextAreaElement && target.scrollHeight > target.clientHeight) return;
    // Beside a cell, a long comment scrolls by itself.
    const { docLayer } = this.comments;
    if (docLayer.isSpreadsheet() && this.wrapper.scrollHeight > this.wrapper.clientHeight) return;
    event.preventDefault();
    docLayer.map.getContainer().dispatchEvent(new WheelEvent(event.type, event));
  }
}

/** To make one takes much longer than to use it. */
let dateFormat: Intl.DateTimeFormat | undefined;

/** The core tells the time in UTC, with a fraction of the second behind a comma. */
export function formatDate(dateTime: string): string {
  const date = new Date(dateTime.replace(/,.*/, 'Z'));
  if (Number.isNaN(date.getTime())) return dateTime;
  dateFormat ??= createDateFormat({
    weekday: 'short',
    year: 'numeric',
    month: 'short',
    day: 'numeric',
  });
  return dateFormat.format(date);
}

function createElement<Name extends keyof HTMLElementTagNameMap>(
  name: Name,
  className: string,
): HTMLElementTagNameMap[Name] {
  const element = document.createElement(name);
  element.className = className;
  return element;
}

/** Long enough to tell one from another. The text itself follows. */
function shorten(name: string): string {
  return name.length > longestName ? `${name.slice(0, longestName)}…` : name;
}
