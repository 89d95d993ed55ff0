import { imageAddress } from '../../base/resource-address';
import { keepFocusInDocument } from '../../kit/keep-focus';
import type { BuildWidget } from '../builder';
import { isOff, type WidgetNode } from '../nodes';

interface ValueSetNode extends WidgetNode {
  entries?: {
    id?: number | string;
    text?: string;
    /** A path of the core's. Our own picture has the same name. */
    image?: string;
    /** A picture in a data address. */
    image64?: string;
    selected?: boolean | string;
  }[];
}

/** Small pictures to choose from. */
export const valueset: BuildWidget = (parent, node: ValueSetNode, builder) => {
  for (const { id, text, image, image64, selected } of node.entries ?? []) {
    const tile = builder.append(parent, 'button', 'layout');
    tile.type = 'button';
    tile.disabled = isOff(node.enabled);
    const name = image?.replace(/^.*\//, '').replace(/\.[^.]*$/, '');
    tile.ariaLabel = text || name || String(id);
    const isSelected = Boolean(selected) && !isOff(selected);
    tile.ariaPressed = String(isSelected);
    tile.classList.toggle('mivo-context-down', isSelected);
    const address = image64 || (name && imageAddress(`${encodeURIComponent(name)}.svg`));
    if (address) tile.style.backgroundImage = `url(${JSON.stringify(address)})`;
    keepFocusInDocument(tile);
    tile.addEventListener('click', () => builder.callback('valueset', 'selected', { id: node.id }, id));
  }
  return false;
};
