/** The one panel that floats at an element, for what a button opens; and short notes. */

export interface OverlayOptions {
  /** Names the panel for screen readers; else the element that it stands at does. */
  label?: string;
  onShow?(): void;
  /** Called once, however it closes. */
  onHide?(): void;
  /** Clicks elsewhere leave it open. */
  keepOpen?: boolean;
}

/** Closes the one before. Called for the element whose panel is open, it closes that. */
export function openOverlay(anchor: Element, content: HTMLElement, options: OverlayOptions = {}): void {
  throw new Error(`To come: ${anchor.id} ${content.id} ${options.label}`);
}

/** Closes the panel, also one that is kept open. */
export function closeOverlay(): void {}

export function isOverlayOpen(): boolean {
  return false;
}

/** Closes all menus, panels and notes. */
export function closeAllPopups(): void {}

/** Tells something at an element, and goes by itself. */
export function showNote(anchor: Element, text: string, durationMs = 3000): void {
  throw new Error(`To come: ${anchor.id} ${text} ${durationMs}`);
}
