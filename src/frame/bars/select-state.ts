import type { SelectBox } from '../../kit/select-box';
import type { DocumentMap } from '../../map/map';

/**
 * Shows what the core reports, in capitals or not. The core knows fonts, sizes and styles that were not on its list, and
 * they become entries. Returns the entry's value.
 */
export function selectState(map: DocumentMap, box: SelectBox, state: string): string {
  const { select } = box;
  const isOff = state === 'disabled';
  select.disabled = isOff || !map.isPermissionEdit();
  const wanted = isOff ? '' : state.toLowerCase();
  const known = [...select.options].findLast(({ value }) => value.toLowerCase() === wanted);
  if (!known && wanted) select.append(new Option(state, state));
  const value = known?.value ?? (isOff ? '' : state);
  box.setValue(value);
  return value;
}
