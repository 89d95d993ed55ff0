/*
 * Puts the phones' tool row into 'toolbar-down' and keeps it up to date. getToolItems supplies the
 * items, showFittingItems picks those for the selection, and showCommandState brings in the states
 * of commands.
 */
import type { DocumentType } from '../../document/document-layer';
import { toggleFullScreen } from '../../kit/full-screen';
import { createBar, type BarClick } from '../../kit/toolbar';
import type { DocumentMap } from '../../map/map';
import type { Control } from '../frame-parts';
import { answerClick } from './item-clicks';
import { showCommandState } from './item-states';
import { showFittingItems } from './item-visibility';
import { getToolItems } from './mobile-bottom-items';

/** The tools of phones: one row at the bottom, for what is selected. */
export class MobileBottomBar implements Control {
  constructor(private readonly docType: DocumentType) {}

  onAdd(map: DocumentMap): void {
    const place = document.getElementById('toolbar-down');
    if (!place) return;
    // showCommandState and followPermission look the bar up as 'editbar'; under another name,
    // states would no longer reach these items.
    const bar = createBar('editbar', place, getToolItems(map, this.docType), {
      label: _('Tools'),
      onClick: (event) => this.onClick(map, event),
      onRefresh: (item, element) => {
        if (map.isRestrictedUser()) map.hideRestrictedItems(item, element);
      },
    });
    // Without a context this counts as 'default', so plain text tools show until the first
    // 'contextchange'.
    showFittingItems(bar);
    // One also leaves the full screen with the phone's own gestures.
    document.addEventListener('fullscreenchange', () =>
      bar.set('fullscreen-drawing', { checked: document.fullscreenElement !== null }),
    );
    map.on('commandstatechanged', ({ commandName, state }) => showCommandState(map, commandName, state));
    map.on('contextchange', ({ context }) => showFittingItems(bar, context));
  }

  private onClick(map: DocumentMap, event: BarClick): void {
    answerClick(map, event);
    // `actions` has an entry for 'fullscreen-presentation' but none for the drawing's button, so
    // answerClick leaves that one to this line.
    if (event.target === 'fullscreen-drawing' && !event.item.disabled) toggleFullScreen();
  }
}
