/*
 * Describes the items of the status bar as plain data, from which the bar is built elsewhere.
 * There are two sets: getFixedItems gives those needed from the start, and getStatusItems those
 * that depend on the kind of document. The fields for the second set are real elements that carry
 * the item's id, so that texts can later be written into them by that id. The zoom names are
 * shared with whoever shows the current level.
 */
import type { DocumentType } from '../../document/document-layer';
import type { BarItem, BarMenuEntry } from '../../kit/toolbar';

/** The names of the zoom levels, from 1 on. They are rounded, as people know them. */
export const zoomNames = [20, 25, 30, 35, 40, 50, 60, 70, 85, 100, 120, 150, 175, 200, 235, 280, 335, 400];

/**
 * These two let the items below say "disabled" or "hidden" in short.
 */
const disabled = true;
const hidden = true;

/** Field and buttons that every document has. The fields of the document's kind come in between, before "left". */
// prettier-ignore
export function getFixedItems(searchField: HTMLElement, userList: () => HTMLElement): BarItem[] {
  const zoomItems: BarItem[] = [
    { type: 'break', id: 'prevnextbreak' },
    { type: 'button', id: 'zoomreset', img: 'zoomreset', hint: _('Reset zoom') },
    { type: 'button', id: 'zoomout', img: 'zoomout', hint: _VYN('.vyn:ZoomMinus') },
    { type: 'menu-radio', id: 'zoom', text: '100', selected: 'zoom100', items: listZoomLevels() },
    { type: 'button', id: 'zoomin', img: 'zoomin', hint: _VYN('.vyn:ZoomPlus') },
  ];
  // The search buttons start disabled and the one to cancel starts hidden, as nothing has been
  // searched for yet. "left" and "right" start without content, and "left" also marks where the
  // document's fields are inserted.
  return [
    { type: 'html', id: 'search', html: searchField },
    { type: 'button', id: 'cancelsearch', img: 'cancel', hint: _('Cancel the search'), hidden },
    { type: 'button', id: 'searchprev', img: 'prev', hint: _VYN('.vyn:UpSearch'), disabled },
    { type: 'button', id: 'searchnext', img: 'next', hint: _VYN('.vyn:DownSearch'), disabled },
    { type: 'html', id: 'left' },
    { type: 'html', id: 'right' },
    { type: 'drop', id: 'userlist', img: 'users', hint: _('Users'), html: userList, hidden },
    { type: 'break', id: 'userlistbreak', hidden },
    { type: 'button', id: 'prev', img: 'prev', hint: _VYN('.vyn:PageUp', 'text') },
    { type: 'button', id: 'next', img: 'next', hint: _VYN('.vyn:PageDown', 'text') },
    // Fingers zoom by themselves.
    ...(mode.isTablet() ? zoomItems.slice(0, 1) : zoomItems),
  ];
}

function listZoomLevels(): BarMenuEntry[] {
  // Item "zoom100" stands at index 9 and so carries scale 10, the level that a click hands to the
  // map.
  return zoomNames.map((name, index) => ({ id: `zoom${name}`, text: String(name), scale: index + 1 }));
}

/**
 * What the core tells of the document, in the order of the bar. Tablets have no room for what ends in "-". A field that is
 * empty takes the line behind it away.
 */
const fieldsOfDocument: Record<DocumentType, string> = {
  text:
    'break1 StatePageNumber break2 StateWordCount- break5- InsertMode- break6- StatusSelectionMode- break7- ' +
    'LanguageStatus break8 PermissionMode-',
  spreadsheet:
    'break1 StatusDocPos break2 RowColSelCount break3 InsertMode- break4- LanguageStatus break5 ' +
    'StatusSelectionMode- break8- StateTableCell- StateTableCellMenu- break9- PermissionMode-',
  presentation: 'break1 PageStatus break2 LanguageStatus break8 PermissionMode-',
  drawing: 'break1 PageStatus break2 LanguageStatus break8 PermissionMode-',
};

export function getStatusItems(docType: DocumentType): BarItem[] {
  // The entries are split at single blanks, so each piece of a text that is joined by "+" needs a
  // blank at its end.
  return fieldsOfDocument[docType].split(' ').map((entry) => {
    const id = entry.replace('-', '');
    // "StateWordCount-" becomes the id "StateWordCount" with tablet set to false. Without the
    // hyphen tablet stays undefined, which rules nothing out. The id is set here for all, since
    // createItem leaves it off.
    return { ...createItem(id, docType), id, tablet: entry.endsWith('-') ? false : undefined };
  });
}

function createItem(id: string, docType: DocumentType): BarItem {
  if (id.startsWith('break')) return { type: 'break' };
  // The list starts empty, because the languages have to come from the core first.
  if (id === 'LanguageStatus') return { type: 'menu-radio', hint: _('Language'), items: [] };
  if (id === 'StateTableCellMenu')
    return {
      type: 'menu-check',
      img: 'autosum',
      hint: _('Choice of functions'),
      selected: ['2', '512'],
      items: listFunctions(),
    };
  // Everything without a special case above is a field that only shows text.
  return { type: 'html', html: createField(id, docType) };
}

function createField(id: string, docType: DocumentType): HTMLElement {
  const hints: Record<string, string> = {
    StatusDocPos: _('Number of Sheets'),
    RowColSelCount: _('Selected range of cells'),
    InsertMode: _('Entering text mode'),
    StatusSelectionMode: _('Selection Mode'),
    StateTableCell: _('Choice of functions'),
    StatePageNumber: _('Number of Pages'),
    StateWordCount: _('Word Counter'),
    PageStatus: docType === 'presentation' ? _('Number of Slides') : _('Number of Pages'),
    PermissionMode: _('Permission Mode'),
  };
  const field = document.createElement('div');
  // The same id as the item's; the status texts find their element by it.
  field.id = id;
  field.className = 'mivo-font';
  // An id without a hint gets an empty title rather than the word "undefined".
  field.title = hints[id] ?? '';
  return field;
}

/** The core adds up the ids of those that it is to show. */
function listFunctions(): BarMenuEntry[] {
  // Each id is a power of two, so a sum tells exactly which functions are in it: 514 can only be 2
  // and 512, average and sum, the two ticked at the start. A new entry needs a power of its own.
  // The order here is that of the menu, not of the numbers.
  return [
    { id: '2', text: _('Average') },
    { id: '8', text: _('CountA') },
    { id: '4', text: _('Count') },
    { id: '16', text: _('Maximum') },
    { id: '32', text: _('Minimum') },
    { id: '512', text: _('Sum') },
    { id: '8192', text: _('Selection count') },
    { id: '1', text: _('None', 'function') },
  ];
}
