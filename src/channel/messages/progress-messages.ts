/*
 * Passes the server's progress messages on to the busy display and to listeners of
 * `statusindicator`.
 */
import type { MessageHandler } from './message-handler';
import { readWholeNumbers } from '../../base/geometry';
import { closeAllDialogs } from '../../kit/dialog';
import { warnOfOtherProtocol } from './server-identity';

/** The connection's own progress, before the document's. */
export const onStatusIndicator: MessageHandler = (socket, payload) => {
  const map = socket.map;
  map.showBusy(ThisIsAMobileApp ? _('Loading...') : _('Connecting...'), { hasBar: true });
  if (!payload.startsWith(' ready')) return;
  // Reached only on " ready": the connection stands, so the count starts afresh and a pending
  // retry is dropped.
  map.connection.reconnectCount = 0;
  map.connection.retryTimer.cancel();
  closeAllDialogs();
  warnOfOtherProtocol(socket);
};

export const onProgressStart: MessageHandler = ({ map }, payload) => {
  // " Loading file" splits into "", "Loading" and "file", so only "Loading" is passed on.
  map.fire('statusindicator', { statusType: 'start', text: payload.split(' ')[1] ?? '' });
};

export const onProgressValue: MessageHandler = ({ map }, payload) => {
  const [percent] = readWholeNumbers(payload);
  if (percent === undefined) return;
  // Caps the value: 120 is sent as "100". A payload without a number has already been dropped.
  map.fire('statusindicator', { statusType: 'setvalue', value: String(Math.min(100, percent)) });
};

export const onProgressFinish: MessageHandler = ({ map }) => {
  map.fire('statusindicator', { statusType: 'finish' });
  map.meetStartCondition('statusindicatorfinish');
};
