import { readParameter } from '../../base/page-parameter';
import { decodeOrKeep } from '../../base/safe-decode';
import { openDialog } from '../../kit/dialog';
import { commandOf, type MessageHandler } from './message-handler';
import type { ServerCommand } from '../server-command';
import type { Socket } from '../socket';

export const onSavedAs: MessageHandler = (socket, _payload, message) =>
  openSavedDocument(socket, commandOf(socket, message));

/** The core follows a rename with its own reload, so there is only the address to change. */
export const onRenamed: MessageHandler = (socket, _payload, message) => {
  const map = socket.map;
  map.hideBusy();
  const { url, filename } = commandOf(socket, message);
  if (!url) return;
  moveTo(socket, url);
  map.fire('postMessage', { msgId: 'File_Rename', args: { NewName: filename } });
};

/** Somebody else saved the document under another name: we may follow into the new one. */
export const onWarning: MessageHandler = (socket, payload, message) => {
  if (!payload.startsWith(' saveas:')) return;
  const command = commandOf(socket, message);
  const user = command.username ? decodeOrKeep(command.username) : _('Someone');
  const file = decodeOrKeep(command.filename ?? '');
  openDialog({
    message: `${user}${_(' saved this document as ')}${file}${_('. Do you want to join?')}`,
    buttons: [
      { label: _('Cancel'), answer: 'stay' },
      { label: _('OK'), answer: 'join', kind: 'primary' },
    ],
    onAnswer: (answer) => {
      if (answer === 'join') openSavedDocument(socket, command);
    },
  });
};

function openSavedDocument(socket: Socket, { url, filename }: ServerCommand): void {
  const map = socket.map;
  map.hideBusy();
  if (!url) return;
  moveTo(socket, url);
  const token = readParameter('access_token', url);
  map.options.docParams = token
    ? { access_token: token, access_token_ttl: readParameter('access_token_ttl', url) || '0' }
    : {};
  map.options.permission = 'edit';
  // Before the connection goes: what is not answered by then has failed.
  map.fire('postMessage', {
    msgId: 'Action_Save_Resp',
    args: { success: true, fileName: decodeOrKeep(filename ?? '') },
  });
  socket.close();
  map.loadDocument();
  map.sendInitVYNCommands();
}

function moveTo({ map: { options } }: Socket, url: string): void {
  options.doc = url.split('?', 1)[0]!;
  options.previousWopiSrc = options.wopiSrc;
  options.wopiSrc = encodeURIComponent(options.doc);
  globalThis.wopiSrc = options.wopiSrc;
  // Whoever loads the page anew stays in the document.
  const address = location.href.replace(/(?<=[?&]WOPISrc=)[^&#]*/, () => options.wopiSrc);
  history.replaceState(history.state, '', address);
}
