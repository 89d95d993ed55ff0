import { toggleFullScreen } from '../kit/full-screen';
import type { DocumentMap } from '../map/map';
import { mayPageSave } from '../map/save-and-leave';
import { askToDeletePage } from '../slides/delete-question';
import { showSearchBar } from './bars/search-bar';
import { createShapesPanel } from './bars/shape-grid';
import { openAddress } from './open-address';

/** What an entry, a button or a node of the phone's menu says of itself when it is chosen. */
export interface ActionItem {
  id: string;
  checked?: boolean;
  /** Where the user saves, for the host page. */
  source?: 'folibar' | 'toolbar';
}

interface ClientAction {
  run(map: DocumentMap, item: ActionItem): void;
  /** For what the page can't always do. Entries for the rest are left out. */
  isAvailable?(map: DocumentMap): unknown;
}

/** What the page carries out itself, by the ids of the entries. Menus, toolbars and the phone's panel share it. */
const actions: Record<string, ClientAction> = {
  // ---- File ---------------------------------------------------------------------------------------------------
  save: {
    run: (map, { source = 'filemenu' }) => {
      if (!map.isPermissionReadOnly()) save(map, source);
    },
  },
  savecomments: {
    run: (map) => {
      if (map.isPermissionEditForComments()) save(map);
    },
  },
  // The page around ours asks for the name.
  saveas: {
    run: (map) => map.openSaveAs(),
    isAvailable: (map) => map.listens('postMessage') && window.parent !== window,
  },
  shareas: { run: (map) => map.openShare() },
  ShareAs: { run: (map) => map.openShare() },
  print: { run: (map) => map.print() },
  'rev-history': { run: openRevisionHistory, isAvailable: () => Params.revHistoryEnabled },
  'Rev-History': { run: openRevisionHistory, isAvailable: () => Params.revHistoryEnabled },
  'last-mod': { run: openRevisionHistory },
  signdocument: { run: (map) => map.showSignDocument() },
  closedocument: { run: (map) => map.leave() },

  // ---- Edit ---------------------------------------------------------------------------------------------------
  repair: {
    run: () => app.socket?.sendMessage('commandvalues command=.vyn:DocumentRepair'),
  },
  searchdialog: { run: search },

  // ---- View ---------------------------------------------------------------------------------------------------
  fullscreen: { run: toggleFullScreen },
  zoomin: {
    run: (map) => {
      if (map.getZoom() < map.getMaxZoom()) map.zoomIn(1, { animate: true });
    },
  },
  zoomout: {
    run: (map) => {
      if (map.getZoom() > map.getMinZoom()) map.zoomOut(1, { animate: true });
    },
  },
  zoomreset: { run: (map) => map.setZoom(map.options.zoom) },
  toggleuimode: { run: toggleInterfaceMode },
  showruler: {
    run: (map) => map.uiManager.toggleRuler(),
    isAvailable: (map) => map.getDocType() === 'text',
  },
  showstatusbar: { run: (map) => map.uiManager.toggleStatusBar() },
  showresolved: {
    run: (map, { checked }) => map.showResolvedComments(!checked),
  },

  // ---- Insert -------------------------------------------------------------------------------------------------
  insertcomment: { run: (map) => map.insertComment() },
  insertgraphic: { run: () => fileField('insertgraphic')?.click() },
  insertgraphicremote: { run: (map) => map.fire('postMessage', { msgId: 'UI_InsertGraphic' }) },
  selectbackground: { run: () => fileField('selectbackground')?.click() },
  inserthyperlink: { run: (map) => map.showHyperlinkDialog() },
  inserttextbox: { run: (map) => map.sendVynCommand('.vyn:Text?CreateDirectly:bool=true') },
  insertshape: { run: showShapesPanel },
  pagesetup: { run: showPageSetup },

  // ---- Slides -------------------------------------------------------------------------------------------------
  'fullscreen-presentation': { run: (map) => startSlideShow(map), isAvailable: canShowSlides },
  'presentation-currentslide': {
    run: (map) => startSlideShow(map, map.getCurrentPartNumber()),
    isAvailable: canShowSlides,
  },
  insertpage: { run: (map) => map.insertPage() },
  duplicatepage: { run: (map) => map.duplicatePage() },
  deletepage: { run: (map) => askToDeletePage(map) },

  // ---- Help ---------------------------------------------------------------------------------------------------
  'online-help': { run: (map) => map.showHelp('online-help') },
  'keyboard-shortcuts': {
    run: (map) => map.showHelp('keyboard-shortcuts'),
  },
  forum: { run: () => openPage(globalThis.forumURL), isAvailable: () => globalThis.forumURL },
  'report-an-issue': {
    run: () => openPage(globalThis.issueTrackerURL),
    isAvailable: () => globalThis.issueTrackerURL,
  },
  latestupdates: { run: (map) => map.welcome?.showWelcomeDialog(), isAvailable: (map) => map.welcome },
  feedback: { run: (map) => map.feedback?.showFeedbackDialog(), isAvailable: (map) => map.feedback },
  about: {
    run: (map) => map.showQOAboutDialog(),
    isAvailable: () => document.getElementById('about-dialog'),
  },
};

const downloadPrefix = 'downloadas-';

/** Does nothing for ids that it doesn't know, as those of the host page's own entries. */
export function runAction(map: DocumentMap, item: ActionItem): void {
  if (item.id.startsWith(downloadPrefix)) download(map, item.id.slice(downloadPrefix.length));
  else if (Object.hasOwn(actions, item.id)) actions[item.id]!.run(map, item);
}

/** Whether the page can do it at all, whatever the document allows at the moment. */
export function isActionAvailable(map: DocumentMap, id: string): boolean {
  const isAvailable = Object.hasOwn(actions, id) ? actions[id]!.isAvailable : undefined;
  return !isAvailable || Boolean(isAvailable(map));
}

function save(map: DocumentMap, source?: string): void {
  if (mayPageSave(map, source)) map.save();
}

function download(map: DocumentMap, format: string): void {
  const name = map.wopi.BaseFileName.replace(/\.[^.]*$/, '') || 'document';
  map.downloadAs(`${name}.${format}`, format);
}

function openRevisionHistory(map: DocumentMap): void {
  if (Params.revHistoryEnabled) map.openRevisionHistory();
}

/** Readers search in the page's own field, and so does everybody where the core has no dialog for it. */
function search(map: DocumentMap): void {
  const hasDialog = map.stateChangeHandler.getItemValue('.vyn:SearchDialog') !== 'disabled';
  if (!map.isPermissionReadOnly() && hasDialog) {
    map.sendVynCommand('.vyn:SearchDialog');
    return;
  }
  document.getElementById('mobile-edit-button')?.style.setProperty('display', 'none');
  showSearchBar(map);
}

function toggleInterfaceMode({ uiManager }: DocumentMap): void {
  uiManager.onChangeUIMode({ mode: uiManager.shouldUseFolibarMode() ? 'classic' : 'folibar', force: true });
}

function canShowSlides(map: DocumentMap): boolean {
  return map.docLayer?.docType === 'presentation';
}

function startSlideShow(map: DocumentMap, startSlideNumber?: number): void {
  if (map.docLayer?.docType !== 'presentation') return;
  if (startSlideNumber === undefined) map.fire('fullscreen');
  else map.fire('fullscreen', { startSlideNumber });
}

/** Phones only. */
function showShapesPanel(map: DocumentMap): void {
  const grid = {
    id: '',
    type: 'htmlcontrol',
    enabled: true,
    content: createShapesPanel(map, 'insertshapes'),
  };
  map.fire('mobilewizard', {
    data: {
      id: 'insertshape',
      type: '',
      text: _('Insert Shape'),
      enabled: true,
      children: [grid],
    },
  });
}

/** Phones show the sidebar's panel at the bottom of the screen. */
function showPageSetup(map: DocumentMap): void {
  map.sendVynCommand('.vyn:SidebarShow');
  map.sendVynCommand('.vyn:QOKSidebarProselPage');
  map.fire('showwizardsidebar', { noRefresh: true });
  app.phonePanelShows = 'pageSetup';
}

/** Tools for it may have the same id. */
function fileField(id: string): HTMLInputElement | null {
  return document.querySelector<HTMLInputElement>(`input#${id}`);
}

function openPage(address = ''): void {
  openAddress(address, ['http:', 'https:']);
}
