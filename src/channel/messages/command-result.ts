/*
 * Turns the server's report on a finished command into a message for the host page; both kinds of
 * save share one message id.
 */
import { closeAllDialogs } from '../../kit/dialog';
import { parseRecord } from '../json-payload';
import type { MessageHandler } from './message-handler';

const hostMessages: Record<string, string | undefined> = {
  savetostorage: 'Action_Save_Resp',
  save: 'Action_Save_Resp',
  load: 'Action_Load_Resp',
};

/** Tells the host page how saving or loading ended. */
export const onCommandResult: MessageHandler = ({ map }, payload) => {
  const { command, success, result, errorMsg } = parseRecord(payload);
  const msgId = hostMessages[String(command)];
  // Other commands stop here, before a dialog is closed.
  if (!msgId) return;
  // A failed save leaves the dialogs open.
  if (command !== 'load' && success === true) closeAllDialogs();
  map.fire('postMessage', { msgId, args: { success, result, errorMsg } });
};
