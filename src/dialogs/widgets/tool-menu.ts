import { type MenuEntry, openMenu } from '../../kit/menu';
import type { DocumentMap } from '../../map/map';

/** Opens a menu of the page's at a tool. Who has chosen from it with the keyboard writes on in the document. */
export function openToolMenu(
  map: DocumentMap,
  tool: HTMLElement,
  entries: MenuEntry[],
  onChoose: (id: string) => void,
): void {
  openMenu(tool, entries, ({ id }) => {
    if (!id) return;
    if (tool.contains(document.activeElement)) map.focus();
    onChoose(id);
  });
}
