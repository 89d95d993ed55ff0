/*
 * Builds the search bar of a phone and swaps it with the tools. showSearchBar hides the tools and
 * focuses the field; hide puts back whatever suits the permission. The field and the work of its
 * buttons come from search-field, so what is left here is the closing and the swapping. The
 * elements are looked up by id each time, and a missing one is passed over.
 */
import { bars, createBar, type BarClick } from '../../kit/toolbar';
import type { DocumentMap } from '../../map/map';
import type { Control } from '../frame-parts';
import { createSearchField, runSearchButton, setupSearchInput } from './search-field';
import { writeOn } from './write-on';

/** Takes the place of the tools while one searches on a phone. */
export class SearchBar implements Control {
  private map!: DocumentMap;

  onAdd(map: DocumentMap): void {
    this.map = map;
    const place = document.getElementById('toolbar-search');
    if (!place) return;
    const { group, field } = createSearchField(10);
    group.id = 'search-input-group';
    createBar(
      'searchbar',
      place,
      [
        { type: 'button', id: 'hidesearchbar', img: 'unfold', hint: _('Hide the search bar') },
        { type: 'html', id: 'search', html: group },
        { type: 'button', id: 'searchprev', img: 'prev', hint: _VYN('.vyn:UpSearch'), disabled: true },
        { type: 'button', id: 'searchnext', img: 'next', hint: _VYN('.vyn:DownSearch'), disabled: true },
        {
          type: 'button',
          id: 'cancelsearch',
          img: 'cancel',
          hint: _('Clear the search field'),
          hidden: true,
        },
      ],
      { label: _('Search'), hasScrollArrows: false, onClick: (event) => this.onClick(event) },
    );
    setupSearchInput(map, field);
    // When editing begins or ends, other bars take its place.
    map.on('updatepermission', () => this.hide());
  }

  private onClick({ target, item }: BarClick): void {
    const { map } = this;
    writeOn(map, target);
    if (item.disabled) return;
    // Every other button belongs to the search itself, and the bar stays open for it.
    if (target !== 'hidesearchbar') {
      runSearchButton(map, target);
      return;
    }
    this.hide();
    // The search is over, and one sees the caret again.
    map.onGotFocus();
  }

  private hide(): void {
    const { map } = this;
    const show = (id: string, isShown: boolean): void => {
      const element = document.getElementById(id);
      if (element) element.style.display = isShown ? '' : 'none';
    };
    show('toolbar-search', false);
    // Who edits gets the tools back. Who may edit but is not doing so gets the button that begins
    // it, and anyone else gets neither.
    if (map.isPermissionEdit()) show('toolbar-down', true);
    else if (docPermission === 'edit') show('mobile-edit-button', true);
    // The bars have changed the room left for the document, so the map has to measure itself
    // again.
    map.invalidateSize();
  }
}

/** False when it is not there. */
export function closeSearchBar(): boolean {
  const isShown = document.getElementById('toolbar-search')?.checkVisibility() ?? false;
  // Goes through the button, so that the map gets the focus back just as after a tap.
  if (isShown) bars.get('searchbar')?.click('hidesearchbar');
  return isShown;
}

/** Phones have no room for bar and field at once. */
export function showSearchBar(map: DocumentMap): void {
  const [bar, searchBar] = [
    document.getElementById('toolbar-down'),
    document.getElementById('toolbar-search'),
  ];
  if (bar) bar.style.display = 'none';
  if (searchBar) searchBar.style.display = '';
  map.invalidateSize();
  // Comes last, because a field inside a hidden element cannot take the focus.
  document.getElementById('search-input')?.focus();
}
