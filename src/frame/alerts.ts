import { showAlert } from '../kit/alert';
import { closeAllDialogs, openDialog } from '../kit/dialog';
import type { UserMessage } from '../map/events';
import type { DocumentMap } from '../map/map';

/** Shows what went wrong. */
export function listenForAlerts(map: DocumentMap): void {
  const onTrouble = (message: UserMessage): void => {
    const text = message.msg || describeFailure(message);
    // After a fatal error the earlier dialogs may hold the reason, so they stay.
    if (!map.connection.fatal) closeAllDialogs();
    if (!text) return;
    if (!message.msg) map.fire('hidebusy');
    if (ThisIsAMobileApp && map.connection.fatal) offerToLeave(text);
    else if (message.kind === 'closed') tellOfLostConnection(map, text);
    else {
      const alert = showAlert(text);
      message.validity?.addEventListener('abort', () => alert.close());
    }
  };
  map.on('error', onTrouble);
  map.on('warn', onTrouble);
}

function tellOfLostConnection(map: DocumentMap, text: string): void {
  const isOver = new AbortController();
  const onClose = (byUser: boolean): void => {
    isOver.abort();
    // The text ends with "Please try again", so whoever puts it away has asked for that.
    if (byUser) map.makeActive();
  };
  const alert = showAlert(text, onClose);
  map.on('docloaded', ({ status }) => status && alert.close(), isOver.signal);
}

function describeFailure({ cmd, kind }: UserMessage): string {
  // A document that is still being put away is tried again without the user.
  if (!cmd || !kind || (cmd === 'load' && kind === 'docunloading')) return '';
  const { uploadfile } = errorMessages;
  if (cmd === 'insertfile' && (kind === 'notfound' || kind === 'toolarge')) return uploadfile[kind];
  return _('The server encountered a %0 error while parsing the %1 command.')
    .replace('%0', () => kind)
    .replace('%1', () => cmd);
}

/** In the phone app there is no tab to close: its native part takes the user back to the list of documents. */
function offerToLeave(message: string): void {
  openDialog({
    message,
    buttons: [{ label: _('Close'), answer: 'close', kind: 'primary' }],
    onAnswer: () => {
      postMobileMessage('BYE');
      closeAllDialogs();
    },
  });
}
