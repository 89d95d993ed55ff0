/*
 * Builds the bar with the buttons that scroll the tabs of the sheets and the one that inserts a
 * sheet. After onAdd the bar reacts to three things: the document's layer being ready, a change of
 * permission, and clicks. Clicks either change the document through the map or merely move the row
 * of tabs, which is looked up in the page each time.
 */
import { createBar, type Bar, type BarClick, type BarItem } from '../../kit/toolbar';
import type { DocumentMap } from '../../map/map';
import type { Control } from '../frame-parts';
import { writeOn } from './write-on';

/** The bar below a spreadsheet. The names of the sheets are at its right, put there by the document's layer. */
export class SheetsBar implements Control {
  private map!: DocumentMap;
  private bar!: Bar;

  onAdd(map: DocumentMap): void {
    this.map = map;
    const place = document.getElementById('spreadsheet-toolbar');
    // Without its place there is no bar, and returning here also keeps the listeners below from
    // being registered, as they need one.
    if (!place) return;
    this.bar = createBar('spreadsheet-toolbar', place, this.getItems(), {
      label: _('Sheets'),
      hasScrollArrows: false,
      onClick: (event) => this.onClick(event),
    });
    // It is there before anybody looks for it by its id.
    this.bar.right.hidden = false;
    place.style.display = '';
    map.on('doclayerinit', () => this.bar.resize());
    map.on('updatepermission', ({ perm }) => {
      const isReadOnly = perm !== 'edit';
      // Readers see the button greyed out, and on phones not at all. Both states are written on
      // each change, so the button comes back when editing is allowed again.
      this.bar.set('insertsheet', { disabled: isReadOnly, hidden: isReadOnly && mode.isMobile() });
    });
  }

  private getItems(): BarItem[] {
    // Fingers scroll by themselves.
    const hidden = mode.isMobile();
    // The id also names the icon, and scrollTabs tells the buttons apart by it.
    const scroll = (id: string, hint: string): BarItem => ({ type: 'button', id, img: id, hint, hidden });
    return [
      scroll('firstrecord', _('Scroll to the first sheet')),
      scroll('prevrecord', _('Scroll left')),
      scroll('nextrecord', _('Scroll right')),
      scroll('lastrecord', _('Scroll to the last sheet')),
      { type: 'button', id: 'insertsheet', img: 'insertsheet', hint: _('Insert sheet') },
    ];
  }

  private onClick({ target, item }: BarClick): void {
    const { map } = this;
    // Runs before the check for disabled items, so it happens for a click on those as well.
    writeOn(map, target);
    if (item.disabled) return;
    if (target === 'insertsheet') {
      // Infinity is greater than any sheet's position, which asks for a place behind the last one.
      // The event after it then asks for that last sheet.
      map.insertPage(Infinity);
      map.fire('lastsheetwanted');
    } else scrollTabs(target);
  }
}

function scrollTabs(button: string): void {
  const row = document.getElementById('spreadsheet-tab-scroll');
  if (!row) return;
  // From right to left, places count below zero.
  const forward = getComputedStyle(row).direction === 'rtl' ? -1 : 1;
  // Zero is the start in both directions. For the rest the sign turns: read from right to left,
  // "prevrecord" adds 30 to a negative place and so moves towards zero. The browser cuts the
  // 100,000 of "lastrecord" down to the real end.
  if (button === 'firstrecord') row.scrollLeft = 0;
  else if (button === 'prevrecord') row.scrollLeft -= 30 * forward;
  else if (button === 'nextrecord') row.scrollLeft += 60 * forward;
  else if (button === 'lastrecord') row.scrollLeft = 100_000 * forward;
}
