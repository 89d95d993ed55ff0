import { showAlert } from '../kit/alert';
import type { Map } from '../map/map';

export type Permission = 'edit' | 'view' | 'readonly';

/** Which commands the host forbids this user. */
export interface Restrictions {
  isRestrictedUser: boolean;
  restrictedCommandList: string[];
}

declare module '../map/map' {
  interface Map {
    /** The permission in force; absent until the document's layer has applied one. */
    _permission: Permission | undefined;
    Restriction: Restrictions;
    setPermission(permission: Permission): void;
    isPermissionEdit(): boolean;
    isPermissionReadOnly(): boolean;
    /** The server could not lock the file for us; `reason` may be empty. */
    onLockFailed(reason: string): void;
    _setRestrictions(restrictions: { IsRestrictedUser?: unknown; RestrictedCommandList?: unknown }): void;
  }
}

/** Put on the map by the start-up. */
export const permissionFeatures = {
  Restriction: { isRestrictedUser: false, restrictedCommandList: [] } as Restrictions,

  setPermission(this: Map, permission: Permission): void {
    if (permission === 'edit') app.socket?.sendMessage('requestqoksession');
    this._permission = permission;
    this.fire('updatepermission', { perm: permission });
  },

  isPermissionEdit(this: Map): boolean {
    return this._permission === 'edit';
  },

  isPermissionReadOnly(this: Map): boolean {
    return this._permission === 'readonly';
  },

  onLockFailed(this: Map, reason: string): void {
    showAlert(reason);
  },

  _setRestrictions(
    this: Map,
    restrictions: { IsRestrictedUser?: unknown; RestrictedCommandList?: unknown },
  ): void {
    const commands = restrictions.RestrictedCommandList;
    this.Restriction = {
      isRestrictedUser: Boolean(restrictions.IsRestrictedUser),
      restrictedCommandList: Array.isArray(commands) ? commands.map(String) : [],
    };
  },
};
