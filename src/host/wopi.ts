import { Handler } from '../map/handler';

/** What the embedding host page and its storage said about the document. Switched on with the map. */
export class WOPI extends Handler {
  /** The host shows its own messages about inactivity, disconnection and reloads. */
  DisableInactiveMessages = false;
  DisableCopy = false;
  /** The host page itself fetches what is downloaded. */
  DownloadAsPostMessage = false;
  /** Saving under another name is not possible. */
  UserCanNotWriteRelative = false;
  BaseFileName = '';
  HideSaveOption = false;
  HidePrintOption = false;
  HideExportOption = false;
  /** The host refuses what the menus may still offer. */
  DisablePrint = false;
  DisableExport = false;
  /** The host has a panel to share the document. */
  EnableShare = false;
  HideChangeTrackingControls = false;
  /** Pictures can also come from the host's own storage. */
  EnableInsertRemoteImage = false;
  /** The devices on which the list of users does not show, or "true" for all. */
  HideUserList: readonly string[] = [];

  /** The host page is told again once the document has loaded. Nothing tells it yet, so nothing is forgotten. */
  resetAppLoaded(): void {}

  protected override addHooks(signal: AbortSignal): void {
    this._map.on('wopiprops', (properties) => this.take(properties), signal);
  }

  /** The record comes from outside: only what we know, and only in its own type. */
  private take(properties: Record<string, unknown>): void {
    for (const name of [
      'DisableInactiveMessages',
      'DisableCopy',
      'DownloadAsPostMessage',
      'UserCanNotWriteRelative',
      'HideSaveOption',
      'HidePrintOption',
      'HideExportOption',
      'DisablePrint',
      'DisableExport',
      'EnableShare',
      'HideChangeTrackingControls',
      'EnableInsertRemoteImage',
    ] as const)
      if (name in properties) this[name] = properties[name] === true;
    if (typeof properties.HideUserList === 'string') this.HideUserList = properties.HideUserList.split(',');
    if (typeof properties.BaseFileName === 'string') this.BaseFileName = properties.BaseFileName;
  }
}
