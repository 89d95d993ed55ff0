import type { DocumentMap } from '../../map/map';
import type { Part } from '../../pages/way-to-part';

/** The hidden fields of the page that open the browser's file chooser. */
export function setupFileFields(map: DocumentMap): void {
  onFiles(map, 'insertgraphic', (file) => map.fire('insertfile', { file }));
  onFiles(map, 'selectbackground', (file) => map.fire('selectbackground', { file }));
}

function onFiles(map: DocumentMap, id: string, take: (file: File) => void): void {
  const field = document.querySelector<HTMLInputElement>(`#${id}`);
  let slide: Part | undefined;
  field?.addEventListener('click', () => (slide = map.docLayer?.slides?.way.shownPart));
  field?.addEventListener('change', (event) => {
    event.stopPropagation();
    const files = [...(field.files ?? [])];
    const takeAll = (): void => files.forEach(take);
    // Others may have deleted the slide while one looked for the file.
    if (slide) map.docLayer?.slides?.way.ifStillAt(slide, takeAll);
    else takeAll();
    // So that the same file can be chosen again.
    field.value = '';
  });
}
