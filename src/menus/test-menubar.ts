/*
 * Sets up a real Menubar on a test map and returns helpers that act on it as a user or the core
 * would. The globals and the map's methods are put in place first, then the bar is added and
 * 'doclayerinit' is fired, and only then is the list looked up.
 */
import { vi } from 'vitest';
import { commandLabelTable } from '../base/command-label-table';
import { buildCommandLabels, labelOf } from '../base/command-labels';
import type { Permission } from '../frame/permissions';
import { restrictionFeatures } from '../frame/restrictions';
import { StateChangeHandler } from '../map/state-change-handler';
import { giveLayer } from '../channel/test-layer';
import { createTestMap } from '../map/test-map';
import { Menubar } from './menubar';

/**
 * Kept between calls so that the next one can remove the bar before it adds its own.
 */
let last: Menubar | undefined;

/** A menu bar over a text document that the user may edit. */
export function openTestMenubar(features: object = {}) {
  vi.stubGlobal('_VYN', labelOf);
  vi.stubGlobal('vynCommandsArray', buildCommandLabels(commandLabelTable));
  vi.stubGlobal('getParameterByName', () => '');
  vi.stubGlobal('Params', { revHistoryEnabled: '', closeButtonEnabled: '' });
  vi.stubGlobal('docPermission', 'edit');
  vi.stubGlobal('enableWelcomeMessage', false);
  const { map, socket } = createTestMap({}, { handlers: [] });
  vi.stubGlobal('mode', {
    isDesktop: () => true,
    isTablet: () => false,
    isMobile: () => false,
    isChromebook: () => false,
  });
  map.addHandler('stateChangeHandler', StateChangeHandler);
  map.stateChangeHandler.enable();
  const wopi = { BaseFileName: '' };
  // The map gets this same object below, so properties that arrive later show up in map.wopi,
  // unless the features replace it.
  map.on('wopiprops', (properties) => Object.assign(wopi, properties));
  document.body.insertAdjacentHTML(
    'afterbegin',
    '<nav class="main-nav"><input id="main-menu-state" type="checkbox" hidden></nav>',
  );

  const layer = giveLayer(map, { registerExportFormat: vi.fn() });
  let permission: Permission = 'edit';
  Object.assign(map, restrictionFeatures, {
    wopi,
    save: vi.fn(),
    downloadAs: vi.fn(),
    // Read at each call, so a test can change layer.docType afterwards.
    getDocType: () => layer.docType,
    canAcceptKeyboardInput: () => true,
    isPermissionEdit: () => permission === 'edit',
    isPermissionReadOnly: () => permission === 'readonly',
    isPermissionEditForComments: () => true,
    ...features,
  });
  last?.onRemove();
  const menubar = new Menubar();
  last = menubar;
  menubar.onAdd(map);
  map.fire('doclayerinit');

  const list = document.getElementById('main-menu')!;
  // Queried anew each time, as entries can be added or replaced after the start.
  const entries = (): HTMLAnchorElement[] => [...list.querySelectorAll('a')];
  const find = (name: string): HTMLAnchorElement => {
    const found = entries().find(({ textContent }) => textContent.trim() === name);
    if (!found) throw new Error(`There is no entry "${name}".`);
    return found;
  };
  /** Opens menu after menu, and chooses the last entry. */
  const choose = (...names: string[]): void => names.forEach((name) => find(name).click());
  return {
    map,
    socket,
    layer,
    menubar,
    find,
    choose,
    titles: () => [...list.querySelectorAll(':scope > li > a')].map(({ textContent }) => textContent),
    has: (name: string) => entries().some(({ textContent }) => textContent.trim() === name),
    // The variable changes before the event, so listeners that ask the map get the new answer.
    // With a value other than 'edit' or 'readonly', both of the checks that read it are false.
    allow: (perm: Permission) => {
      permission = perm;
      map.fire('updatepermission', { perm });
    },
    // The prefix is added here: tell('Bold', 'true') reports '.vyn:Bold'.
    tell: (commandName: string, state: string) =>
      map.fire('commandstatechanged', { commandName: `.vyn:${commandName}`, state }),
  };
}
