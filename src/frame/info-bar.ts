import { openDialog } from '../kit/dialog';
import type { DocumentMap } from '../map/map';
import { openAddress } from './open-address';

/** Tells something in the corner of the page, where it does not keep anybody from their work. */
export function listenForInfobars(map: DocumentMap): void {
  map.on('infobar', ({ msg, action, actionLabel }) => {
    if (!msg) return;
    openDialog({
      message: msg,
      inCorner: true,
      hasCloseButton: true,
      buttons: action && actionLabel ? [{ label: actionLabel, answer: 'open', kind: 'primary' }] : [],
      onAnswer: () => openAddress(action ?? '', ['http:', 'https:']),
    });
  });
}
