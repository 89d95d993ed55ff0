/**
 * A select element that one can search by typing. The native element stays in the page, hidden: it holds the entries,
 * the value and whether it is disabled. Change them there or here, as you like; after setting its `value`, let it
 * fire a "change".
 */

export type SelectEntry = { type?: undefined; value: string; text: string } | { type: 'separator' };

export interface SelectBoxOptions {
  /** Shown while nothing is selected, and names the box unless it has a label. */
  placeholder: string;
  entries?: SelectEntry[];
  /** Also takes what is typed and is no entry. */
  freeEntries?: boolean;
  /** The user chose. Values that are set by code are not reported. */
  onSelect?(value: string): void;
}

export interface SelectBox {
  readonly element: HTMLElement;
  readonly value: string;
  setEntries(entries: SelectEntry[]): void;
  /** A value without an entry selects nothing. */
  setValue(value: string): void;
  enable(): void;
  disable(): void;
  /** Gives the native element back. */
  detach(): void;
}

/** Attached again, the box is rebuilt with the new options. */
export function attachSelectBox(select: HTMLSelectElement, options: SelectBoxOptions): SelectBox {
  throw new Error(`To come: ${select.id} ${options.placeholder}`);
}
