import { tellMoved } from '../../channel/outage';
import type { DocumentMap } from '../../map/map';

/** Puts the selected sheet before another one. `index` counts all sheets from 1; one more than there are is the end. */
export function moveSheetBefore(map: DocumentMap, index: number): void {
  map.docLayer?.sheets?.way.change((partNow) => {
    const behind = partNow(index - 2);
    if (behind === undefined) tellMoved(map);
    else map.sendVynCommand(`.vyn:Move?Copy:bool=false&UseCurrentDocument:bool=true&Index=${behind + 2}`);
  });
}
