import type { Map } from './map';

/** Keeps the classes by which the page's styles know the permission and the phone layout. */
export function markPage(map: Map): void {
  // Until the first permission comes, toolbars must not invite to edit.
  if (mode.isDesktop()) mark('toolbar-wrapper', true);

  map.on('updatepermission', ({ perm }) => {
    const isReadOnly = perm === 'readonly';
    map.getContainer().parentElement?.classList.toggle('readonly', isReadOnly);
    if (!mode.isMobile()) mark('toolbar-wrapper', isReadOnly);
    mark('main-menu', isReadOnly);
    mark('presentation-controls-wrapper', isReadOnly);
  });

  map.on('doclayerinit', () => {
    if (!mode.isMobile()) return;
    document.getElementById('document-container')?.classList.add('mobile');
    map.measureAnew();
  });
}

function mark(id: string, isReadOnly: boolean): void {
  document.getElementById(id)?.classList.toggle('readonly', isReadOnly);
}
