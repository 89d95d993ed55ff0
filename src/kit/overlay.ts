import { placeNote } from './place-note';
import { Popup } from './popup';
import { keepTabInside, tabStopsIn } from './tab-stops';

export interface OverlayOptions {
  /** Names the panel for screen readers; else the element that it stands at does. */
  label?: string;
  onShow?(): void;
  /** Called once, however it closes. */
  onHide?(): void;
}

let overlay: Popup | undefined;

/**
 * Opens a panel at an element, and closes the one before. Called for the element whose panel is open, it closes that.
 * The content can be opened again: it is taken out of the page when the panel closes, and stays as it was.
 */
export function openOverlay(anchor: Element, content: HTMLElement, options: OverlayOptions = {}): void {
  const closesOnly = overlay?.anchor === anchor;
  overlay?.close();
  if (closesOnly) return;
  const panel = document.createElement('div');
  panel.className = 'overlay-panel';
  panel.role = 'dialog';
  panel.ariaLabel = options.label ?? (anchor.ariaLabel || anchor.textContent.trim());
  panel.append(content);
  // The page behind has no business with keys that are pressed here.
  panel.addEventListener('keydown', (event) => event.stopPropagation());
  // The panel's place in the page is the end, so the next element would be the browser's own.
  keepTabInside(panel);
  const opened = new Popup(panel, {
    at: anchor,
    onClose: () => {
      if (overlay === opened) overlay = undefined;
      options.onHide?.();
    },
  });
  overlay = opened;
  options.onShow?.();
  // `onShow` may have filled it, and so changed its size.
  opened.place();
  if (opened.wantsFocus) tabStopsIn(panel)[0]?.focus();
}

export function closeOverlay(): void {
  overlay?.close();
}

export function isOverlayOpen(): boolean {
  return overlay !== undefined;
}

/** Tells something at an element, and goes by itself, or when its owner removes it. */
export function showNote(anchor: Element, text: string, durationMs = 3000): HTMLElement {
  const note = document.createElement('div');
  note.className = 'note';
  note.role = 'status';
  note.popover = 'manual';
  document.body.append(note);
  note.showPopover();
  // Screen readers announce what appears in an element that was there before.
  note.textContent = text;
  placeNote(note, anchor);
  setTimeout(() => note.remove(), durationMs);
  return note;
}
