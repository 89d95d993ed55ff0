import { QokDialog } from '../dialogs/painted/qok-dialog';
import { AutofilterDropdown } from '../dialogs/autofilter';
import { LanguageDialog } from '../dialogs/language-dialog';
import { MobileWizardPopup } from '../dialogs/phone/mobile-wizard-popup';
import { MobileWizard } from '../dialogs/phone/mobile-wizard';
import { FormulaBar } from '../frame/bars/formula-bar';
import { setupToolbar } from '../frame/bars/setup-toolbar';
import { MobileBottomBar } from '../frame/bars/mobile-bottom-bar';
import { MobileTopBar } from '../frame/bars/mobile-top-bar';
import { PresentationBar } from '../frame/bars/presentation-bar';
import { SearchBar } from '../frame/bars/search-bar';
import { SheetsBar } from '../frame/bars/sheets-bar';
import { StatusBar } from '../frame/bars/status-bar';
import { TopToolbar } from '../frame/bars/top-toolbar';
import { ContextMenu } from '../frame/context-menu';
import type { FrameParts } from '../frame/frame-parts';
import { DocumentNameInput } from '../host/document-name';
import { SigningBar } from '../host/signing/signing-bar';
import { Folibar } from '../menus/folibar/folibar';
import { Menubar } from '../menus/menubar';
import { Ruler } from '../views/ruler/ruler';

/** The bars and panels around the document, each made where the frame needs it. */
export const frameParts: FrameParts = {
  setupToolbar,
  menubar: (hiddenItems) => new Menubar(hiddenItems),
  topToolbar: () => new TopToolbar(),
  signingBar: () => new SigningBar(),
  statusBar: () => new StatusBar(),
  documentNameInput: () => new DocumentNameInput(),
  mobileWizard: () => new MobileWizard(),
  languageDialog: () => new LanguageDialog(),
  mobileWizardPopup: () => new MobileWizardPopup(),
  qokDialog: () => new QokDialog(),
  contextMenu: () => new ContextMenu(),
  autofilterDropdown: () => new AutofilterDropdown(),
  ruler: (options) => new Ruler(options),
  formulaBar: () => new FormulaBar(),
  mobileBottomBar: (docType) => new MobileBottomBar(docType),
  mobileTopBar: (docType) => new MobileTopBar(docType),
  searchBar: () => new SearchBar(),
  folibar: (docType) => new Folibar(docType),
  presentationBar: () => new PresentationBar(),
  sheetsBar: (options) => new SheetsBar(options),
};
