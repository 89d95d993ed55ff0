import type { DocumentMap } from '../../map/map';
import type { SheetLayer } from '../sheet-layer';

const linkFormula = /^.HYPERLINK.(.*).$/s;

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

/** The first argument of the link's function. Only what leads to another page or to a mailbox is one can follow. */
export function linkAddressIn(formula = ''): string | undefined {
  const text = linkFormula.exec(formula)?.[1]?.split(',')[0]?.replaceAll('"', '').trim();
  if (!text) return undefined;
  if (/^(https?:\/\/|mailto:|#)/i.test(text)) return text;
  return /^(javascript|data|vbscript|file|blob):/i.test(text) ? undefined : `http://${text}`;
}
