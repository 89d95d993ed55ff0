import type { SelectBox } from '../../kit/select-box';

/**
 * Shows what the core reports, in capitals or not. The core knows fonts, sizes and styles that were not on its list, and
 * they become entries. Returns the entry's value.
 */
export function selectState(box: SelectBox, state: string): string {
  const { select } = box;
  const wanted = state.toLowerCase();
  const known = [...select.options].findLast(({ value }) => value.toLowerCase() === wanted);
  if (!known && state) select.append(new Option(state, state));
  const value = known?.value ?? state;
  box.setValue(value);
  return value;
}
