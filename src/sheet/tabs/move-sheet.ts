import type { DocumentMap } from '../../map/map';

/** Puts the selected sheet before another one. `index` counts all sheets from 1; one more than there are is the end. */
export function moveSheetBefore(map: DocumentMap, index: number): void {
  const move = (behind: number): void =>
    void map.sendVynCommand(`.vyn:Move?Copy:bool=false&UseCurrentDocument:bool=true&Index=${behind + 2}`);
  map.docLayer?.sheets?.way.change(move, { behind: index - 2 });
}
