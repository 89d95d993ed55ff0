import { createIcon } from '../kit/icon';
import { enableTooltip } from '../kit/tooltip';
import type { DocumentMap } from '../map/map';

/** On phones, the way from writing to reading, and from there out of the document where something else is behind it. */
export function createPhoneBackButton(map: DocumentMap, onPress: () => void): void {
  const place = document.getElementById('toolbar-mobile-back');
  if (!place) return;
  const button = document.createElement('button');
  button.type = 'button';
  button.className = 'bar-button';
  button.addEventListener('click', onPress);
  const show = (isWriting: boolean): void => {
    button.title = button.ariaLabel = isWriting ? _('Done') : _('Close document');
    button.replaceChildren(createIcon(isWriting ? 'editmode' : 'closemobile'));
    button.hidden = !isWriting && !isClosingOffered();
  };
  show(false);
  map.on('updatepermission', ({ perm }) => show(perm === 'edit'));
  enableTooltip(place);
  place.replaceChildren(button);
}

/** Otherwise, the host page or the browser leads out of the document. */
export function isClosingOffered(): boolean {
  return ThisIsAMobileApp || Boolean(Params.closeButtonEnabled);
}
