/*
 * Follows the kind of selection in the document: it shows the headers of the tabs that fit, hides
 * those that do not, and clicks the best one. An event only stores the new context. `showFitting`
 * reads whatever is stored when it runs, so of several changes made while a menu is open the last
 * one counts.
 */
import { runWithoutPopups } from '../../kit/popup';
import type { DocumentMap } from '../../map/map';
import type { Tab } from './tabs/nodes';

/** Shows the tabs for what is selected, and goes to them. */
export class ContextTabs {
  private context: string;
  private lastContext: string;

  constructor(
    private readonly map: DocumentMap,
    private readonly tabs: readonly Tab[],
  ) {
    this.context = this.lastContext = map.context.context;
  }

  follow(signal: AbortSignal): void {
    const onContextChange = (context: string): void => {
      this.context = context;
      // The tool whose menu one is choosing from stays in sight.
      runWithoutPopups(this.showFitting);
    };
    this.map.on('contextchange', ({ context }) => onContextChange(context), signal);
  }

  private readonly showFitting = (): void => {
    const { context } = this;
    // Hearing the same context again changes nothing, so a tab that one has clicked meanwhile
    // stays.
    if (context === this.lastContext) return;
    this.lastContext = context;
    let fitting: HTMLElement | undefined;
    let fallback: HTMLElement | undefined;
    for (const tab of this.tabs) {
      const contexts = tab.context?.split('|');
      const header = document.getElementById(`${tab.name}-tab-label`);
      if (!contexts || !header) continue;
      const isFitting = contexts.includes(context);
      const isFallback = contexts.includes('default');
      header.classList.toggle('hidden', !isFitting && !isFallback);
      if (isFitting) fitting = header;
      if (isFallback) fallback = header;
    }
    // A tab that names the context goes before one marked `default`; of several, the last in
    // `tabs` wins.
    const next = fitting ?? fallback;
    // Nobody has clicked there.
    if (next && !next.classList.contains('selected')) next.dispatchEvent(new Event('click'));
  };
}
