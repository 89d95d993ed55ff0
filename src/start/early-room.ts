import type { Rectangle } from '../base/geometry';
import type { DocumentType } from '../document/document-layer';
import type { Permission } from '../frame/permissions';
import { startingFormatOf } from '../frame/read-only-formats';
import { chosenMode, readSetting, type ModeName } from '../frame/saved-state';
import { isSidebarExpected } from '../frame/sidebar-expected';
import { askedPermission } from './asked-permission';

/** The styles call a bar so, and tell how much room it takes besides the line at its edge. */
type Bar =
  | 'menu-bar'
  | 'toolbar'
  | 'toolbar-in-tabs'
  | 'formula-bar'
  | 'ruler'
  | 'sheet-tabs'
  | 'status-bar'
  | 'slide-strip'
  | 'sidebar';

const toolbars: Record<ModeName, Partial<Record<Permission, Bar>>> = {
  classic: { edit: 'toolbar', view: 'toolbar' },
  folibar: { edit: 'toolbar-in-tabs' },
};

/**
 * Where in the window the document will be seen, in CSS pixels. On phones and tablets, only the width is right: bars come
 * and go there, and what is below them is what one sees next.
 */
export function findRoom(type: DocumentType, permission: Permission, fileName: string): Rectangle {
  const isSlides = type === 'presentation' || type === 'drawing';
  const before: Bar[] = isSlides && !mode.isMobile() ? ['slide-strip'] : [];
  const after: Bar[] = isSidebarExpected(type, permission, fileName) ? ['sidebar'] : [];
  const above: Bar[] = [];
  const below: Bar[] = [];
  if (mode.isDesktop()) {
    const isReadFirst = permission === 'edit' && startingFormatOf(fileName) !== undefined;
    const startingPermission = isReadFirst ? 'readonly' : permission;
    const toolbar = toolbars[chosenMode()][startingPermission];
    const isSheet = type === 'spreadsheet';
    above.push('menu-bar');
    if (toolbar) above.push(toolbar);
    if (isSheet && startingPermission !== 'readonly') above.push('formula-bar');
    if (type === 'text' && askedPermission() === 'edit' && readSetting(type, 'ShowRuler', true))
      above.push('ruler');
    below.push('status-bar');
    if (isSheet) below.push('sheet-tabs');
  }
  return measureRoom([above, below], [before, after]);
}

/** An empty element that ends where these bars will begin. */
function measureRoom(block: Bar[][], inline: Bar[][]): Rectangle {
  const sizesOf = (sides: Bar[][]): string =>
    sides.map((bars) => `calc(0px ${bars.map((bar) => `+ var(--${bar}) + 1px`).join(' ')})`).join(' ');
  const room = document.createElement('div');
  room.className = 'early-room';
  room.style.cssText = `position: fixed; inset-block: ${sizesOf(block)}; inset-inline: ${sizesOf(inline)}`;
  document.body.append(room);
  const { x, y, width, height } = room.getBoundingClientRect();
  room.remove();
  return [x, y, width, height];
}
