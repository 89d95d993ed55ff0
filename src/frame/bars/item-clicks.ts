import type { BarClick } from '../../kit/toolbar';
import type { Map as DocumentMap } from '../../map/map';
import { getColorPickerData, isColourItem, onColorPick } from './colours';
import { runItemCommand } from './item-commands';

/** Who clicks these goes on clicking, or opens a panel that takes the keyboard itself. */
const leavesFocus = new Set(['zoomin', 'zoomout', 'mobile_wizard', 'insertion_mobile_wizard']);

/** What items and entries do that run no office command, by id. */
const actions = new Map<string, (map: DocumentMap) => void>([
  ['print', (map) => map.print()],
  ['save', save],
  ['repair', () => app.socket?.sendMessage('commandvalues command=.vyn:DocumentRepair')],
  ['showsearchbar', showSearchBar],
  ['presentation', startSlideShow],
  ['fullscreen-presentation', startSlideShow],
  ['insertannotation', (map) => map.insertComment()],
  ['insertgraphic', choosePicture],
  ['localgraphic', choosePicture],
  ['remotegraphic', (map) => map.fire('postMessage', { msgId: 'UI_InsertGraphic' })],
  ['fontcolor', (map) => showColourPanel(map, 'fontcolor')],
  ['backcolor', (map) => showColourPanel(map, 'backcolor')],
  ['fold', (map) => map.uiManager?.toggleMenubar()],
  ['hamburger-tablet', (map) => map.uiManager?.toggleMenubar()],
  ['close', (map) => map.uiManager?.enterReadonlyOrClose()],
  ['closemobile', (map) => map.uiManager?.enterReadonlyOrClose()],
  ['link', (map) => map.showHyperlinkDialog()],
  ['languagecode', (map) => map.fire('languagedialog')],
]);

/** Answers every click in the main bar. */
export function onClick(map: DocumentMap, { target, item, subItem, color }: BarClick): void {
  const clicked = subItem ?? item;
  const id = clicked.id ?? '';
  if (!globalThis.ThisIsTheiOSApp && !leavesFocus.has(target)) map.focus(map.canAcceptKeyboardInput());
  if (clicked.disabled) return;
  if (clicked.postmessage && clicked === item && item.type === 'button')
    map.fire('postMessage', { msgId: 'Clicked_Button', args: { Id: id } });
  else if (clicked.vyn) {
    if (id !== 'save' || mayPageSave(map)) runItemCommand(map, clicked);
  } else if (color !== undefined && isColourItem(id)) onColorPick(map, id, color);
  else actions.get(id)?.(map);
}

/** Tells the host page, which may save by itself. */
function mayPageSave(map: DocumentMap): boolean {
  map.fire('postMessage', { msgId: 'UI_Save', args: { source: 'toolbar' } });
  return !map._disableDefaultAction['UI_Save'];
}

function save(map: DocumentMap): void {
  if (!map.isPermissionReadOnly() && mayPageSave(map)) map.save(false, false);
}

function startSlideShow(map: DocumentMap): void {
  if (map._docLayer?._docType === 'presentation') map.fire('fullscreen');
}

function choosePicture(): void {
  document.getElementById('insertgraphic')?.click();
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
  document.getElementById('search-input')?.focus();
}

/** Elsewhere, the item itself opens a palette. */
function showColourPanel(map: DocumentMap, id: 'fontcolor' | 'backcolor'): void {
  if (mode.isMobile()) map.fire('mobilewizard', { data: getColorPickerData(map, id) });
}

export function onClose(map: DocumentMap): void {
  if (ThisIsAMobileApp) {
    postMobileMessage('BYE');
    return;
  }
  const EverModified = map._everModified;
  map.fire('postMessage', { msgId: 'close', args: { EverModified, Deprecated: true } });
  map.fire('postMessage', { msgId: 'UI_Close', args: { EverModified } });
  if (!map._disableDefaultAction['UI_Close']) map.remove();
}
