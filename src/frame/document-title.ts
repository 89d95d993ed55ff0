import { decodeOrKeep } from '../base/safe-decode';
import type { Map } from '../map/map';
import type { Control } from './frame-parts';

/** The document's name in the page's top bar. */
export class DocumentTitle implements Control {
  onAdd(map: Map): void {
    const { options } = map;
    // A host's addresses hold numbers, not names; it tells the name itself.
    if (!options.wopi) this.showName(decodeOrKeep(options.doc.split('/').at(-1) ?? ''));
    map.on('wopiprops', ({ BreadcrumbDocName, BaseFileName }) => {
      this.showName(String(BreadcrumbDocName ?? BaseFileName ?? ''));
    });
  }

  private showName(name: string): void {
    const field = document.getElementById('document-name-input');
    if (!name || !(field instanceof HTMLInputElement)) return;
    field.value = name;
    field.title = name;
    field.dir = 'auto';
    for (const element of [field, ...(field.labels ?? [])]) element.hidden = false;
  }
}
