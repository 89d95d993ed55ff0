import { isFromHost } from '../base/host-origin';
import { Handler } from '../map/handler';
import type { MapEvents } from '../map/events';
import { runHostCommand } from './host-commands';
import { tellOpenedWindows } from './window-opening';

const flags = [
  'HidePrintOption',
  'HideSaveOption',
  'HideExportOption',
  'HideChangeTrackingControls',
  'DisablePrint',
  'DisableExport',
  'DisableCopy',
  'DisableInactiveMessages',
  'UserCanNotWriteRelative',
  'EnableInsertRemoteImage',
  'SupportsRename',
  'UserCanRename',
  'EnableShare',
] as const;

/** What has to have happened before the host page hears that the document is there. */
const loadingConditions = ['docloaded', 'updatepermission', 'viewinfo'] as const;

/**
 * Speaks with the page that embeds the editor, and keeps what that and its storage have said about the document. Switched on
 * with the map. `docs/integration.md` lists all messages.
 */
export class WOPI extends Handler {
  /** The only origin that our messages go to; empty for none. */
  PostMessageOrigin = checkTarget(globalThis.postMessageOriginExt || '*');
  BaseFileName = '';
  /** The name to show, which may be another one. */
  BreadcrumbDocName = '';
  HidePrintOption = false;
  HideSaveOption = false;
  HideExportOption = false;
  HideChangeTrackingControls = false;
  /** The host refuses what the menus may still offer. */
  DisablePrint = false;
  DisableExport = false;
  DisableCopy = false;
  /** The host shows its own messages about inactivity, disconnection and reloads. */
  DisableInactiveMessages = false;
  /** The host page itself fetches what is downloaded. */
  DownloadAsPostMessage = false;
  /** Saving under another name is not possible. */
  UserCanNotWriteRelative = true;
  /** Pictures can also come from the host's own storage. */
  EnableInsertRemoteImage = false;
  SupportsRename = false;
  UserCanRename = false;
  /** The host has a panel to share the document. */
  EnableShare = false;
  /** The devices on which the list of users does not show, or "true" for all. */
  HideUserList: readonly string[] = [];

  /** The host page waits for the result of what it asked for. */
  awaitedSave: 'save' | 'copy' | undefined;
  /** The user has saved, and the host page does that by itself. */
  isAskedToSave = false;
  appLoaded = false;
  DocumentLoadedTime: number | false = false;
  private readonly appLoadedConditions = new Set<string>();

  protected override addHooks(signal: AbortSignal): void {
    const { map } = this;
    // Also after the session: whoever was put out leaves by our own button.
    map.on('postMessage', (message) => this.tellHost(message));
    map.on('wopiprops', (properties) => this.setWopiProps(properties), signal);
    map.on('docloaded', ({ status }) => (status ? this.postLoaded('docloaded') : this.onLoss()), signal);
    // When the document is closed for good, the connection goes last.
    signal.addEventListener('abort', () => this.onLoss());
    map.on('updatepermission', () => this.postLoaded('updatepermission'), signal);
    map.on('viewinfo', () => this.postLoaded('viewinfo'), signal);
    map.on('updateviewslist', () => this.tellViews('Views_List'), signal);
    window.addEventListener('message', (event) => this.onMessage(event), { signal });
    if (!ThisIsAMobileApp) tellOpenedWindows(map);
  }

  // ---- What the storage says --------------------------------------------------------------------------------

  private setWopiProps(properties: Record<string, unknown>): void {
    const { PostMessageOrigin: origin, HideUserList, TemplateSaveAs: template } = properties;
    if (origin) this.PostMessageOrigin = checkTarget(String(origin));
    for (const flag of flags) this[flag] = Boolean(properties[flag]);
    const override = globalThis.checkFileInfoOverride;
    this.DownloadAsPostMessage = Boolean(
      override && Object.hasOwn(override, 'DownloadAsPostMessage')
        ? override.DownloadAsPostMessage
        : properties.DownloadAsPostMessage,
    );
    this.BaseFileName = textOf(properties.BaseFileName);
    this.BreadcrumbDocName = textOf(properties.BreadcrumbDocName) || this.BaseFileName;
    if (typeof HideUserList === 'string' && HideUserList) this.HideUserList = HideUserList.split(',');
    // After a rename they come once more, while nothing loads.
    if (this.appLoaded) return;
    const Features = { VersionStates: true };
    this.tellHost({ msgId: 'App_LoadingStatus', args: { Status: 'Frame_Ready', Features } });
    if (typeof template === 'string' && template) this.saveTemplate(template);
  }

  /** There is no document yet, so this can't wait for one as other commands do. */
  private saveTemplate(name: string): void {
    this.map.showBusy(_('Creating new file from template...'));
    app.socket?.sendMessage(`saveas url=wopi:${encodeURIComponent(name)} format= options=`);
  }

  // ---- What the host page hears -----------------------------------------------------------------------------

  private postLoaded(condition: (typeof loadingConditions)[number]): void {
    if (this.appLoaded) return;
    if (condition === 'docloaded') this.DocumentLoadedTime = Date.now();
    this.appLoadedConditions.add(condition);
    if (this.appLoadedConditions.size < loadingConditions.length) return;
    this.appLoaded = true;
    const { DocumentLoadedTime } = this;
    const args = { Status: 'Document_Loaded', DocumentLoadedTime };
    this.tellHost({ msgId: 'App_LoadingStatus', args });
  }

  /** The connection is gone. The host page is told again once the document has loaded anew. */
  private onLoss(): void {
    this.appLoaded = false;
    this.appLoadedConditions.clear();
    // Other than a save, this is not asked for again, and the result of the next save would pass for its own.
    if (this.awaitedSave === 'copy') this.tellHost({ msgId: 'Action_Save_Resp', args: { success: false } });
  }

  private tellHost({ msgId, args = {} }: MapEvents['postMessage']): void {
    if (msgId === 'UI_Save') this.isAskedToSave = this.map.leftToHost['UI_Save'] === true;
    if (!this.PostMessageOrigin || window.parent === window) return;
    if (msgId === 'Action_Save_Resp') {
      if (!this.awaitedSave) return;
      this.awaitedSave = undefined;
    }
    const message = { MessageId: msgId, SendTime: Date.now(), Values: args };
    window.parent.postMessage(JSON.stringify(message), this.PostMessageOrigin);
  }

  tellViews(msgId: string): void {
    const { viewInfo: views, docLayer: layer } = this.map;
    const args = Object.values(views).map((view) => ({
      ViewId: String(view.id),
      UserName: view.username,
      UserId: view.userid,
      UserExtraInfo: view.userextrainfo,
      Color: view.color,
      ReadOnly: view.readonly,
      IsCurrentView: view.id === layer?.viewId,
    }));
    this.tellHost({ msgId, args });
  }

  // ---- What the host page wants -----------------------------------------------------------------------------

  private onMessage(event: MessageEvent): void {
    if (!isFromHost(event)) return;
    const message = readMessage(event.data);
    if (message) runHostCommand(this.map, message, event);
  }
}

export interface HostMessage {
  MessageId: string;
  Values?: unknown;
  ScriptFile?: unknown;
  Function?: unknown;
}

/** It comes as JSON, or as a record where it carries a file. */
function readMessage(data: unknown): HostMessage | undefined {
  if (isMessage(data)) return data;
  try {
    const message: unknown = JSON.parse(String(data));
    return isMessage(message) ? message : undefined;
  } catch (error) {
    app.console.error('The host page has sent what is no message:', error);
    return undefined;
  }
}

function isMessage(data: unknown): data is HostMessage {
  return typeof data === 'object' && data !== null && Object.hasOwn(data, 'MessageId');
}

/** What is no origin would make the browser throw, in the middle of a save or when the document loads. */
function checkTarget(origin: string): string {
  if (origin === '*' || /^https?:$/.test(URL.parse(origin)?.protocol ?? '')) return origin;
  app.console.error(`"${origin}" is no origin, so the host page hears nothing.`);
  return '';
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value : '';
}
