/*
 * Builds the panel's elements once and then keeps them in step with what its owner reports. Clicks
 * and the checkbox go out through the two callbacks without changing the selected row here; the
 * owner answers by calling the methods that mark a row, set the checkbox or name the editor. The
 * map of rows ties a view id to its button for adding, removing and marking.
 */
import { createAvatar } from '../kit/avatar';

export interface User {
  viewId: number;
  /**
   * Shown as it is, so the owner has already put in "You" or the read-only suffix.
   */
  name: string;
  /** A CSS colour, that of the user's caret. */
  color: string;
  /** The address of a picture. */
  avatar?: string;
}

interface UserPanelActions {
  onUser(viewId: number): void;
  onFollowEditor(isOn: boolean): void;
}

/** All users by name and colour, and a choice to follow whoever edits. */
export class UserPanel {
  /**
   * Belongs to no page until the owner places it, in the popover of the top bar or in what a bar's
   * item opens.
   */
  readonly element = document.createElement('div');
  private readonly list = document.createElement('ul');
  private readonly followBox = document.createElement('input');
  private readonly editorLine = document.createElement('p');
  private readonly editorName = document.createElement('b');
  /**
   * Holds the button of each row, not the list item around it.
   */
  private readonly rows = new Map<number, HTMLElement>();

  constructor(private readonly actions: UserPanelActions) {
    const { element, list, followBox, editorLine, editorName } = this;
    element.id = 'userlist_container';
    list.id = 'userlist_table';

    const follow = document.createElement('label');
    follow.id = 'editor-btn';
    follow.className = 'follow-editor follow-container';
    // Page scripts know it by one name in the top bar, and by another in what an item of a bar opens.
    followBox.id = mode.isDesktop() ? 'follow-editor-checkbox' : 'follow-checkbox';
    followBox.name = 'alwaysFollow';
    followBox.type = 'checkbox';
    followBox.addEventListener('change', () => actions.onFollowEditor(followBox.checked));
    follow.append(followBox, _('Always follow the editor'));

    editorLine.id = 'currently-msg';
    editorName.id = 'current-editor';
    editorLine.append(_('Current'), ' - ', editorName);
    // Stays hidden until showEditor gets a name.
    editorLine.hidden = true;
    element.append(list, follow, editorLine);
  }

  /**
   * Expects an id that has no row yet, since the map keeps one row per id.
   */
  add(user: User): void {
    const name = document.createElement('span');
    name.className = 'username';
    name.textContent = user.name;
    const sign = document.createElement('span');
    sign.className = 'following-sign';
    sign.textContent = _('Following');

    const row = document.createElement('button');
    row.type = 'button';
    row.id = `user-${user.viewId}`;
    row.className = 'user-list-item useritem';
    row.dataset.viewId = String(user.viewId);
    row.append(createUserAvatar(user), name, sign);
    row.addEventListener('click', () => this.actions.onUser(user.viewId));

    const entry = document.createElement('li');
    entry.append(row);
    this.list.append(entry);
    this.rows.set(user.viewId, row);
  }

  remove(viewId: number): void {
    // The parent is the list item; removing just the button would leave an empty one behind. An
    // unknown id changes nothing.
    this.rows.get(viewId)?.parentElement?.remove();
    this.rows.delete(viewId);
  }

  /**
   * Goes through all rows, so the former mark disappears with the same call. With rows 0, 1 and 2,
   * the id 1 marks the second alone, and undefined clears them all.
   */
  markFollowed(viewId: number | undefined): void {
    for (const [id, row] of this.rows) row.classList.toggle('selected-user', id === viewId);
  }

  showFollowing(isFollowingEditor: boolean): void {
    // Setting this from code fires no change event, so the owner is not called back.
    this.followBox.checked = isFollowingEditor;
  }

  /**
   * An empty name counts as none and hides the line.
   */
  showEditor(name: string | undefined): void {
    this.editorLine.hidden = !name;
    this.editorName.textContent = name ?? '';
  }
}

/** The user's picture, which tells whose it is. */
export function createUserAvatar({ viewId, color, avatar }: User): HTMLImageElement {
  const image = createAvatar(color, avatar);
  image.dataset.viewId = String(viewId);
  return image;
}
