/*
 * Builds a button for each entry, with a picture as its background, and reports a click with the
 * entry's id. Without entries, nothing is added. The label names each button for screen readers,
 * and becomes visible where there is no picture or it fails to load.
 */
import { imageAddress } from '../../base/resource-address';
import type { BuildWidget } from '../builder';
import type { WidgetNode } from '../nodes';

interface ValueSetNode extends WidgetNode {
  entries?: {
    id?: string;
    text?: string;
    /** A path of the core's. Our own picture has the same name. */
    image?: string;
    /** A picture in a data address. */
    image64?: string;
    selected?: boolean;
  }[];
}

/** Small pictures to choose from. */
export const valueset: BuildWidget = (parent, node: ValueSetNode, builder) => {
  const { entries = [] } = node;
  if (entries.length === 0) return false;
  const tiles = builder.append(parent, 'div', 'ui-valueset');
  if (node.id) tiles.id = node.id;
  for (const { id, text, image, image64, selected } of entries) {
    const tile = builder.append(tiles, 'button', 'layout');
    tile.type = 'button';
    tile.disabled = node.enabled === false;
    // Drops the folders and the last extension: "a/b/tile.png" becomes "tile", which names our
    // picture tile.svg and is the label if there is no text.
    const name = image?.replace(/^.*\//, '').replace(/\.[^.]*$/, '');
    const label = text || name || id || '';
    tile.ariaLabel = label;
    const isSelected = Boolean(selected);
    tile.ariaPressed = String(isSelected);
    tile.classList.toggle('mivo-context-down', isSelected);
    const address = image64 || (name && imageAddress(`${encodeURIComponent(name)}.svg`));
    const showLabel = (): void => void (tile.textContent = label);
    if (address) {
      // The quotes and escapes of JSON keep brackets or quotes in an address from ending the url()
      // early.
      tile.style.backgroundImage = `url(${JSON.stringify(address)})`;
      // A background tells nobody that there is none.
      const picture = new Image();
      picture.addEventListener('error', showLabel);
      picture.src = address;
    } else showLabel();
    tile.addEventListener('click', () => builder.callback('valueset', 'selected', { id: node.id }, id));
  }
  return false;
};
