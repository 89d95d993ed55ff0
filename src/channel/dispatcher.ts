import { onClose } from './messages/close-reasons';
import { onCommandResult } from './messages/command-result';
import { onError } from './messages/errors';
import type { IncomingMessage } from './incoming-message';
import { parseRecord } from './json-payload';
import type { MessageHandler, Outcome } from './messages/message-handler';
import { onBlockedCommand, onFileMode, onPermission } from './messages/permission-messages';
import {
  onProgressFinish,
  onProgressStart,
  onProgressValue,
  onStatusIndicator,
} from './messages/progress-messages';
import { onRenamed, onSavedAs, onWarning } from './messages/save-and-rename';
import { onCoreVersion, onServerIdentity } from './messages/server-identity';
import { logProtocol } from './protocol-log';
import type { Socket } from './socket';
import { onStatus } from './messages/status';
import { onWidgetTree } from './messages/widget-trees';

/** The first prefix that fits wins. Most messages, such as tiles, fit none and belong to the document's layer. */
const rows: [prefix: string, outcome: Outcome, handle: MessageHandler][] = [
  ['mivoserver ', 'on', onServerIdentity],
  ['qokitversion ', 'on', onCoreVersion],
  ['osinfo ', 'on', ({ map }, name) => map.fire('operatingsystem', { name })],
  ['clipboardkey: ', 'on', ({ map }, key) => map.clipboard?.setKey(key)],
  ['perm:', 'consumed', onPermission],
  ['filemode:', 'on', onFileMode],
  ['lockfailed:', 'consumed', ({ map }, reason) => map.onLockFailed(reason.trim())],
  ['wopi: ', 'consumed', ({ map }, json) => map.fire('wopiprops', parseRecord(json))],
  ['loadstorage: ', 'on', onStorageLoaded],
  ['lastmodtime: ', 'consumed', ({ map }, time) => map.updateModificationIndicator(time)],
  ['commandresult: ', 'consumed', onCommandResult],
  ['close: ', 'consumed', onClose],
  ['error:', 'on', onError],
  ['pong ', 'on', onPong],
  ['saveas:', 'on', onSavedAs],
  ['renamefile:', 'on', onRenamed],
  ['warn:', 'on', onWarning],
  ['statusindicator:', 'on', onStatusIndicator],
  ['mobile:', 'on', onNativeEvent],
  ['blockui:', 'consumed', onBlockUI],
  ['unblockui:', 'consumed', ({ map }) => map.fire('unblockUI')],
  ['restrictedCommands: ', 'consumed', ({ map }, json) => map.setRestrictions(parseRecord(json))],
  ['blockedcommand: ', 'consumed', onBlockedCommand],
  ['status:', 'on', onStatus],
  ['statusindicatorstart:', 'consumed', onProgressStart],
  ['statusindicatorsetvalue:', 'consumed', onProgressValue],
  ['statusindicatorfinish:', 'consumed', onProgressFinish],
  ['wiredialog:', 'on', onWidgetTree],
  ['hyperlinkclicked:', 'on', onHyperlinkClicked],
];

/** Of the many messages that fit no row, one look at their beginning tells it, instead of one for each row. */
const anyPrefix = new RegExp(`^(?:${rows.map(([prefix]) => prefix).join('|')})`);

/** Whether nobody but the document's layer can use the message. */
export function isForLayerAlone(message: string): boolean {
  return !anyPrefix.test(message);
}

/** Gives one message to the handler of its kind, and tells whether the document's layer is to have it, too. */
export function dispatch(socket: Socket, message: IncomingMessage): Outcome {
  const { textMsg } = message;
  logProtocol('INCOMING', textMsg, socket.map.docLayer);
  if (isForLayerAlone(textMsg)) return 'on';
  const [prefix, outcome, handle] = rows.find(([start]) => textMsg.startsWith(start))!;
  return handle(socket, textMsg.slice(prefix.length), message) ?? outcome;
}

function onStorageLoaded({ map }: Socket, state: string): void {
  if (state === 'failed') map.fire('postMessage', { msgId: 'App_LoadingStatus', args: { Status: 'Failed' } });
}

/** Of the answers to a "ping", the debugging of tiles gets those that it has asked for. */
function onPong(socket: Socket, payload: string): void {
  if (socket.delivery.onPong()) return;
  socket.map.docLayer?.tileDebugging.onPong(socket.parseServerCmd(payload).rendercount ?? 0);
}

/** The phone app's native part talks to the map through the same channel. */
function onNativeEvent({ map }: Socket, payload: string): void {
  // Whatever it names is an event without a record; this is the one that somebody listens to.
  if (ThisIsAMobileApp) map.fire(payload.slice(1) as 'readonlymode');
}

function onBlockUI({ map }: Socket, payload: string): void {
  const isRename = payload.trim() === 'rename';
  map.fire(
    'blockUI',
    isRename ? { message: _('The document is being renamed and will reload shortly') } : {},
  );
}

/** In a spreadsheet the core adds the cell that holds the link. */
function onHyperlinkClicked({ map }: Socket, payload: string): void {
  const [url = '', coordinates = ''] = payload.slice(1).split(' coordinates: ');
  map.fire('hyperlinkclicked', { url, coordinates });
}
