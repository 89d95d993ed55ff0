/*
 * Puts a menu button on the phone's toolbar and makes it work as one with the hidden box: the
 * button only clicks the box, and the box's 'change' handler opens or closes the panel and brings
 * the button and the bars in line.
 */
import { pressOpener } from '../dialogs/phone/opener';
import { createIcon } from '../kit/icon';
import { enableTooltip } from '../kit/tooltip';
import type { DocumentMap } from '../map/map';

/**
 * Belongs to the module, so a second call, as from a later menu bar, adds no second set of
 * listeners.
 */
let isListening = false;

/** Phones open all menus with one button. A box that nobody sees tells whether they are open. */
export function listenForPhoneMenu(map: DocumentMap): void {
  const state = document.querySelector<HTMLInputElement>('#main-menu-state');
  const place = document.getElementById('toolbar-hamburger');
  if (!state || !place || isListening) return;
  isListening = true;
  place.style.display = '';
  const button = document.createElement('button');
  button.type = 'button';
  button.className = 'bar-button';
  button.title = button.ariaLabel = _('Menu');
  button.ariaExpanded = 'false';
  button.append(createIcon('hamburger'));
  button.addEventListener('click', () => state.click());
  place.replaceChildren(button);
  enableTooltip(place);

  state.addEventListener('change', () => {
    const isOpen = state.checked;
    if (isOpen) pressOpener();
    app.phonePanelShows = isOpen ? 'menu' : undefined;
    button.ariaExpanded = String(isOpen);
    place.classList.toggle('menuwizard-opened', isOpen);
    place.classList.toggle('menuwizard-closed', !isOpen);
    for (const id of ['mobile-wizard-header', 'toolbar-mobile-back', 'formulabar'])
      document.getElementById(id)?.classList.toggle('is-behind-menu', isOpen);
    // The tree is made anew at each opening, so it fits the permission and states of that moment.
    if (isOpen && map.menubar)
      map.fire('mobilewizard', { data: { ...map.menubar.generateFullMenuStructure(), text: _('Menu') } });
    else map.fire('closemobilewizard');
  });
  window.addEventListener('beforeunload', () => {
    if (state.checked) state.click();
  });
}
