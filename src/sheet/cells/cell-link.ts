import { completeAddress } from '../../base/complete-address';
import type { DocumentMap } from '../../map/map';
import type { SheetLayer } from '../sheet-layer';

/** Where it leads is its first argument. In many languages, a semicolon separates that from the next one. */
const linkFormula = /^=HYPERLINK\(\s*"((?:[^"]|"")*)"\s*[,;)]/;

/** Shows where a cell leads whose formula makes a link, while the cell cursor is there. */
export class CellLink {
  /** What the popup shows, and for which cell. */
  private shown = '';

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: SheetLayer,
  ) {
    // Somebody may delete the link, or write another one in its place.
    for (const change of ['cellformula', 'cellwriting'] as const)
      map.on(change, () => this.update(), layer.ended.signal);
  }

  update(): void {
    const { map, layer } = this;
    const { corePixels, bounds } = layer.cells.cursor;
    const address = corePixels && !layer.isWriting ? linkAddressIn(layer.lastFormula) : undefined;
    const shown = address ? `${corePixels} ${address}` : '';
    // The cursor's place is told again and again, and the user may be about to click.
    if (shown === this.shown && (!shown || map.hyperlinkPopup)) return;
    this.shown = shown;
    layer.hyperlinkPopup.close();
    if (address) layer.hyperlinkPopup.show(bounds.getNorthEast(), address);
  }
}

/** Nothing for what would run or open a file here, nor where a formula puts the address together: we don't know it then. */
export function linkAddressIn(formula = ''): string | undefined {
  const text = linkFormula.exec(formula)?.[1]?.replaceAll('""', '"').trim();
  if (!text || /^(javascript|data|vbscript|file|blob):/i.test(text)) return undefined;
  return completeAddress(text);
}
