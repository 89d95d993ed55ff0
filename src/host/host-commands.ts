import { bars } from '../kit/toolbar';
import type { OutgoingMessage } from '../channel/transport';
import type { HostButton } from '../frame/host-buttons';
import type { DocumentMap } from '../map/map';
import type { HostMessage } from './wopi';

declare module '../map/map' {
  interface DocumentMap {
    /** The window of the host page that waits for the result of a script. */
    CallPythonScriptSource: { window: Window; origin: string } | undefined;
  }
}

type Values = Record<string, unknown>;

interface HostCommand {
  /**
   * Before that, the message is dropped: the page is there, the host has said that it listens, the document has opened, it has
   * loaded and its connection is not lost, the user edits it.
   */
  from: 'start' | 'ready' | 'opened' | 'loaded' | 'editing';
  /** Without these, there is nothing to do. */
  needs?: readonly string[];
  run(map: DocumentMap, values: Values, message: HostMessage, event: MessageEvent): void;
}

/** What the page that embeds the editor can have it do, by the ids of its messages. */
const commands: Record<string, HostCommand> = {
  // ---- At any time ------------------------------------------------------------------------------------------
  Close_Session: { from: 'start', run: (map) => tellCore(map, 'closedocument') },
  Show_Button: aboutId((map, id) => map.uiManager.showButton(id, true)),
  Hide_Button: aboutId((map, id) => map.uiManager.showButton(id, false)),
  Remove_Button: aboutId((map, id) => map.uiManager.showButton(id, false)),
  Remove_Statusbar_Element: aboutId(removeFromStatusBar),
  Show_Menu_Item: aboutId((map, id) => showMenuItem(map, id, true)),
  Hide_Menu_Item: aboutId((map, id) => showMenuItem(map, id, false)),
  Show_Menubar: { from: 'start', run: (map) => map.uiManager.showMenubar() },
  Hide_Menubar: { from: 'start', run: (map) => map.uiManager.hideMenubar() },
  Show_Ruler: { from: 'start', run: (map) => map.uiManager.showRuler() },
  Hide_Ruler: { from: 'start', run: (map) => map.uiManager.hideRuler() },
  Insert_Button: {
    from: 'start',
    needs: ['id', 'imgurl'],
    run: (map, values) => map.uiManager.insertButton(readButton(values)),
  },
  Disable_Default_UIAction: {
    from: 'start',
    needs: ['action'],
    run: (map, { action, disable }) => {
      if (disable !== undefined) map.leftToHost[String(action)] = Boolean(disable);
    },
  },

  // ---- Once the host page listens ---------------------------------------------------------------------------
  // The start-up has heard it already.
  Host_PostmessageReady: { from: 'ready', run: () => {} },
  Grab_Focus: { from: 'ready', run: (map) => void map.makeActive() },
  // Also while the document is away: it comes back with this one.
  Reset_Access_Token: {
    from: 'ready',
    needs: ['token'],
    run: (_map, { token }) => {
      if (isWord(token)) app.socket?.renewToken(token);
    },
  },

  // ---- Once the document has opened -------------------------------------------------------------------------
  // While it is away, these fare as when the user does them: a save waits, the others are refused.
  Action_Save: { from: 'opened', run: save },
  Action_SaveAs: {
    from: 'opened',
    needs: ['Filename'],
    run: (map, { Filename, Notify }) => {
      const { wopi } = map;
      const { awaitedSave } = wopi;
      wopi.awaitedSave = Notify ? 'copy' : undefined;
      map.showBusy(_('Creating copy...'));
      map.saveAs(String(Filename));
      // It was refused, and a save that waits for the document will be answered.
      if (map.isAway) wopi.awaitedSave = awaitedSave;
    },
  },
  Action_Print: { from: 'opened', run: (map) => map.print() },
  Action_Export: { from: 'opened', needs: ['Format'], run: exportDocument },
  Action_Close: { from: 'opened', run: (map) => void map.remove() },

  // ---- Once it has loaded, and after a lost connection once more --------------------------------------------
  Set_Settings: {
    from: 'loaded',
    needs: [],
    run: (map, { AlwaysActive }) => (map.options.alwaysActive = AlwaysActive ? 'true' : ''),
  },
  Get_Views: { from: 'loaded', run: (map) => map.wopi.tellViews('Get_Views_Resp') },
  Action_InsertGraphic: {
    from: 'editing',
    needs: ['url'],
    run: (map, { url }) => map.insertURL(String(url)),
  },
  Action_InsertFile: {
    from: 'editing',
    needs: ['File'],
    run: (map, { File: file }) => {
      if (file instanceof File) map.insertFile(file);
    },
  },
  Action_Paste: { from: 'editing', needs: ['Mimetype', 'Data'], run: paste },
  Action_ShowBusy: {
    from: 'loaded',
    needs: ['Label'],
    run: (map, { Label }) => map.fire('showbusy', { label: String(Label) }),
  },
  Action_HideBusy: { from: 'loaded', run: (map) => map.fire('hidebusy') },
  Get_Export_Formats: { from: 'loaded', run: tellExportFormats },
  Action_FollowUser: {
    from: 'loaded',
    // Without a word on whom to follow, it is whoever edits.
    run: (map, { Follow = true, ViewId }) =>
      map.setFollowing(Boolean(Follow), isViewId(ViewId) ? Number(ViewId) : undefined),
  },
  Host_VersionRestore: {
    from: 'loaded',
    run: (map, { Status }) => {
      if (Status === 'Pre_Restore') tellCore(map, 'versionrestore prerestore');
    },
  },
  CallPythonScript: { from: 'editing', run: callScript },
  Action_RemoveView: {
    from: 'loaded',
    needs: ['ViewId'],
    run: (map, { ViewId }) => {
      if (isViewId(ViewId)) tellCore(map, `removesession ${String(ViewId)}`);
    },
  },
  Action_ChangeUIMode: {
    from: 'loaded',
    needs: ['Mode'],
    run: (map, { Mode }) => map.uiManager.onChangeUIMode({ mode: String(Mode), force: true }),
  },
};

export function runHostCommand(map: DocumentMap, message: HostMessage, event: MessageEvent): void {
  const { MessageId: id, Values } = message;
  const command = Object.hasOwn(commands, id) ? commands[id] : undefined;
  if (!command) return;
  if (command.from !== 'start' && !globalThis.WOPIPostmessageReady) return;
  const isThere = command.from === 'opened' ? map.docLoadedOnce : map.wopi.appLoaded;
  if (['opened', 'loaded', 'editing'].includes(command.from) && !isThere) {
    app.console.error(
      'Quorvel not loaded yet. Listen for App_LoadingStatus (Document_Loaded) event before using PostMessage API. ' +
        `Ignoring post message '${id}'.`,
    );
    return;
  }
  if (command.from === 'editing' && !map.isPermissionEdit()) return;
  const values = typeof Values === 'object' && Values !== null ? (Values as Values) : undefined;
  if (command.needs && !values) return;
  if (command.needs?.some((name) => isAbsent(values?.[name]) || values?.[name] === '')) return;
  command.run(map, values ?? {}, message, event);
}

// ---- What they do -------------------------------------------------------------------------------------------

/** Who works in the page around ours is away from the document, and the core would hear nothing. */
function tellCore(map: DocumentMap, message: OutgoingMessage): void {
  if (!map.connection.active) map.activate();
  app.socket?.sendMessage(message);
}

/** For buttons, menu entries and the like. */
function aboutId(run: (map: DocumentMap, id: string) => void): HostCommand {
  return {
    from: 'start',
    run: (map, { id }, { Values }) => {
      if (!Values) app.console.error('Property "Values" not set');
      else if (!id) app.console.error('Property "Values.id" not set');
      else run(map, String(id));
    },
  };
}

function removeFromStatusBar(_map: DocumentMap, id: string): void {
  const bar = bars.get('actionbar');
  if (bar?.get(id)) bar.remove(id);
  else app.console.error(`Statusbar element with id "${id}" not found.`);
}

function showMenuItem({ menubar }: DocumentMap, id: string, isShown: boolean): void {
  if (!menubar?.hasItem(id)) app.console.error(`Menu item with id "${id}" not found.`);
  else if (isShown) menubar.showItem(id);
  else menubar.hideItem(id);
}

function readButton({ id, imgurl, hint, label, vynCommand, insertBefore, mobile }: Values): HostButton {
  const textOf = (value: unknown): string | undefined => (typeof value === 'string' ? value : undefined);
  return {
    id: String(id),
    imgurl: String(imgurl),
    hint: textOf(hint),
    label: textOf(label),
    vynCommand: textOf(vynCommand),
    insertBefore: textOf(insertBefore),
    mobile: Boolean(mobile),
  };
}

function save(map: DocumentMap, values: Values): void {
  const { DontTerminateEdit, DontSaveIfUnmodified, ExtendedData, Notify } = values;
  map.wopi.awaitedSave = Notify ? 'save' : undefined;
  map.save({
    keepsEditing: Boolean(DontTerminateEdit),
    onlyIfModified: Boolean(DontSaveIfUnmodified),
    extendedData: isAbsent(ExtendedData) ? undefined : encodeURIComponent(String(ExtendedData)),
  });
  if (!map.wopi.isAskedToSave) map.fire('hostsave');
  map.wopi.isAskedToSave = false;
}

function exportDocument(map: DocumentMap, { Format }: Values): void {
  if (!isWord(Format)) return;
  const name = /^(.+)\.[^.]*$/s.exec(map.wopi.BaseFileName)?.[1] ?? 'document';
  map.downloadAs(`${name}.${Format}`, Format);
}

function paste(map: DocumentMap, { Mimetype, Data }: Values): void {
  const type = String(Mimetype);
  const isContent = typeof Data === 'string' || Data instanceof ArrayBuffer || ArrayBuffer.isView(Data);
  if (!isContent || /\p{Cc}/u.test(type)) return;
  tellCore(map, new Blob([`paste mimetype=${type}\n`, Data as BlobPart]));
}

function tellExportFormats(map: DocumentMap): void {
  const formats = map.docLayer?.exportFormats ?? [];
  const args = formats.map(({ label, format }) => ({ Label: label, Format: format }));
  map.fire('postMessage', { msgId: 'Get_Export_Formats_Resp', args });
}

/** Runs a script that lies on the server. The host page gets the result. */
function callScript(map: DocumentMap, _values: Values, message: HostMessage, event: MessageEvent): void {
  const { ScriptFile, Function: name, Values } = message;
  const isName = (text: unknown): text is string => isWord(text) && !/[$?&#]/.test(text);
  if (!isName(ScriptFile) || !isName(name)) return;
  const command = `vnd.kinvale.script:${ScriptFile}$${name}?language=Python&location=share`;
  if (!map.sendVynCommand(command, Values as Parameters<typeof map.sendVynCommand>[1])) return;
  // A sandboxed page has no origin that a message could be addressed to.
  const origin = event.origin === 'null' ? '*' : event.origin;
  map.CallPythonScriptSource = { window: event.source as Window, origin };
}

/** We tell some as texts and some as numbers, and take both. */
function isViewId(value: unknown): boolean {
  return /^\d+$/.test(String(value));
}

function isAbsent(value: unknown): value is null | undefined {
  return value === undefined || value === null;
}

/** Goes into a message to the core, where a blank begins another field and a line feed another message. */
function isWord(value: unknown): value is string {
  return typeof value === 'string' && value !== '' && !/[\s\p{Cc}]/u.test(value);
}
