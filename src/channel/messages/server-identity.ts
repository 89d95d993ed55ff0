import { limitSize } from '../../base/core-numbers';
import type { DocumentMap } from '../../map/map';
import { protocolVersion } from '../handshake';
import { parseRecord } from '../json-payload';
import type { MessageHandler } from './message-handler';
import { reloadPage } from './reload-page';
import type { Socket } from '../socket';

export const onServerIdentity: MessageHandler = (socket, payload) => {
  const map = socket.map;
  const previous = socket.serverIdentity;
  const { Id = '', Version = '', Hash = '', Protocol = '' } = parseRecord(payload);
  const server = { Id: String(Id), Version: String(Version), Hash: String(Hash), Protocol: String(Protocol) };
  socket.serverIdentity = server;

  const isOther = server.Id !== previous.Id || server.Version !== previous.Version;
  if (previous.Id && isSameFile(map) && isOther) reloadSoon(map);

  map.fire('serverversion', server);
  warnOfOtherProtocol(socket);
};

/** Once more when the server is ready: that closes all dialogs, and an earlier warning with them. */
export function warnOfOtherProtocol({ map, serverIdentity: { Protocol } }: Socket): void {
  // Some servers don't introduce themselves.
  if (Protocol !== undefined && Protocol !== protocolVersion)
    map.fire('error', { msg: _('Unsupported server version.') });
}

/** Another file may well live on another server, and the page stays good for both. */
function isSameFile({ options }: DocumentMap): boolean {
  app.console.assert(
    options.wopiSrc === globalThis.wopiSrc,
    `wopiSrc mismatch!: ${options.wopiSrc} ${globalThis.wopiSrc}`,
  );
  const { previousWopiSrc, wopiSrc } = options;
  // The move explains one new server; the next time we come back, the file is the same again.
  options.previousWopiSrc = undefined;
  return !previousWopiSrc || !wopiSrc || previousWopiSrc === wopiSrc;
}

function reloadSoon(map: DocumentMap): void {
  if (map.wopi.DisableInactiveMessages)
    map.fire('postMessage', { msgId: 'Reloading', args: { Reason: 'Reconnected' } });
  else {
    const notice = mode.isMobile()
      ? _('Server is now reachable...')
      : _('Server is now reachable. We have to refresh the page now.');
    map.uiManager.showSnackbar(notice, _('RELOAD'), () => reloadPage(map));
  }
  setTimeout(() => reloadWithoutLoss(map), 5000);
}

function reloadWithoutLoss(map: DocumentMap): void {
  // Loading the page anew would open again what the user has closed meanwhile.
  if (map.connection.ended) return;
  if (map.hasUnsentWork) setTimeout(() => reloadWithoutLoss(map), 1000);
  else reloadPage(map);
}

export const onCoreVersion: MessageHandler = (socket, payload) => {
  const core = parseRecord(payload);
  const { ProductName = '', ProductVersion = '', ProductExtension = '', BuildId = '' } = core;
  const product = `${ProductName} ${ProductVersion}${ProductExtension}`;
  socket.map.fire('coreversion', { product, buildId: String(BuildId) });
  socket.paintedImageCacheSize = limitSize(Math.trunc(Number(core.tunnelled_dialog_image_cache_size)) || 0);
};
