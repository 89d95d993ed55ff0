/*
 * Opens a menu of dialogs for conditional formats at a tool. The id of an entry is a command that
 * is sent as it is, except the one for icon sets: that opens a grid over the tool first, and a
 * click on the grid's `moreId` element sends the command.
 */
import { createIconSetGrid } from '../../../frame/bars/icon-set-grid';
import { closePopup } from '../../../frame/bars/grid-popup';
import { openToolMenu } from '../../../dialogs/widgets/tool-menu';
import { openOverlay } from '../../../kit/overlay';
import type { DocumentMap } from '../../../map/map';

const iconSets = '.vyn:IconSetFormatDialog';
const moreId = 'iconsetoverlay';

/** Rules that give cells a look by their values. The sets of icons are shown first; their dialog is one step further. */
export function openConditionalFormats(at: HTMLElement, map: DocumentMap): void {
  const entry = (name: string) => ({ id: `.vyn:${name}`, text: _VYN(`.vyn:${name}`, 'spreadsheet') });
  openToolMenu(
    map,
    at,
    [
      ...['ConditionalFormatDialog', 'ColorScaleFormatDialog', 'DataBarFormatDialog'].map(entry),
      ...['IconSetFormatDialog', 'CondDateFormatDialog'].map(entry),
      { type: 'separator' },
      entry('ConditionalFormatManagerDialog'),
    ],
    (id) => {
      if (id === iconSets) openOverlay(at, createGrid(map));
      else map.sendVynCommand(id);
    },
  );
}

function createGrid(map: DocumentMap): HTMLElement {
  const grid = createIconSetGrid(map, moreId);
  grid.addEventListener('click', ({ target }) => {
    // `closest` also accepts a click on something inside that element. Other clicks on the grid do
    // nothing here.
    if (!(target instanceof Element) || !target.closest(`#${moreId}`)) return;
    closePopup(map);
    map.sendVynCommand(iconSets);
  });
  return grid;
}
