import type { DocumentMap } from './map';

/** Keeps the classes by which the page's styles know the permission and the phone layout. */
export function markPage(map: DocumentMap): void {
  // Toolbars are hidden from readers. Those who are to edit have them from the start, so that nothing moves later.
  const hideFromReaders = (): void => {
    if (mode.isDesktop()) mark('toolbar-wrapper', map.options.permission !== 'edit');
  };
  hideFromReaders();
  map.on('permissiontold', () => {
    // Measuring costs a layout, which those who edit need not wait for.
    if (map.options.permission === 'edit') return;
    hideFromReaders();
    map.invalidateSize();
  });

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
