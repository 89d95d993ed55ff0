import type { DocumentType } from '../document/document-layer';
import type { DocumentMap } from '../map/map';

const logoClasses: Record<DocumentType, string> = {
  text: 'prosel-icon-img',
  spreadsheet: 'tabulo-icon-img',
  presentation: 'slidra-icon-img',
  drawing: 'draw-icon-img',
};

/** Shows the kind of document at the start of the top bar. A click asks the host page for a new one of that kind. */
export function showDocumentLogo(map: DocumentMap, docType: DocumentType): void {
  for (const bar of document.querySelectorAll('.main-nav')) bar.classList.add(`${docType}-color-indicator`);
  // It stays while the menus come and go, since branding scripts may have changed it.
  if (document.getElementById('document-header')) return;
  const header = document.createElement('div');
  header.id = 'document-header';
  const logo = document.createElement('div');
  logo.className = `document-logo ${logoClasses[docType]}`;
  logo.role = 'img';
  logo.ariaLabel = _('file type icon');
  logo.addEventListener('click', () =>
    map.fire('postMessage', { msgId: 'UI_CreateFile', args: { DocumentType: docType } }),
  );
  header.append(logo);
  document.querySelector('.main-nav')?.prepend(header);
}
