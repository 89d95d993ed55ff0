import { showAlert } from '../kit/alert';
import type { Map } from '../map/map';

export type Permission = 'edit' | 'view' | 'readonly';

/** Which commands the host forbids this user. */
export interface Restrictions {
  isRestrictedUser: boolean;
  restrictedCommandList: string[];
}

declare module '../map/options' {
  interface MapOptions {
    /** Absent until the server could not lock the file; then true until the user has got to edit after all. */
    canTryLock?: boolean;
  }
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
    this._permission = permission;
    if (permission === 'edit') {
      if (this.options.canTryLock) {
        this.options.canTryLock = false;
        document.getElementById(editButtonId)?.remove();
      }
      app.socket?.sendMessage('requestqoksession');
    }
    this.fire('updatepermission', { perm: permission });
    // The Android app's native part shows its own bars by the mode.
    if (globalThis.ThisIsTheAndroidApp) postMobileMessage(`EDITMODE ${permission === 'edit' ? 'on' : 'off'}`);
  },

  isPermissionEdit(this: Map): boolean {
    return this._permission === 'edit';
  },

  isPermissionReadOnly(this: Map): boolean {
    return this._permission === 'readonly';
  },

  onLockFailed(this: Map, reason: string): void {
    if (this.options.canTryLock === false) return;
    const isFirstTry = this.options.canTryLock === undefined;
    const notice = isFirstTry
      ? _('The document could not be locked, and is opened in read-only mode.')
      : _('The document could not be locked.');
    showAlert(reason ? `${notice}\n${_('Server returned this reason:')}\n"${reason}"` : notice);
    this.options.canTryLock = true;
    if (isFirstTry) showEditButton();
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

const editButtonId = 'mobile-edit-button';

/** Lets the user ask for the lock again; the core answers with the permission or another failure. */
function showEditButton(): void {
  const button = document.createElement('button');
  button.id = editButtonId;
  button.type = 'button';
  button.className = 'button primary';
  button.textContent = _('Edit');
  button.addEventListener('click', () => app.socket?.sendMessage('attemptlock'));
  document.getElementById('document-container')?.append(button);
}
