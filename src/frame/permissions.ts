import { showAlert } from '../kit/alert';
import type { DocumentMap } from '../map/map';
import { askForFormat, startingFormatOf } from './read-only-formats';

export type Permission = 'edit' | 'view' | 'readonly';

declare module '../map/options' {
  interface MapOptions {
    /**
     * Absent until the server could not lock the file; then true, as the user may ask again, until they have got to
     * edit after all.
     */
    canTryLock?: boolean;
  }
}

declare module '../map/map' {
  interface DocumentMap {
    /** The permission in force; absent until the document's layer has applied one. */
    permission: Permission | undefined;
    /** Where editing is behind the edit button, "edit" leads to "readonly" with that button. */
    setPermission(permission: Permission): void;
    /** Back to reading where one reads first; elsewhere, editing goes on. */
    stopEditing(): void;
    /** The same when the core says it again, such as over a new connection: who is editing goes on with that. */
    renewPermission(permission: Permission): void;
    isPermissionEdit(): boolean;
    isPermissionReadOnly(): boolean;
    /** Comments can be written beside a document that one only reads. */
    isPermissionEditForComments(): boolean;
    /** The server could not lock the file for us; `reason` may be empty. */
    onLockFailed(reason: string): void;
    /** The server has locked the file for us after all. */
    onLocked(): void;
  }
}

/** Put on the map by the start-up. */
export const permissionFeatures = {
  setPermission(this: DocumentMap, permission: Permission): void {
    const mustAskForLock = this.options.canTryLock === true;
    const isBehindButton = isEditingBehindButton(this);
    if (permission === 'edit' && !isBehindButton && !mustAskForLock) {
      showEditButton(undefined);
      enterEditMode(this);
      return;
    }
    if (mustAskForLock) showEditButton(askForLock);
    else if (permission === 'edit') showEditButton(() => switchToEditMode(this));
    else if (isBehindButton && globalThis.ThisIsTheAndroidApp) showEditButton(() => askForFileCopy(this));
    else showEditButton(undefined);
    enterReadOnlyMode(this, permission === 'view' ? 'view' : 'readonly');
  },

  stopEditing(this: DocumentMap): void {
    if (!isEditingBehindButton(this)) return;
    showEditButton(() => switchToEditMode(this));
    enterReadOnlyMode(this, 'readonly');
  },

  renewPermission(this: DocumentMap, permission: Permission): void {
    if (permission === 'edit' && this.isPermissionEdit()) enterEditMode(this);
    else this.setPermission(permission);
  },

  isPermissionEdit(this: DocumentMap): boolean {
    return this.permission === 'edit';
  },

  isPermissionReadOnly(this: DocumentMap): boolean {
    return this.permission === 'readonly';
  },

  isPermissionEditForComments(): boolean {
    return docPermission === 'edit';
  },

  onLockFailed(this: DocumentMap, reason: string): void {
    const { options } = this;
    if (options.canTryLock === false) return;
    const notice = options.canTryLock
      ? _('The document could not be locked.')
      : _('The document could not be locked, and is opened in read-only mode.');
    showAlert(reason ? `${notice}\n${_('Server returned this reason:')}\n"${reason}"` : notice);
    options.canTryLock = true;
    showEditButton(askForLock);
    if (this.isPermissionEdit()) enterReadOnlyMode(this, 'readonly');
  },

  onLocked(this: DocumentMap): void {
    this.options.canTryLock = false;
    // Some formats are asked about first. Whoever says no then still needs the button.
    showEditButton(() => switchToEditMode(this));
    switchToEditMode(this);
  },
};

/** On phones and tablets, and for some formats, one reads first. */
function isEditingBehindButton({ wopi }: DocumentMap): boolean {
  return !mode.isDesktop() || startingFormatOf(wopi.BaseFileName) !== undefined;
}

function enterEditMode(map: DocumentMap): void {
  const isNew = !map.isPermissionEdit();
  map.permission = 'edit';
  app.socket?.sendMessage('requestqoksession');
  map.fire('updatepermission', { perm: 'edit' });
  // A reconnection leaves the view as it is.
  if (isNew && map.docLayer?.docType === 'text') showInOwnSize(map);
  if (globalThis.ThisIsTheiOSApp && mode.isTablet()) map.updateFormulaBar(0);
  // The Android app's native part shows its own bars by the mode.
  if (globalThis.ThisIsTheAndroidApp) postMobileMessage('EDITMODE on');
}

/** How large one was reading before the text went to its own size, for editing. */
let readingZoom: number | undefined;

/** The document in its own size, with the caret where it was, or else with the beginnings of the lines. */
function showInOwnSize(map: DocumentMap): void {
  const { zoom } = map.options;
  if (map.getZoom() === zoom) return;
  readingZoom = map.getZoom();
  const caret = map.docLayer?.ownCaret.bounds;
  const isCaretInSight = caret !== undefined && map.getBounds().contains(caret);
  map.setZoom(zoom);
  if (!isCaretInSight) map.scrollLeft(0);
}

function enterReadOnlyMode(map: DocumentMap, permission: 'view' | 'readonly'): void {
  map.permission = permission;
  // One reads on at the size as before, unless one has chosen another while editing.
  if (readingZoom && map.getZoom() === map.options.zoom) map.setZoom(readingZoom);
  readingZoom = undefined;
  map.fire('updatepermission', { perm: permission });
  map.fire('closemobilewizard');
  if (globalThis.ThisIsTheAndroidApp) postMobileMessage('EDITMODE off');
}

/** Some formats can't keep all that one can write here, so there the user chooses first. */
function switchToEditMode(map: DocumentMap): void {
  const format = startingFormatOf(map.wopi.BaseFileName);
  // The phone app's native part has asked already.
  if (format && !ThisIsAMobileApp) askForFormat(map, format, () => startEditing(map));
  else startEditing(map);
}

function startEditing(map: DocumentMap): void {
  if (startingFormatOf(map.wopi.BaseFileName)?.canEdit === false) return;
  map.options.canTryLock = false;
  showEditButton(undefined);
  enterEditMode(map);
  if (mode.isDesktop()) return;
  map.fire('editorgotfocus');
  map.fire('closemobilewizard');
  // In the phone apps, the button must not bring up the keyboard.
  if (!globalThis.ThisIsTheiOSApp && !globalThis.ThisIsTheAndroidApp) map.focus(map.canAcceptKeyboardInput());
}

function askForLock(): void {
  app.socket?.sendMessage('attemptlock');
}

function askForFileCopy(map: DocumentMap): void {
  if (docPermission === 'readonly') postMobileMessage('REQUESTFILECOPY');
  else switchToEditMode(map);
}

/** What the edit button does at the moment. */
let press: AbortController | undefined;

/** The button over the document that leads from reading to writing. Without anything to do, it hides. */
function showEditButton(onPress: (() => void) | undefined): void {
  const button = document.getElementById('mobile-edit-button');
  if (!button) return;
  button.textContent = _('Edit');
  // Pages of a fixed layout can't be edited.
  button.hidden = !onPress || app.file.fileBasedView;
  press?.abort();
  press = new AbortController();
  if (onPress) button.addEventListener('click', onPress, { signal: press.signal });
}
