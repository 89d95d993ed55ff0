import { bars } from '../kit/toolbar';
import type { UIManager } from './ui-manager';

/** Shows and hides what the user can do without. What they chose for ruler and status bar is kept. */
export class BarVisibility {
  /** By the user, with a button of the toolbar. */
  private isMenubarFolded = false;

  constructor(private readonly manager: UIManager) {}

  // ---- Menu bar ---------------------------------------------------------------------------------------------

  isMenubarHidden(): boolean {
    return menubar()?.style.display === 'none';
  }

  toggleMenubar(): void {
    this.showMenubar(this.isMenubarHidden());
    this.isMenubarFolded = this.isMenubarHidden();
  }

  /** The toolbar goes, and with it the buttons that bring the menus back and close the document. What the host page hid stays away. */
  unfoldMenubar(): void {
    if (this.isMenubarFolded) this.showMenubar(true);
    if (Params.closeButtonEnabled) setShown(closeButton(), true);
  }

  showMenubar(isShown: boolean): void {
    this.isMenubarFolded = false;
    const element = menubar();
    if (!element || isShown !== this.isMenubarHidden()) return;
    setShown(element, isShown);
    // Tablets close the document from their toolbar.
    if (Params.closeButtonEnabled && !(isShown && mode.isTablet())) setShown(closeButton(), isShown);
    bars.get('editbar')?.set('fold', { img: isShown ? 'fold' : 'unfold' });
  }

  // ---- Ruler ------------------------------------------------------------------------------------------------

  isRulerVisible(): boolean {
    return rulers().some((ruler) => ruler.style.display !== 'none');
  }

  showRuler(isShown: boolean): void {
    for (const ruler of rulers()) setShown(ruler, isShown);
    // Only texts have one, and need room for it.
    if (rulers().length > 0)
      for (const id of ['map', 'document-container'])
        document.getElementById(id)?.classList.toggle('hasruler', isShown);
    this.manager.setSavedState('ShowRuler', isShown);
    this.manager.map.fire('rulerchanged');
  }

  // ---- Status bar -------------------------------------------------------------------------------------------

  isStatusBarVisible(): boolean {
    const bar = statusBar();
    return Boolean(bar && bar.style.display !== 'none');
  }

  showStatusBar(): void {
    setShown(statusBar(), true);
    this.manager.setSavedState('ShowStatusbar', true);
    this.manager.map.fire('statusbarchanged');
  }

  hideStatusBar(isFirstStart: boolean): void {
    if (!isFirstStart && !this.isStatusBarVisible()) return;
    setShown(statusBar(), false);
    if (!isFirstStart) this.manager.setSavedState('ShowStatusbar', false);
    this.manager.map.fire('statusbarchanged');
  }

  // ---- Tabbed toolbar ---------------------------------------------------------------------------------------

  isFolibarCollapsed(): boolean {
    return documentContainer()?.classList.contains('tabs-collapsed') ?? false;
  }

  /** Only the tabs stay. The formula bar below is no part of them. */
  collapseFolibar(isCollapsed: boolean): void {
    if (isCollapsed === this.isFolibarCollapsed()) return;
    setShown(document.getElementById('toolbar-up'), !isCollapsed);
    documentContainer()?.classList.toggle('tabs-collapsed', isCollapsed);
  }
}

const menubar = (): HTMLElement | null => document.querySelector<HTMLElement>('.main-nav');
const closeButton = (): HTMLElement | null => document.getElementById('closebuttonwrapper');
const rulers = (): HTMLElement[] => [...document.querySelectorAll<HTMLElement>('.mivo-ruler')];
const statusBar = (): HTMLElement | null => document.getElementById('toolbar-down');
const documentContainer = (): HTMLElement | null => document.getElementById('document-container');

function setShown(element: HTMLElement | null, isShown: boolean): void {
  if (element) element.style.display = isShown ? '' : 'none';
}
