import { createCellGrid, type GridCell } from './cell-grid';
import { grays, hues, nameColour } from './colour-names';
import { closeOverlay, isOverlayOpen, openOverlay, showNote } from './overlay';
import { loadColours, saveColours } from './saved-colours';

export interface PaletteOptions {
  /** The current colour, which is marked. */
  color?: string;
  /** Offers to choose no colour. */
  transparent?: boolean;
}

/** Colours here are six capital digits, or "" for none. */
let custom: string[] | undefined;
let recent: string[] | undefined;

/**
 * Opens a palette at an element. The callback runs once, when the palette closes: with six hexadecimal digits, with ""
 * for no colour, or with nothing when none was picked. A colour in place of the options also offers no colour.
 */
export function colorPalettePopup(
  anchor: Element,
  options: PaletteOptions | string,
  callback: (color?: string) => void,
): void {
  const { color, transparent = false } =
    typeof options === 'string' ? { color: options, transparent: true } : options;
  const content = document.createElement('div');
  content.className = 'colour-palette';
  let picked: string | undefined;
  const pick = (digits: string): void => {
    picked = digits;
    recent = moveToFront(loadRecent(), digits);
    saveColours('recentColor', recent);
    closeOverlay();
  };
  fill(content, { color: color?.toUpperCase(), transparent, pick });
  openOverlay(anchor, content, { label: _('Colors'), onHide: () => callback(picked) });
}

interface Content {
  color: string | undefined;
  transparent: boolean;
  pick(digits: string): void;
}

function fill(content: HTMLElement, options: Content): void {
  const { color, transparent, pick } = options;
  const cellFor = (digits: string): GridCell => ({
    name: nameColour(digits),
    color: digits && `#${digits}`,
    checked: digits === color,
  });
  const createGrid = (label: string, rows: string[][]): HTMLElement => {
    const cells = rows.map((row) => row.map(cellFor));
    const digitsOf = new Map(cells.flat().map((cell, index) => [cell, rows.flat()[index]!]));
    return createCellGrid({ label, rows: cells, onChoose: (cell) => pick(digitsOf.get(cell)!) });
  };

  // No colour takes the room of the second gray.
  const firstRow = transparent ? [...grays.filter((gray) => gray !== '555555'), ''] : grays;
  const typed = document.createElement('div');
  typed.className = 'colour-typed';
  const input = createInput((digits) => {
    custom = moveToFront(loadCustom(), digits);
    saveColours('customColor', custom);
    fill(content, options);
    content.querySelector('input')?.focus();
  });
  typed.append(input, createGrid(_('Custom colors'), [loadCustom().slice(0, 4)]));
  const heading = document.createElement('div');
  heading.className = 'colour-heading';
  heading.textContent = _('Recent');
  const palette = createGrid(_('Colors'), [firstRow, ...hues]);
  if (transparent) palette.querySelector('.col:last-child')?.classList.add('no-color');
  content.replaceChildren(palette, typed, heading, createGrid(_('Recent'), [loadRecent().slice(0, 8)]));
}

/** What is typed becomes a cell, which one can then pick. */
function createInput(onColour: (digits: string) => void): HTMLInputElement {
  const input = document.createElement('input');
  input.type = 'text';
  input.placeholder = '#FFF000';
  input.ariaLabel = _('Custom color');
  input.dir = 'ltr';
  input.maxLength = 7;
  input.spellcheck = false;
  input.addEventListener('input', () => {
    const digits = input.value.replaceAll(/[^\da-f]/gi, '').slice(0, 6);
    input.value = digits && `#${digits}`;
  });
  input.addEventListener('change', () => {
    const digits = input.value.slice(1).toUpperCase();
    if (digits.length === 6) onColour(digits);
    else if (isOverlayOpen()) showNote(input, _('Invalid color.'));
  });
  return input;
}

function moveToFront(colours: string[], digits: string): string[] {
  return [digits, ...colours.filter((other) => other !== digits)];
}

function loadCustom(): string[] {
  return (custom ??= loadColours('customColor') ?? Array<string>(5).fill('F2F2F2'));
}

function loadRecent(): string[] {
  return (recent ??= loadColours('recentColor') ?? Array<string>(8).fill('F2F2F2'));
}
