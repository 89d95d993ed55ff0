import { closeAllDialogs, openDialog } from '../../kit/dialog';
import type { DocumentMap } from '../../map/map';
import type { Socket } from '../socket';

/** Somebody changed the file in its storage while this session has changes of its own. */
export function askAboutConflict(socket: Socket): void {
  const map = socket.map;
  closeAllDialogs();
  // A reader has no unsaved changes.
  if (map.isPermissionReadOnly()) return;
  openDialog({
    title: _('Document has been changed'),
    message: _('Document has been changed in storage. What would you like to do with your unsaved changes?'),
    buttons: [
      { label: _('Discard'), answer: 'discard' },
      { label: _('Overwrite'), answer: 'overwrite' },
      ...(map.wopi.UserCanNotWriteRelative
        ? [{ label: _('Cancel'), answer: 'cancel', kind: 'primary', standsApart: true } as const]
        : [
            { label: _('Save to new file'), answer: 'saveas', kind: 'primary', standsApart: true } as const,
            { label: _('Cancel'), answer: 'cancel' },
          ]),
    ],
    widthPixels: 600,
    hasCloseButton: true,
    closesOnEscape: false,
    closesOnOverlayClick: false,
    changesDocument: true,
    // Saving may have settled it, and so may an outage.
    staysOnCloseAll: false,
    onClose: (byUser) => {
      // A dimmed page would send no answer.
      if (byUser) map.wakeUp();
      // The document comes back, and the core knows whether there is still anything to ask.
      else if (map.isAway) map.save({ keepsEditing: true, onlyIfModified: true });
    },
    onAnswer: (answer) => {
      if (answer === 'discard') socket.sendMessage('closedocument');
      else if (answer === 'overwrite') socket.sendMessage('savetostorage force=1');
      else if (answer === 'saveas') saveToNewFile(map);
    },
  });
}

/** "Report.odt" becomes "Report_new.odt"; a name without a dot gets the suffix at its end. */
export function nameOfCopy(fileName: string): string {
  const dot = fileName.lastIndexOf('.');
  const end = dot < 0 ? fileName.length : dot;
  return `${fileName.slice(0, end)}_new${fileName.slice(end)}`;
}

function saveToNewFile(map: DocumentMap): void {
  const { BaseFileName } = map.wopi;
  if (BaseFileName) map.saveAs(nameOfCopy(BaseFileName));
}
