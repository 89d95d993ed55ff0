import { leavesPlace, reactionMs } from '../../channel/aims';
import { isEdit } from '../../channel/message-kinds';
import { tellAstray } from '../../channel/outage';
import type { DocumentMap } from '../../map/map';

/**
 * Others have just deleted what the user is at. Until one can have seen that, nothing more goes to what stands there now. What was on
 * its way already has changed that: the core works in order, and has yet to answer it. All that one can do is to say so.
 */
export function onPlaceDeleted(map: DocumentMap): void {
  const { turns, delivery } = app.socket!;
  if (map.isAway || map.isAlone || !delivery.hasAnswered) return;
  const underWay = delivery.uncertainActions;
  const end = underWay.findIndex(leavesPlace);
  const isAstray =
    underWay
      .slice(0, end < 0 ? undefined : end)
      .some((action) => isEdit(action) && !/^vyn \.vyn:(Undo|Redo)\b/.test(action)) ||
    // Such as a picture that is being uploaded.
    (end < 0 && turns.isEditing);
  if (isAstray) tellAstray(map);
  // The user has gone on to another place.
  if (end >= 0) return;
  const protect = async (signal: AbortSignal): Promise<void> => {
    await new Promise((resolve) => setTimeout(resolve, reactionMs));
    const lost = signal.aborted ? [] : turns.drop(leavesPlace);
    // What takes a moment of its own, as a paste does, has yet to come.
    if (lost.length === 0 && !turns.isEditing) return;
    map.fire('placegone', { lost });
    // The other notice would take its place.
    if (isAstray) tellAstray(map);
  };
  void turns.take(protect, { passes: (next) => !isEdit(next), isEdit: false });
}
