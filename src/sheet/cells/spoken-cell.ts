import { announceAtRest } from '../../kit/announce';
import type { DocumentMap } from '../../map/map';
import { columnLetters } from '../../base/cell-address';
import type { SheetLayer } from '../sheet-layer';

/** Tells screen readers where the cell cursor is and what is there. All they could find in the page is a picture. */
export function speakOfCells(map: DocumentMap, layer: SheetLayer): void {
  const { signal } = layer.ended;
  let address = '';
  let spokenSheet: string | undefined;
  /** What the core says of the selection, such as its sum. */
  let selectionState = '';
  let spokenCells = '';
  let spokenPlace = '';
  let spokenRange = '';
  let isRangeSpoken = false;
  let lastHelp = '';
  /** The input help of the cell before this one. */
  let helpBefore = '';

  const describe = (): string => {
    if (layer.isWriting) return describeWriting();
    if (!address) return '';
    const sheet = layer.sheetNames[layer.selectedPart];
    const newSheet = sheet === spokenSheet ? undefined : sheet;
    spokenSheet = sheet;
    const { x, y } = layer.cells.cursor.cell;
    const cell = address.includes(':') ? `${columnLetters(x + 1)}${y + 1}` : address;
    const { text: help } = layer.cells.inputHelp;
    const place = `${cell} ${address}`;
    if (place !== spokenPlace) {
      // Enter and Tab go from cell to cell within a range.
      isRangeSpoken = address.includes(':') && address !== spokenRange;
      spokenRange = address;
      helpBefore = lastHelp;
      spokenPlace = place;
    }
    lastHelp = help;
    // Neighbours often have the same help, which is read out once.
    const newHelp = help === helpBefore ? '' : help;
    const cells = isRangeSpoken
      ? [_('%text% selected').replace('%text%', () => address), results()]
      : [
          cell,
          layer.lastFormula,
          resultOf(layer.lastFormula, selectionState),
          newHelp,
          map.comments?.nameInCell,
        ];
    const text = cells.filter(Boolean).join(', ');
    // The core tells it again when something else has changed.
    if (text === spokenCells && !newSheet) return '';
    spokenCells = text;
    return newSheet ? `${newSheet}, ${text}` : text;
  };
  /** What one types is read out by itself, but not the text of the cell around it. */
  const describeWriting = (): string => {
    const { lastFormula = '' } = layer;
    return map.textInput.typed.startsWith(lastFormula) ? '' : lastFormula;
  };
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
  // The core tells results last.
  map.on(
    'commandstatechanged',
    ({ commandName, state }) => {
      if (commandName !== '.vyn:StateTableCell') return;
      selectionState = state;
      announceAtRest(describe);
    },
    signal,
  );
}

/** Such as the sum of what is selected. The status bar has it in the user's language. */
function results(): string {
  return document.getElementById('StateTableCell')?.textContent ?? '';
}

/** What a formula comes to. The core tells it of numbers only, as the average of the one cell. */
function resultOf(formula: string | undefined, state: string): string | undefined {
  if (!formula?.startsWith('=')) return undefined;
  return /^(?:Average|Maximum|Minimum|Sum): ([^;]+)/.exec(state)?.[1];
}
