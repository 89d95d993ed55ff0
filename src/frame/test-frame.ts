/*
 * Builds a real UIManager on top of bars and panels whose prototype methods are mocked, so that
 * tests can drive it without drawing those parts. One group merely loses its onAdd, while the
 * other has its own methods replaced by ones that append a bar name and a method name to the log.
 * The four parts passed to the constructor write to that same log, so its entries show the order
 * of calls across both kinds of bar.
 */
import { vi } from 'vitest';
import { AutofilterDropdown } from '../dialogs/autofilter';
import { LanguageDialog } from '../dialogs/language-dialog';
import { CoreWindows } from '../dialogs/painted/core-windows';
import { PhonePanel } from '../dialogs/phone/phone-panel';
import { PanelPopup } from '../dialogs/phone/panel-popup';
import type { DocumentMap } from '../map/map';
import { Ruler } from '../text/ruler/ruler';
import { FormulaBar } from './bars/formula-bar';
import { MobileBottomBar } from './bars/mobile-bottom-bar';
import { MobileTopBar } from './bars/mobile-top-bar';
import { PresentationBar } from './bars/presentation-bar';
import { SearchBar } from './bars/search-bar';
import { SheetsBar } from './bars/sheets-bar';
import { StatusBar } from './bars/status-bar';
import { TopToolbar } from './bars/top-toolbar';
import { ContextMenu } from './context-menu';
import type { FrameParts } from './frame-parts';
import { UIManager } from './ui-manager';

const quiet = [
  AutofilterDropdown,
  LanguageDialog,
  CoreWindows,
  PhonePanel,
  PanelPopup,
  FormulaBar,
  MobileTopBar,
  SearchBar,
  ContextMenu,
];
const logged = {
  topToolbar: TopToolbar,
  statusBar: StatusBar,
  mobileBottomBar: MobileBottomBar,
  ruler: Ruler,
  sheetsBar: SheetsBar,
  presentationBar: PresentationBar,
};

/** A frame whose bars and panels do nothing but write down what happens to them, until the mocks are restored. */
export function createTestFrame(map: DocumentMap, log: string[] = []): UIManager {
  vi.stubGlobal('Params', { closeButtonEnabled: '' });
  for (const { prototype } of quiet) vi.spyOn(prototype, 'onAdd').mockReturnValue(undefined);
  // Going by descriptors keeps getters from running: an accessor has no value, so it is skipped
  // and keeps its behaviour, as do inherited methods.
  for (const [name, { prototype }] of Object.entries(logged))
    for (const [operation, { value }] of Object.entries(Object.getOwnPropertyDescriptors(prototype)))
      if (operation !== 'constructor' && typeof value === 'function')
        vi.spyOn(prototype as unknown as Record<string, () => unknown>, operation).mockImplementation(() =>
          log.push(`${name} ${operation}`),
        );
  const bar = (name: string) => (): never => {
    // Any property that is read comes back as a logging function, and writes are accepted but
    // dropped. String() is needed because a symbol in a template would throw.
    const note = (operation: string | symbol) => (): unknown => log.push(`${name} ${String(operation)}`);
    return new Proxy({}, { get: (_bar, operation) => note(operation), set: () => true }) as never;
  };
  const parts: FrameParts = {
    menubar: bar('menubar'),
    folibar: bar('folibar'),
    signingBar: bar('signingBar'),
    documentNameInput: bar('documentNameInput'),
  };
  return new UIManager(map, parts);
}
