import { toHexColour } from '../base/view-colours';
import type { DocumentMap } from './map';

/** One open view of the document, as the core lists it. A user may have several. */
export interface ViewInfo {
  id: number;
  userid: string;
  username: string;
  userextrainfo?: { avatar?: string; [field: string]: unknown };
  /** Red, green and blue in 8 bits each. */
  color: number;
  /** "0" for a view that may edit; anything else, or nothing, for one that may not. */
  readonly?: string;
}

/** Who else has the document open, and whom this view follows. */
export class Views {
  /** By id. */
  readonly all: Record<number, ViewInfo> = {};
  /** Those with a picture of their user, by the user's name. */
  readonly byUserName: Record<string, ViewInfo> = Object.create(null);

  constructor(private readonly map: DocumentMap) {}

  add(info: ViewInfo): void {
    const { id, userid, username, userextrainfo, color, readonly } = info;
    this.all[id] = info;
    if (userextrainfo?.avatar !== undefined) this.byUserName[username] = info;
    this.map.fire('postMessage', {
      msgId: 'View_Added',
      args: {
        Deprecated: true,
        ViewId: id,
        UserId: userid,
        UserName: username,
        UserExtraInfo: userextrainfo,
        Color: toHexColour(color),
        ReadOnly: readonly,
      },
    });
    this.map.fire('addview', {
      viewId: id,
      username,
      extraInfo: userextrainfo,
      readonly: this.isReadOnly(id),
    });
  }

  remove(viewId: number): void {
    const { username } = this.of(viewId);
    delete this.byUserName[username];
    delete this.all[viewId];
    this.map.fire('postMessage', { msgId: 'View_Removed', args: { Deprecated: true, ViewId: viewId } });
    this.map.fire('removeview', { viewId, username });
  }

  /** The user's first view, or -1. */
  idOf(username: string): number {
    return Object.values(this.all).find((info) => info.username === username)?.id ?? -1;
  }

  has(viewId: number): boolean {
    return viewId in this.all;
  }

  nameOf(viewId: number): string {
    return this.of(viewId).username;
  }

  colorOf(viewId: number): number {
    return this.of(viewId).color;
  }

  isReadOnly(viewId: number): boolean {
    return this.of(viewId).readonly !== '0';
  }

  /** Brings another view's cursor into sight. */
  goTo(viewId: number): void {
    const layer = this.map.docLayer;
    if (viewId === -1 || !layer) return;
    if (layer.sheets) {
      const { view, others } = layer.sheets.cells;
      if (viewId === layer.viewId) view.showCursor();
      else others.goTo(viewId);
    } else if (layer.docType !== 'drawing') layer.viewCursors.goTo(viewId);
  }

  /** Follows another view, the current editor when there is none to follow, or with `false` nobody. */
  setFollowing(isFollowing?: boolean, viewId?: number | null): void {
    const layer = this.map.docLayer;
    if (!layer) return;
    if (isFollowing === false) {
      layer.following = undefined;
      this.map.fire('deselectuser', { viewId: layer.followedViewId });
      layer.followedViewId = -1;
    } else if (this.isOther(viewId)) this.follow('user', viewId);
    else this.follow('editor', layer.editorId);

    this.map.fire('postMessage', {
      msgId: 'FollowUser_Changed',
      args: {
        FollowedViewId: layer.followedViewId,
        IsFollowUser: layer.following === 'user',
        IsFollowEditor: layer.following === 'editor',
      },
    });
  }

  /** The user goes to another place, and is not to be taken back from there. */
  leaveFollowed(): void {
    if (this.map.docLayer?.following) this.setFollowing(false);
  }

  /** Keeps that view's cursor in sight until the user moves their own by keyboard or goes elsewhere. The page around ours hears nothing of it. */
  follow(following: 'user' | 'editor', viewId: number): void {
    const layer = this.map.docLayer!;
    // Only keys from now on end it.
    this.map.lastActionByUser = false;
    layer.following = following;
    if (!this.isOther(viewId)) return;
    this.goTo(viewId);
    layer.followedViewId = viewId;
  }

  private isOther(viewId: number | null | undefined): viewId is number {
    return typeof viewId === 'number' && viewId !== -1 && viewId !== this.map.docLayer?.viewId;
  }

  private of(viewId: number): ViewInfo {
    const info = this.all[viewId];
    if (!info) throw new Error(`There is no view ${viewId}.`);
    return info;
  }
}
