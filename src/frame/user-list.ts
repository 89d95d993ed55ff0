import { toHexColour } from '../base/view-colours';
import { showNote } from '../kit/overlay';
import { Popup } from '../kit/popup';
import { bars } from '../kit/toolbar';
import { enableTooltip } from '../kit/tooltip';
import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';
import { createUserAvatar, UserPanel, type User } from './user-panel';

/** How many are seen at a glance: those who came last. */
const mostAvatars = 3;

/**
 * Who is in the document, and whom we follow. Desktops show their avatars in the top bar; tablets and phones have an
 * item in a bar that counts them. Both open the same panel.
 */
export class UserList {
  private readonly users = new Map<number, User>();
  private readonly panel: UserPanel;
  private readonly summary = document.getElementById('userListSummary');
  private popover: Popup | undefined;
  /** What is new since the core last sent its list. */
  private news: string | undefined;
  private isOpening = true;
  private note: HTMLElement | undefined;

  constructor(private readonly map: DocumentMap) {
    this.panel = new UserPanel({
      onUser: (viewId) => this.onUserClicked(viewId),
      onFollowEditor: (isOn) => this.followEditor(isOn),
    });
    map.on('addview', (view) => this.add(view));
    map.on('removeview', (view) => this.remove(view));
    map.on('updateviewslist', () => this.onListComplete());
    map.on('wopiprops', () => this.update());
    map.on('deselectuser', () => this.panel.markFollowed(undefined));
    map.on('openuserlist', () => this.refreshPanel());
    map.on('updateEditorName', ({ username }) => this.panel.showEditor(username));
    this.setUpHeader();
  }

  /** What the item "userlist" of a bar opens. */
  createUserListWidget(): HTMLElement {
    return this.panel.element;
  }

  /** The host page, or the phone app, shows the users itself. */
  hideUserList(): boolean {
    const { HideUserList: hidden } = this.map.wopi;
    return ThisIsAMobileApp || hidden.includes('true') || hidden.includes(mode.getDeviceFormFactor());
  }

  /** Keeps that user's cursor in sight until the user moves their own. */
  followUser(viewId: number): void {
    const { map } = this;
    const layer = map.docLayer;
    if (!layer) return;
    this.popover?.close();
    const isOwn = viewId === layer.viewId;
    if (isOwn || layer.followedViewId !== -1) map.setFollowing(false);
    if (isOwn) {
      map.goToView(viewId);
      return;
    }
    map.followUser(viewId);
    this.panel.markFollowed(viewId);
  }

  /** Follows whoever edits at the moment. */
  followEditor(isOn: boolean): void {
    const { docLayer: layer } = this.map;
    // Until somebody edits, there is nobody to follow.
    if (layer) layer.followedViewId = -1;
    this.panel.markFollowed(undefined);
    this.map.setFollowing(isOn);
    this.close();
  }

  private close(): void {
    this.popover?.close();
    bars.get('actionbar')?.closeDrop();
  }

  private onUserClicked(viewId: number): void {
    if (mode.isDesktop()) this.followUser(viewId);
    else this.close();
  }

  private add({ viewId, username, extraInfo, readonly }: MapEvents['addview']): void {
    const isOwn = viewId === this.map.docLayer?.viewId;
    const name = isOwn ? _('You') : username;
    const avatar = extraInfo?.avatar;
    const user: User = {
      viewId,
      name: readonly ? `${name} (${_('Readonly')})` : name,
      color: isOwn ? '#000' : toHexColour(this.map.getViewColor(viewId)),
      avatar: typeof avatar === 'string' ? avatar : undefined,
    };
    this.users.set(viewId, user);
    this.panel.add(user);
    // Users who are told together with us were here before.
    this.isOpening ||= isOwn;
    this.news = _('%user has joined').replace('%user', () => username);
  }

  private remove({ viewId, username }: MapEvents['removeview']): void {
    const layer = this.map.docLayer;
    if (layer?.followedViewId === viewId) {
      layer.followedViewId = -1;
      if (layer.following === 'user') layer.following = undefined;
    }
    this.users.delete(viewId);
    this.panel.remove(viewId);
    this.news = _('%user has left').replace('%user', () => username);
  }

  private update(): void {
    this.updateBarItem();
    this.updateSummary();
  }

  private onListComplete(): void {
    this.update();
    if (this.news && !this.isOpening) this.tell(this.news);
    this.news = undefined;
    this.isOpening = false;
  }

  private updateBarItem(): void {
    const count = this.users.size;
    const hidden = mode.isDesktop() || count < 2 || this.hideUserList();
    bars.get('actionbar')?.set('userlist', { text: String(count), hidden });
    bars.get('actionbar')?.set('userlistbreak', { hidden });
  }

  private updateSummary(): void {
    const { summary, users } = this;
    if (!summary || !mode.isDesktop()) return;
    // A single user needs no list. Once it is there, it stays, so that nothing moves when others come and go.
    const isNeeded = users.size > 1 || summary.hasChildNodes();
    summary.hidden = !isNeeded || this.hideUserList();
    if (summary.hidden) return;
    const avatars = [...users.values()].slice(-mostAvatars).map(createUserAvatar);
    summary.replaceChildren(...avatars);
    if (users.size > mostAvatars) summary.append(`+${users.size - mostAvatars}`);
    summary.title = users.size === 1 ? _('1 user') : _('%n users').replace('%n', String(users.size));
    summary.ariaLabel = summary.title;
  }

  private setUpHeader(): void {
    const { summary } = this;
    const list = document.getElementById('userListPopover');
    if (!summary || !list || !mode.isDesktop()) return;
    list.append(this.panel.element);
    enableTooltip(summary);
    summary.addEventListener('click', () => {
      if (this.popover?.isOpen) return this.popover.close();
      this.refreshPanel();
      list.hidden = false;
      this.popover = new Popup(list, { at: summary, onClose: () => (list.hidden = true) });
    });
  }

  private refreshPanel(): void {
    const { docLayer: layer, viewInfo: views } = this.map;
    if (!layer) return;
    this.panel.showFollowing(layer.following === 'editor');
    this.panel.showEditor(views[layer.editorId]?.username);
    this.panel.markFollowed(layer.following === 'user' ? layer.followedViewId : undefined);
  }

  private tell(text: string): void {
    const anchor = mode.isDesktop() ? this.summary : bars.get('actionbar')?.elementOf('userlist');
    // The last one has left, or the host shows no list.
    const place = anchor?.checkVisibility() ? anchor : document.getElementById('userListHeader');
    // Of several at once, one would read none.
    this.note?.remove();
    this.note = place ? showNote(place, text) : undefined;
  }
}
