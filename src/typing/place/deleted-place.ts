import { leavesPlace, reactionMs } from '../../channel/aims';
import { isEdit } from '../../channel/message-kinds';
import { tellAstray } from '../../channel/outage';
import type { DocumentMap } from '../../map/map';

/**
 * Others have just deleted what the user is at. What the core has yet to answer comes after that, as it works in order, and has changed
 * something else: all that one can do is to say so. What follows comes to nothing, until one can have seen what has happened.
 */
export function onPlaceDeleted(map: DocumentMap): void {
  const { turns, delivery } = app.socket!;
  if (map.isAway || !delivery.hasAnswered) return;
  const underWay = delivery.uncertainActions;
  const end = underWay.findIndex(leavesPlace);
  const isThere = end < 0;
  const isMeantThere = (action: string): boolean => isEdit(action) && !/^vyn \.vyn:(Un|Re)do\b/.test(action);
  // Or a picture is being uploaded.
  const isAstray =
    underWay.slice(0, isThere ? undefined : end).some(isMeantThere) || (isThere && turns.isEditing);
  if (isAstray) tellAstray(map);
  const drop = async (signal: AbortSignal): Promise<void> => {
    await new Promise((resolve) => setTimeout(resolve, reactionMs));
    if (signal.aborted) return;
    const lost = turns.drop(leavesPlace);
    if (lost.length === 0 && !turns.isEditing) return;
    map.fire('placegone', { lost });
    // The other notice would take its place.
    if (isAstray) tellAstray(map);
  };
  if (isThere) void turns.take(drop, { passes: (next) => !isEdit(next), isEdit: false });
}
