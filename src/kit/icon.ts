/** The element that shows an icon of ours, or a picture from elsewhere. */
export function createIcon(name: string | undefined, pictureAddress?: string): HTMLElement {
  const icon = document.createElement(pictureAddress ? 'img' : 'span');
  icon.className = 'icon';
  icon.ariaHidden = 'true';
  if (icon instanceof HTMLImageElement && pictureAddress) {
    icon.alt = '';
    icon.src = pictureAddress;
  } else if (name) icon.classList.add(iconClass(name));
  return icon;
}

export function iconClass(name: string): string {
  // Names may come from the page that embeds us; a class can't hold blanks.
  return `icon-${name.toLowerCase().replaceAll(/\s/g, '-')}`;
}

/** A small sign that belongs to a widget: there is more to open here. */
export function createChevron(): HTMLElement {
  const chevron = document.createElement('span');
  chevron.className = 'chevron';
  chevron.ariaHidden = 'true';
  return chevron;
}
