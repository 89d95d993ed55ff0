import type { DocumentMap } from '../../map/map';
import type { MapOptions } from '../../map/options';
import { parseRecord } from '../json-payload';
import type { MessageHandler } from './message-handler';

export const onPermission: MessageHandler = ({ map }, payload) => {
  const received = payload.trim() as MapOptions['permission'];
  app.file.disableSidebar = received !== 'edit';
  if (received === 'edit' && map.options.canTryLock && docPermission === 'edit') {
    // The file was locked by somebody else, and the user has asked for it again.
    map.options.permission = received;
    app.file.readOnly = false;
    map.onLocked();
    return;
  }
  // Otherwise a permission only ever gets narrower than the one the page was opened with.
  if (map.options.permission === 'edit') map.options.permission = received;
  applyPermission(map);
};

export const onFileMode: MessageHandler = ({ map }, payload) => {
  const { readOnly, editComment } = parseRecord(payload);
  if (map.options.permission === 'edit' && readOnly === true) map.options.permission = 'readonly';
  applyPermission(map);
  app.file.editComment = editComment === true;
};

function applyPermission(map: DocumentMap): void {
  const { permission } = map.options;
  if (map.docLayer) map.renewPermission(permission);
  else map.fire('permissiontold');
  app.file.readOnly = permission === 'readonly';
}

export const onBlockedCommand: MessageHandler = (socket, payload) => {
  const { errorKind, errorCmd } = socket.parseServerCmd(payload);
  if (errorKind === 'restricted') app.console.log(`Restricted command "${errorCmd}" was blocked`);
};
