import { addStep, startSteps, wasForward, type HistoryStep } from '../dialogs/phone/history-steps';
import { getOpenDialogs } from '../kit/dialog';
import { closeLastPopup } from '../kit/popup';
import { closeSearchBar } from './bars/search-bar';
import { isClosingOffered } from './phone-back-button';
import type { UIManager } from './ui-manager';

/**
 * On phones, "back" leads out of the editor step by step: out of a menu, a dialog, the panel at the bottom, the search, out
 * of editing, out of the document. For that, the page's history has entries of ours.
 */
export class PhoneHistory {
  constructor(private readonly manager: UIManager) {
    window.addEventListener('popstate', ({ state }) => this.onBack(state));
    startSteps({ context: 'app-started', isFirst: history.length === 1 });
    this.addEntry();
    this.addEntry();
  }

  addEntry(): void {
    addStep({ context: 'app-started' });
  }

  private onBack(step: HistoryStep | null): void {
    // Nothing is left there: "back" has closed it.
    if (wasForward(step)) return;
    if (closeLastPopup() || closeLastDialog()) {
      // What lies below it keeps its step.
      this.addEntry();
      return;
    }
    const { map, phonePanel } = this.manager;
    // Also when an outage has added a step since the panel opened: who closes that goes on editing.
    if (phonePanel?.isOpen()) phonePanel.goLevelUp();
    else if (phonePanel?.isGoingBack || closeSearchBar()) this.addEntry();
    else if (!step?.context) return;
    else if (map.isPermissionEdit() || isClosingOffered()) this.manager.enterReadonlyOrClose();
    // As phones do with a tab that a link has opened. Any other stays, and the next "back" is the browser's.
    else if (step.isFirst) window.close();
    // Through all that is left of our entries, and on to the page before.
    else history.back();
  }
}

/** Not every browser does that by itself. One that must be answered stays, and takes the step all the same. */
function closeLastDialog(): boolean {
  const dialog = getOpenDialogs().findLast(({ isInCorner }) => !isInCorner);
  if (dialog?.closesOnEscape) dialog.close(true);
  return dialog !== undefined;
}
