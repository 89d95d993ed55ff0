import type { DocumentType } from '../../document/document-layer';
import { toggleFullScreen } from '../../kit/full-screen';
import { createBar, type Bar, type BarClick } from '../../kit/toolbar';
import type { Map as DocumentMap } from '../../map/map';
import type { Control } from '../frame-parts';
import { onClick } from './item-clicks';
import { onCommandStateChanged } from './item-states';
import { updateVisibilityForToolbar } from './item-visibility';
import { getToolItems } from './mobile-bottom-items';

/** The tools of phones: one row at the bottom, for what is selected. */
export class MobileBottomBar implements Control {
  constructor(private readonly docType: DocumentType) {}

  onAdd(map: DocumentMap): void {
    const place = document.getElementById('toolbar-down');
    if (!place) return;
    const bar = createBar('editbar', place, getToolItems(map, this.docType), {
      label: _('Tools'),
      onClick: (event) => this.onClick(map, bar, event),
      onRefresh: (item, element) => {
        if (map.isRestrictedUser()) map.hideRestrictedItems(item, element, element);
      },
    });
    updateVisibilityForToolbar(bar);
    map.on('commandstatechanged', (event) => onCommandStateChanged(map, event));
    map.on('contextchange', ({ context }) => updateVisibilityForToolbar(bar, context));
  }

  private onClick(map: DocumentMap, bar: Bar, event: BarClick): void {
    onClick(map, event);
    if (event.target !== 'fullscreen-drawing' || event.item.disabled) return;
    bar.set(event.target, { checked: !event.item.checked });
    toggleFullScreen();
  }
}
