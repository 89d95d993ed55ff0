import { addressOf } from '../../base/cell-address';
import { announceAtRest } from '../../kit/announce';
import type { DocumentMap } from '../../map/map';
import type { SheetLayer } from '../sheet-layer';

/** What was read out, and where. */
interface Spoken {
  sheet?: string | undefined;
  /** Of all that was selected, such as "B2:C4", and of the cell with the cursor. */
  address?: string;
  cell?: string;
  help?: string;
  text?: string;
}

/** Tells screen readers where the cell cursor is and what is there. All they could find in the page is a picture. */
export function speakOfCells(map: DocumentMap, layer: SheetLayer): void {
  let address = '';
  let last: Spoken = {};
  /** What was read out last in the cell before this one. */
  let before: Spoken = {};

  const describe = (): string => {
    if (layer.isWriting) return describeWriting();
    if (!address) return '';
    const isRange = address.includes(':');
    const { x, y } = layer.cells.cursor.cell;
    const cell = isRange ? addressOf({ x, y }) : address;
    if (cell !== last.cell || address !== last.address) before = last;
    const { text: help } = layer.cells.inputHelp;
    // Enter and Tab go from cell to cell within a range.
    const said =
      isRange && address !== before.address
        ? [_('%text% selected').replace('%text%', () => address), shownResults()]
        : // Neighbours often have the same help.
          [
            cell,
            layer.lastFormula,
            resultOfFormula(),
            help !== before.help && help,
            map.comments?.nameInCell,
          ];
    const text = said.filter(Boolean).join(', ');
    const sheet = layer.sheetNames[layer.selectedPart];
    const { sheet: lastSheet, text: lastText } = last;
    last = { sheet, address, cell, help, text };
    if (sheet && sheet !== lastSheet) return `${sheet}, ${text}`;
    // The core tells it again when something else has changed.
    return text === lastText ? '' : text;
  };
  /** What one types is read out by itself, but not the text of the cell around it. */
  const describeWriting = (): string => {
    const { lastFormula = '' } = layer;
    return map.textInput.typed.startsWith(lastFormula) ? '' : lastFormula;
  };
  /** The core tells it of numbers only, as the average of the one cell. */
  const resultOfFormula = (): string | undefined => {
    if (!layer.lastFormula?.startsWith('=')) return undefined;
    const results = String(map.stateChangeHandler.getItemValue(resultsCommand));
    return /^(?:Average|Maximum|Minimum|Sum): ([^;]+)/.exec(results)?.[1];
  };

  const { signal } = layer.ended;
  map.on(
    'celladdress',
    (event) => {
      ({ address } = event);
      announceAtRest(describe);
    },
    signal,
  );
  // The content can change while the cursor stays: somebody else writes, or the user undoes.
  map.on('cellformula', () => announceAtRest(describe), signal);
  // They come last.
  map.on(
    'commandstatechanged',
    ({ commandName }) => commandName === resultsCommand && announceAtRest(describe),
    signal,
  );
}

/** Such as the sum of what is selected. */
const resultsCommand = '.vyn:StateTableCell';

/** The status bar has them in the user's language. */
function shownResults(): string {
  return document.getElementById('StateTableCell')?.textContent ?? '';
}
