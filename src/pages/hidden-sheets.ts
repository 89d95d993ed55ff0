/*
 * Builds a dialog with one checkbox for each sheet it is given and, once the user confirms,
 * reports the names of the ticked ones in list order.
 */
import { openLastingDialog } from '../map/lasting-dialog';
import type { DocumentMap } from '../map/map';

/** Lets the user choose from the hidden sheets, and reports each that is to be shown. */
export function askForHiddenSheets(
  map: DocumentMap,
  sheets: { part: number; name: string }[],
  onShow: (name: string) => void,
): void {
  const list = document.createElement('div');
  list.className = 'hidden-sheets';
  // Box and name stay paired, so that the ticks are read only when the answer comes.
  const boxes = sheets.map(({ part, name }) => {
    const row = document.createElement('div');
    row.className = 'checkbutton';
    const box = document.createElement('input');
    box.type = 'checkbox';
    box.id = `hidden-part-checkbox-${part}`;
    const label = document.createElement('label');
    label.htmlFor = box.id;
    label.textContent = name;
    row.append(box, label);
    list.append(row);
    return { box, name };
  });
  openLastingDialog(map, {
    content: list,
    buttons: [
      { label: _('Close'), answer: 'close' },
      { label: _('Show Selected Sheets'), answer: 'show', kind: 'primary' },
    ],
    onAnswer: (answer) => {
      // Closing reports nothing, whatever is ticked.
      if (answer === 'show') for (const { box, name } of boxes) if (box.checked) onShow(name);
    },
  });
}
