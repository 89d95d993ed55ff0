import { getOpenDialogs } from '../kit/dialog';
import { closeLastPopup } from '../kit/popup';
import { closeSearchBar } from './bars/search-bar';
import type { UIManager } from './ui-manager';

/**
 * On phones, "back" leads out of the editor step by step: out of a menu, a dialog, the panel at the bottom, the search, out
 * of editing, out of the document. For that, the page's history has entries of ours.
 */
export class PhoneHistory {
  constructor(private readonly manager: UIManager) {
    window.addEventListener('popstate', ({ state }) => this.onBack(state));
    this.addEntry();
    this.addEntry();
  }

  addEntry(): void {
    history.pushState({ context: 'app-started' }, '');
  }

  private onBack(state: unknown): void {
    if (closeLastPopup() || closeLastDialog()) {
      // What lies below it keeps its step.
      this.addEntry();
      return;
    }
    const context = state && typeof state === 'object' && 'context' in state ? state.context : undefined;
    const { phonePanel } = this.manager;
    // Also when an outage has added a step since the panel opened: who closes that goes on editing.
    if (phonePanel?.isOpen()) phonePanel.goLevelUp();
    else if (phonePanel?.isGoingBack || closeSearchBar()) this.addEntry();
    else if (context === 'app-started' || (context === 'mobile-wizard' && phonePanel))
      this.manager.enterReadonlyOrClose();
  }
}

/** Not every browser does that by itself. One that must be answered stays, and takes the step all the same. */
function closeLastDialog(): boolean {
  const dialog = getOpenDialogs().findLast(({ isInCorner }) => !isInCorner);
  if (dialog?.closesOnEscape) dialog.close(true);
  return dialog !== undefined;
}
