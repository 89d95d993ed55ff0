import { openDialog } from '../kit/dialog';

/** Lets the user choose from the hidden sheets, and reports each that is to be shown. */
export function askForHiddenSheets(
  sheets: { part: number; name: string }[],
  onShow: (name: string) => void,
): void {
  const list = document.createElement('div');
  list.className = 'hidden-sheets';
  const boxes = sheets.map(({ part, name }) => {
    const box = document.createElement('input');
    box.type = 'checkbox';
    box.id = `hidden-part-checkbox-${part}`;
    const label = document.createElement('label');
    label.htmlFor = box.id;
    label.textContent = name;
    list.append(box, label, document.createElement('br'));
    return { box, name };
  });
  openDialog({
    content: list,
    changesDocument: true,
    buttons: [
      { label: _('Close'), answer: 'close' },
      { label: _('Show Selected Sheets'), answer: 'show', kind: 'primary' },
    ],
    onAnswer: (answer) => {
      if (answer === 'show') for (const { box, name } of boxes) if (box.checked) onShow(name);
    },
  });
}
