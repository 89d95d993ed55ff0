import { closeAllDialogs } from '../../kit/dialog';
import type { Socket } from '../socket';

/** Waits until a restarting server answers again. */
export function waitForServer(socket: Socket, reason: string): void {
  const map = socket.map;
  map.connection.active = false;
  // Nothing typed from now on would arrive.
  map.textInput.hideCursor();
  // Everybody takes another period, so that not all come back at the same moment.
  askAgain(socket, 5000 + Math.floor(Math.random() * 5000));
  map.fire('outage', { reason });
}

function askAgain(socket: Socket, periodMs: number): void {
  const map = socket.map;
  map.connection.retryTimer.once('server restart', periodMs, () => {
    if (socket.connected()) {
      // A new connection ends the waiting by itself, so this is the old one: the server has stayed after all.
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
    askAgain(socket, periodMs);
  });
}
