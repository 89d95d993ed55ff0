import { announceAtRest } from '../../kit/announce';
import type { Map } from '../../map/map';
import { columnLetters } from '../column-letters';
import type { TabuloTileLayer } from '../sheet-layer';

/** Tells screen readers where the cell cursor is and what is there. All they could find in the page is a picture. */
export function speakOfCells(map: Map, layer: TabuloTileLayer): void {
  const { signal } = layer.ended;
  let address = '';
  let spokenSheet: string | undefined;
  let spokenCells = '';
  let spokenRange = '';

  const describe = (): string => {
    // What one types is read out by itself.
    if (!address || layer.insertMode) return '';
    const sheet = layer._partNames[layer._selectedPart];
    const newSheet = sheet === spokenSheet ? undefined : sheet;
    spokenSheet = sheet;
    const isNewRange = address.includes(':') && address !== spokenRange;
    spokenRange = address;
    const { x, y } = layer._cellCursorXY;
    const cell = address.includes(':') ? `${columnLetters(x + 1)}${y + 1}` : address;
    const cells = isNewRange
      ? [_('%text% selected').replace('%text%', () => address), results()]
      : // Enter and Tab go from cell to cell within a range.
        [cell, layer._lastFormula, layer.cells.inputHelp.text];
    const text = [newSheet, ...cells].filter(Boolean).join(', ');
    // The core tells it again when something else has changed.
    if (text === spokenCells) return '';
    spokenCells = text;
    return text;
  };
  map.on(
    'celladdress',
    (event) => {
      ({ address } = event);
      announceAtRest(describe);
    },
    signal,
  );
  // Somebody else may have changed it, or the user has taken back what they wrote.
  map.on('cellformula', () => announceAtRest(describe), signal);
}

/** Such as the sum of what is selected. The status bar has it in the user's language. */
function results(): string {
  return document.getElementById('StateTableCell')?.textContent ?? '';
}
