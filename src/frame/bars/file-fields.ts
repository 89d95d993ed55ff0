import type { DocumentMap } from '../../map/map';

/** The hidden fields of the page that open the browser's file chooser. */
export function setupFileFields(map: DocumentMap): void {
  onFiles('insertgraphic', (file) => map.fire('insertfile', { file }));
  onFiles('selectbackground', (file) => map.fire('selectbackground', { file }));
}

function onFiles(id: string, take: (file: File) => void): void {
  const field = document.querySelector<HTMLInputElement>(`#${id}`);
  field?.addEventListener('change', (event) => {
    event.stopPropagation();
    for (const file of field.files ?? []) take(file);
    // So that the same file can be chosen again.
    field.value = '';
  });
}
