/** Short notices at the bottom of the window. One is shown at a time, and it goes by itself. */

export interface SnackbarOptions {
  text: string;
  actionLabel?: string;
  onAction?(): void;
  durationMs?: number;
}

let region: HTMLElement | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

export function showSnackbar({
  text,
  actionLabel,
  onAction,
  durationMs = 10_000,
}: SnackbarOptions): HTMLElement {
  hideSnackbar();
  const bar = document.createElement('div');
  bar.className = 'snackbar';
  const label = document.createElement('span');
  label.textContent = text;
  bar.append(label);
  if (actionLabel) {
    const button = document.createElement('button');
    button.type = 'button';
    button.className = 'snackbar-action';
    button.textContent = actionLabel;
    button.addEventListener('click', () => {
      hideSnackbar();
      onAction?.();
    });
    bar.append(button);
  }

  region ??= createRegion();
  // Showing it anew lifts it above dialogs that were opened in the meantime.
  region.showPopover();
  region.append(bar);
  timer = setTimeout(hideSnackbar, durationMs);
  return bar;
}

export function hideSnackbar(): void {
  clearTimeout(timer);
  region?.replaceChildren();
  region?.hidePopover();
}

/** Screen readers announce what appears in a region that was there before. */
function createRegion(): HTMLElement {
  const element = document.createElement('div');
  element.className = 'snackbar-region';
  element.popover = 'manual';
  element.role = 'status';
  document.body.append(element);
  return element;
}
