/*
 * Turns select elements into the boxes for font and font size. What the user picks goes out
 * through the map, and the state that the core tells comes back through `followState` and is
 * shown. Each setup first calls `renewHooks`, which ends the listeners of an earlier setup of the
 * same element.
 */
import { writeDecimal } from '../../base/translation';
import { attachSelectBox } from '../../kit/select-box';
import type { DocumentMap } from '../../map/map';
import { selectState } from './select-state';

const sizes = [
  6, 7, 8, 9, 10, 10.5, 11, 12, 13, 14, 15, 16, 18, 20, 22, 24, 26, 28, 32, 36, 40, 44, 48, 54, 60, 66, 72,
  80, 88, 96,
];

const toEntry = (text: string) => ({ value: text, text });

export function createFontBox(map: DocumentMap, select: HTMLSelectElement, until?: AbortSignal): void {
  const box = attachSelectBox(select, {
    placeholder: _('Font'),
    onSelect: (name) => {
      map.applyFont(name);
      map.focus();
    },
  });
  const showFont = (state: unknown): void => void selectState(map, box, String(state ?? ''));
  // Lists the fonts that the core has told, then shows the current one again. Before any have come
  // the list is empty, and the event below fills it later.
  const fill = (): void => {
    const fonts = map.getToolbarCommandValues('.vyn:CharFontName');
    const names = typeof fonts === 'object' && fonts ? Object.keys(fonts) : [];
    box.setEntries(names.filter(Boolean).map(toEntry));
    showFont(map.stateChangeHandler.getItemValue('.vyn:CharFontName'));
  };
  const signal = renewHooks(select, until);
  map.on(
    'updatetoolbarcommandvalues',
    ({ commandName }) => {
      if (commandName === '.vyn:CharFontName') fill();
    },
    signal,
  );
  followState(map, '.vyn:CharFontName', showFont, signal);
  fill();
}

export function createFontSizeBox(map: DocumentMap, select: HTMLSelectElement, until?: AbortSignal): void {
  const box = attachSelectBox(select, {
    placeholder: _('Font Size'),
    entries: sizes.map(String).map(toEntry),
    freeEntries: true,
    localise: writeDecimal,
    onSelect: (text) => {
      // Many write a decimal comma. What is no size at all leaves the text as it is.
      const size = Number(text.replace(',', '.'));
      // "10,5" becomes 10.5. "abc" gives NaN, which is not above 0, so it is dropped like "0" or
      // an empty text, and the box goes back to the size that the core told last.
      if (size > 0) {
        listWith(size);
        map.applyFontSize(String(size));
      }
      showSize(size > 0 ? size : map.stateChangeHandler.getItemValue('.vyn:FontHeight'));
      map.focus();
    },
  });
  /** Also lists a size that the core told or somebody typed. */
  const listWith = (size: number): void => {
    // Starts from `sizes` again, so just one extra size is listed: 17 comes between 16 and 18, and
    // is gone once 19 is listed. The set drops a size that is there already.
    const listed = [...new Set([...sizes, size])].toSorted((one, other) => one - other);
    box.setEntries(listed.map(String).map(toEntry));
  };
  const showSize = (state: unknown): void => {
    // 0 stands for several sizes at once.
    const size = state === '0' ? '' : String(state ?? '');
    const isListed = [...select.options].some(({ value }) => value === size);
    if (!isListed && Number(size) > 0) listWith(Number(size));
    selectState(map, box, size);
  };
  followState(map, '.vyn:FontHeight', showSize, renewHooks(select, until));
  showSize(map.stateChangeHandler.getItemValue('.vyn:FontHeight'));
}

/**
 * Calls `show` for each new state of this one command, and with the last known state when the
 * permission changes.
 */
function followState(
  map: DocumentMap,
  command: string,
  show: (state: unknown) => void,
  signal: AbortSignal,
): void {
  map.on(
    'commandstatechanged',
    ({ commandName, state }) => {
      if (commandName === command) show(state);
    },
    signal,
  );
  // The boxes are disabled for readers.
  map.on('updatepermission', () => show(map.stateChangeHandler.getItemValue(command)), signal);
}

const hooks = new WeakMap<HTMLSelectElement, AbortController>();

/** A box that is set up again listens once. */
function renewHooks(select: HTMLSelectElement, until?: AbortSignal): AbortSignal {
  // Without this, a second setup would leave the listeners of the first on the map, and both would
  // answer. The weak map keeps no select element alive.
  hooks.get(select)?.abort();
  const own = new AbortController();
  hooks.set(select, own);
  // Whichever aborts first ends the listeners: a new setup or the caller.
  return until ? AbortSignal.any([own.signal, until]) : own.signal;
}
