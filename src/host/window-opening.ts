import type { DocumentMap } from '../map/map';

let map: DocumentMap | undefined;

/** The host page hears of every window that the editor opens, and may open it in its own way. */
export function tellOpenedWindows(newMap: DocumentMap): void {
  const isWrapped = map !== undefined;
  map = newMap;
  if (isWrapped) return;
  const open = window.open.bind(window);
  window.open = (Url, Name, Features) => {
    map!.fire('postMessage', { msgId: 'UI_Hyperlink', args: { Url, Name, Features } });
    return map!.leftToHost['UI_Hyperlink'] ? null : open(Url, Name, Features);
  };
}
