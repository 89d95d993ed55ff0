import { announceAtRest } from '../../kit/announce';
import { bars, type Bar } from '../../kit/toolbar';
import { keyCodes } from '../../map/browser-keys';
import type { MapEvents } from '../../map/events';
import type { DocumentMap } from '../../map/map';

const notFoundMs = 800;
let notFoundTimer: ReturnType<typeof setTimeout> | undefined;

/** With its label. */
export function createSearchField(size: number): { group: HTMLElement; field: HTMLInputElement } {
  const group = document.createElement('div');
  group.className = 'mivo-font';
  const label = document.createElement('label');
  label.className = 'visually-hidden';
  label.htmlFor = 'search-input';
  label.textContent = _('Search');
  const field = document.createElement('input');
  field.id = 'search-input';
  field.type = 'text';
  field.size = size;
  field.placeholder = _('Search');
  group.append(label, field);
  return { group, field };
}

/** The field stands in the status bar; phones have a bar of its own for it. */
export function setupSearchInput(map: DocumentMap, field: HTMLInputElement): void {
  field.addEventListener('input', () => {
    updateSearchButtons(field);
    markFailure(field, false);
    if (map.docLayer?.docType !== 'text') return;
    // The match grows with the text, and only moves on where it does not fit any more.
    if (field.value) map.search(field.value, { isGrowing: true });
    else map.resetSelection(true);
  });
  field.addEventListener('keydown', (event) => onSearchKeyDown(map, event, field));
  field.addEventListener('focus', () => {
    // Who is back from another window is still searching.
    if (!map.isSearching()) void map.docLayer?.searchResults.start.note();
    map.fire('searchstart');
    updateSearchButtons(field);
  });
  field.addEventListener('blur', ({ relatedTarget }) => {
    // The keyboard may be on its way to the buttons, or with the user in another window.
    if (!relatedTarget && document.activeElement !== field) map.onGotFocus();
  });
}

function onSearchKeyDown(map: DocumentMap, event: KeyboardEvent, field: HTMLInputElement): void {
  if (event.isComposing) return;
  const { keyCode } = event;
  const isWithControl = event.ctrlKey || event.metaKey;
  if (keyCode === keyCodes.enter || keyCode === keyCodes.F3 || (isWithControl && keyCode === keyCodes.G))
    map.search(field.value, { isBackward: event.shiftKey });
  else if (isWithControl && keyCode === keyCodes.F) field.select();
  else if (keyCode === keyCodes.ESCAPE) cancelSearch(map);
  else return;
  event.preventDefault();
}

function updateSearchButtons(field: HTMLInputElement): void {
  const isEmpty = field.value === '';
  for (const id of ['searchprev', 'searchnext']) searchBar()?.set(id, { disabled: isEmpty });
  searchBar()?.set('cancelsearch', { hidden: isEmpty });
}

function searchBar(): Bar | undefined {
  return bars.get(mode.isMobile() ? 'searchbar' : 'actionbar');
}

function searchField(): HTMLInputElement | null {
  return document.querySelector<HTMLInputElement>('#search-input');
}

/** What the buttons beside the field do; false for any other id. */
export function runSearchButton(map: DocumentMap, id: string): boolean {
  const field = searchField();
  if (id === 'searchprev') map.search(field?.value ?? '', { isBackward: true });
  else if (id === 'searchnext') map.search(field?.value ?? '');
  else if (id === 'cancelsearch') cancelSearch(map);
  else return false;
  return true;
}

export function cancelSearch(map: DocumentMap): void {
  map.resetSelection();
  const field = searchField();
  if (field) {
    field.value = '';
    updateSearchButtons(field);
    markFailure(field, false);
  }
  if (mode.isMobile()) field?.focus();
  else field?.blur();
  map.onGotFocus();
}

export function focusSearchField(): void {
  searchField()?.focus();
  searchField()?.select();
}

/** The core has searched, perhaps in vain. */
export function onSearch(map: DocumentMap, { count, originalPhrase }: MapEvents['search']): void {
  const field = searchField();
  // The answer to the text as it is now is yet to come, or nobody has asked for it.
  const isOutdated = document.activeElement === field && field?.value.trim() !== originalPhrase.trim();
  if (map.docLayer?.searchResults.requests.isAnyPending || isOutdated) return;
  if (field) markFailure(field, count === 0 && field.value !== '');
  if (count > 0) {
    if (field) updateSearchButtons(field);
    return;
  }
  announceAtRest(() => _('No results'));
  flash(['search-input', 'findthis'].flatMap((id) => document.getElementById(id) ?? []));
  searchBar()?.disable('searchprev', 'searchnext');
  map.resetSelection();
}

/** Stays until the text is another one or is found. */
function markFailure(field: HTMLInputElement, hasFailed: boolean): void {
  field.ariaInvalid = hasFailed ? 'true' : null;
  field.ariaDescription = hasFailed ? _('No results') : null;
  if (!hasFailed) field.classList.remove('search-not-found');
}

function flash(elements: HTMLElement[]): void {
  for (const element of elements) element.classList.add('search-not-found');
  clearTimeout(notFoundTimer);
  notFoundTimer = setTimeout(() => {
    for (const element of elements) element.classList.remove('search-not-found');
  }, notFoundMs);
}
