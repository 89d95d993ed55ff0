import type { DocumentMap } from '../map/map';
import { isActionAvailable } from '../frame/page-actions';
import type { MenuDefinition } from './menu-definition';

const notForReaders = new Set(['last-mod', 'save', 'runmacro', 'pagesetup', 'watermark']);
const commentActions = new Set(['insertcomment', 'savecomments']);

/** Entries that depend on the page, its address or the host, by id: they are left out when it says no. */
const conditions: Record<string, (map: DocumentMap) => unknown> = {
  // Phones have no bar for it.
  signdocument: () => !mode.isMobile() && document.getElementById('document-signing-bar'),
  savecomments: (map) => !map.isPermissionEdit(),
  runmacro: () => globalThis.enableMacrosExecution !== 'false',
  closedocument: () => Params.closeButtonEnabled,
  print: ({ wopi }) => !wopi.HidePrintOption,
  save: ({ wopi }) => !wopi.HideSaveOption,
  saveas: ({ wopi }) => !wopi.UserCanNotWriteRelative,
  shareas: ({ wopi }) => wopi.EnableShare,
  ShareAs: ({ wopi }) => wopi.EnableShare,
  insertgraphicremote: ({ wopi }) => wopi.EnableInsertRemoteImage,
  changesmenu: ({ wopi }) => !wopi.HideChangeTrackingControls,
};

/** Whether there is an entry at all, or a tool in its place. The submenus that readers keep are given by their ids. */
export function isVisible(
  map: DocumentMap,
  definition: MenuDefinition,
  readonlyMenus: readonly string[] = [],
): boolean {
  const { id = '', type, name = '' } = definition;
  if (globalThis.ThisIsTheiOSApp && definition.iosapp === false) return false;
  if (map.isPermissionReadOnly()) {
    if (type === 'menu' && !readonlyMenus.includes(id)) return false;
    if (notForReaders.has(id)) return false;
    if (commentActions.has(id) && !map.isPermissionEditForComments()) return false;
  }
  if (Object.hasOwn(conditions, id) && !conditions[id]!(map)) return false;
  // The host page may offer what we don't.
  if (id.startsWith('downloadas-')) map.docLayer?.registerExportFormat(name, id.slice('downloadas-'.length));
  if (/^(fullscreen-presentation|downloadas-)/.test(id) && map.wopi.HideExportOption) return false;
  return type !== 'action' || definition.vyn !== undefined || isActionAvailable(map, id);
}
