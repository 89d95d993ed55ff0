import { decodeOrKeep } from '../base/safe-decode';
import type { DocumentType } from '../document/document-layer';
import type { Map } from '../map/map';
import type { Control } from './frame-parts';

const logoClasses: Record<DocumentType, string> = {
  text: 'prosel-icon-img',
  spreadsheet: 'tabulo-icon-img',
  presentation: 'slidra-icon-img',
  drawing: 'draw-icon-img',
};

/** The document's kind and name at the start of the page's top bar. */
export class DocumentTitle implements Control {
  onAdd(map: Map): void {
    const { options } = map;
    // A host's addresses hold numbers, not names; it tells the name itself.
    if (!options.wopi) this.showName(decodeOrKeep(options.doc.split('/').at(-1) ?? ''));
    map.on('doclayerinit', () => this.addLogo(map._docLayer?._docType));
    map.on('wopiprops', ({ BreadcrumbDocName, BaseFileName }) => {
      this.showName(String(BreadcrumbDocName ?? BaseFileName ?? ''));
    });
  }

  private addLogo(type: DocumentType | undefined): void {
    if (!type || document.getElementById('document-header')) return;
    const header = document.createElement('div');
    header.id = 'document-header';
    const logo = document.createElement('div');
    logo.className = `document-logo ${logoClasses[type]}`;
    logo.role = 'img';
    logo.ariaLabel = _('file type icon');
    header.append(logo);
    document.querySelector('.main-nav')?.prepend(header);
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
