import { closeAllDialogs } from '../../kit/dialog';
import type { Socket } from '../socket';

/** Waits until a restarting server answers again. */
export function waitForServer(socket: Socket): void {
  const map = socket.map;
  const { connection } = map;
  connection.active = false;
  connection.serverRecycling = true;
  // Nothing typed from now on would arrive.
  map.textInput.hideCursor();
  // Everybody takes another period, so that not all come back at the same moment.
  const periodMs = 5000 + Math.floor(Math.random() * 5000);
  connection.retryTimer.repeat('server restart', periodMs, () => {
    if (socket.connected()) {
      // A new connection ends the waiting by itself, so this is the old one: the server has stayed after all.
      connection.retryTimer.cancel();
      connection.serverRecycling = false;
      closeAllDialogs();
      map.fire('outage', { reason: '' });
      map.isCursorVisible = true;
      map.activate();
      return;
    }
    try {
      map.loadDocument();
    } catch (error) {
      app.console.warn('Cannot load document.', error);
    }
  });
}
