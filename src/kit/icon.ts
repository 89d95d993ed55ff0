/** The build fills it in: the markup of a drawing of 24 units, and behind it the names that it goes by. */
declare const ICON_DRAWINGS: [drawing: string, ...names: string[]][];

let drawings: Map<string, string> | undefined;
/** What to copy, by the markup: to read that again takes a browser several times as long. */
const drawn = new Map<string, Node>();

/** The element that shows an icon of ours, or a picture from elsewhere. */
export function createIcon(name: string | undefined, pictureAddress?: string): HTMLElement {
  const icon = document.createElement(pictureAddress ? 'img' : 'span');
  icon.className = 'icon';
  icon.ariaHidden = 'true';
  if (icon instanceof HTMLImageElement && pictureAddress) {
    icon.alt = '';
    icon.src = pictureAddress;
  } else if (name) {
    // Names may come from the page that embeds us; a class can't hold blanks.
    drawIcon(icon, name.toLowerCase().replaceAll(/\s/g, '-'));
  }
  return icon;
}

/** Drawn within the page: an image or a mask would cost the browser a small document of its own for each icon. */
export function drawIcon(icon: HTMLElement, name: string): void {
  // By it, the style sheets mirror what points to a side.
  icon.classList.add(`icon-${name}`);
  const drawing = findDrawing(name);
  if (!drawing) return;
  const known = drawn.get(drawing);
  if (known) icon.replaceChildren(known.cloneNode(true));
  else {
    icon.innerHTML = `<svg viewBox="0 0 24 24">${drawing}</svg>`;
    drawn.set(drawing, icon.firstChild!.cloneNode(true));
  }
}

export function hasDrawing(name: string): boolean {
  return findDrawing(name) !== undefined;
}

function findDrawing(name: string): string | undefined {
  drawings ??= new Map(
    ICON_DRAWINGS.flatMap(([drawing, ...names]) => names.map((ownName) => [ownName, drawing] as const)),
  );
  return drawings.get(name);
}

/** A small sign that belongs to a widget: there is more to open here. */
export function createChevron(): HTMLElement {
  const chevron = document.createElement('span');
  chevron.className = 'chevron';
  chevron.ariaHidden = 'true';
  return chevron;
}
