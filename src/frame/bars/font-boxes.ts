import { attachSelectBox, type SelectBox } from '../../kit/select-box';
import type { Map as DocumentMap } from '../../map/map';
import { selectState } from './select-state';

const sizes = [
  6, 7, 8, 9, 10, 10.5, 11, 12, 13, 14, 15, 16, 18, 20, 22, 24, 26, 28, 32, 36, 40, 44, 48, 54, 60, 66, 72,
  80, 88, 96,
];

const toEntry = (value: string | number) => ({ value: String(value), text: String(value) });

export function createFontBox(map: DocumentMap, select: HTMLSelectElement, until?: AbortSignal): void {
  const box = attachSelectBox(select, {
    placeholder: _('Font'),
    onSelect: (name) => {
      map.applyFont(name);
      map.focus();
    },
  });
  const showFont = (state: unknown): void => void selectState(map, box, String(state ?? ''));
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
    entries: sizes.map(toEntry),
    freeEntries: true,
    onSelect: (text) => {
      // Many write a decimal comma. What is no size at all leaves the text as it is.
      const size = Number(text.replace(',', '.'));
      if (size > 0) map.applyFontSize(String(size));
      else showSize(map.stateChangeHandler.getItemValue('.vyn:FontHeight'));
      map.focus();
    },
  });
  const showSize = (state: unknown): void => {
    // 0 stands for several sizes at once.
    selectState(map, box, state === '0' ? '' : String(state ?? ''));
    keepInOrder(box);
  };
  followState(map, '.vyn:FontHeight', showSize, renewHooks(select, until));
  showSize(map.stateChangeHandler.getItemValue('.vyn:FontHeight'));
}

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
}

const hooks = new WeakMap<HTMLSelectElement, AbortController>();

/** A box that is set up again listens once. */
function renewHooks(select: HTMLSelectElement, until?: AbortSignal): AbortSignal {
  hooks.get(select)?.abort();
  const own = new AbortController();
  hooks.set(select, own);
  return until ? AbortSignal.any([own.signal, until]) : own.signal;
}

/** Sizes that were typed, or that the core told, come last at first. */
function keepInOrder({ select }: SelectBox): void {
  const last = select.options[select.options.length - 1];
  const next = [...select.options].find(({ value }) => Number(value) > Number(last?.value));
  if (last && next) next.before(last);
}
