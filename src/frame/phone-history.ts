import { getOpenDialogs } from '../kit/dialog';
import type { UIManager } from './ui-manager';

/**
 * On phones, "back" leads out of the editor step by step: out of a dialog, out of the panel at the bottom, out of
 * editing, out of the document. For that, the page's history has entries of ours.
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
    // Not every browser closes a dialog by itself. What lies below it keeps its step.
    const dialog = getOpenDialogs().findLast(({ options }) => !options.inCorner);
    if (dialog) {
      this.addEntry();
      if (dialog.closesOnEscape) dialog.close(true);
      return;
    }
    const context = state && typeof state === 'object' && 'context' in state ? state.context : undefined;
    const { phonePanel } = this.manager;
    // Also when an outage has added a step since the panel opened: who closes that goes on editing.
    if (phonePanel?.isOpen()) phonePanel.goLevelUp();
    else if (phonePanel?.isGoingBack) this.addEntry();
    else if (context === 'app-started' || (context === 'mobile-wizard' && phonePanel))
      this.manager.enterReadonlyOrClose();
  }
}
