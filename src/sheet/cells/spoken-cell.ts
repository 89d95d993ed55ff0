import { announceAtRest } from '../../kit/announce';
import type { Map } from '../../map/map';
import type { TabuloTileLayer } from '../sheet-layer';

/** Tells screen readers where the cell cursor is and what is there. All they could find in the page is a picture. */
export function speakOfCells(map: Map, layer: TabuloTileLayer): void {
  const { signal } = layer.ended;
  let address = '';
  let spokenSheet: string | undefined;

  const describe = (): string => {
    // What one types is read out by itself.
    if (!address || layer.insertMode) return '';
    const sheet = layer._partNames[layer._selectedPart];
    const newSheet = sheet === spokenSheet ? undefined : sheet;
    spokenSheet = sheet;
    const cells = address.includes(':')
      ? [_('%cells% selected').replace('%cells%', () => address), results()]
      : [address, layer._lastFormula, layer.cells.inputHelp.text];
    return [newSheet, ...cells].filter(Boolean).join(', ');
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
