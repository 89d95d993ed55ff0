import type { Rectangle } from '../base/geometry';
import type { DocumentType } from '../document/document-layer';
import type { Permission } from '../frame/permissions';
import { startingFormatOf } from '../frame/read-only-formats';
import { chosenMode, readSetting, type ModeName } from '../frame/saved-state';
import { isSidebarExpected } from '../frame/sidebar-expected';
import { askedPermission } from './asked-permission';
import type { FormFactor } from './environment';

// What will stand around the document when one first sees it, in CSS pixels.
const menuHeight = 49;
const toolHeights: Record<ModeName, Record<Permission, number>> = {
  classic: { edit: 37, view: 37, readonly: 0 },
  folibar: { edit: 77, view: 0, readonly: 0 },
};
const rulerHeight = 24;
const formulaBarHeight = 35;
const statusBarHeight = 35;
const sheetTabsHeight = 33;
const sidebarWidth = 300;
const slideStripWidth = 197;

/** There, the bars above and below the document count together. */
const touchBarHeights: Record<Exclude<FormFactor, 'desktop'>, Record<DocumentType, number>> = {
  tablet: { text: 102, spreadsheet: 151, presentation: 155, drawing: 155 },
  mobile: { text: 53, spreadsheet: 153, presentation: 114, drawing: 114 },
};

/** Where in the window the document will be seen, in CSS pixels. On phones and tablets, only the size is right. */
export function findRoom(type: DocumentType, permission: Permission, fileName: string): Rectangle {
  const isSlides = type === 'presentation' || type === 'drawing';
  const strip = isSlides && !mode.isMobile() ? slideStripWidth : 0;
  const sidebar = isSidebarExpected(type, permission, fileName) ? sidebarWidth : 0;
  const left = document.documentElement.dir === 'rtl' ? sidebar : strip;
  const width = innerWidth - strip - sidebar;
  if (deviceFormFactor !== 'desktop')
    return [left, 0, width, innerHeight - touchBarHeights[deviceFormFactor][type]];

  const isSheet = type === 'spreadsheet';
  const isReadFirst = permission === 'edit' && startingFormatOf(fileName) !== undefined;
  const startingPermission = isReadFirst ? 'readonly' : permission;
  const hasRuler =
    type === 'text' && askedPermission() === 'edit' && Boolean(readSetting(type, 'ShowRuler', true));
  const top =
    menuHeight +
    toolHeights[chosenMode()][startingPermission] +
    (hasRuler ? rulerHeight : 0) +
    (isSheet && startingPermission !== 'readonly' ? formulaBarHeight : 0);
  return [left, top, width, innerHeight - top - statusBarHeight - (isSheet ? sheetTabsHeight : 0)];
}
