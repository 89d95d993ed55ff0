import type { DocumentMap } from '../map/map';
import type { Comment } from './comment';
import type { Comments } from './comments';
import { addBelow, unsavedId, type CommentRecord } from './records';

declare module '../map/map' {
  interface DocumentMap {
    /** All comments and tracked changes, while there is a document. */
    comments: Comments | undefined;
    /** Opens an empty comment at the caret, in the cell or on the slide. */
    insertComment(): void;
    showResolvedComments(isShown: boolean): void;
  }
}

/** As high as a box with nothing written yet, and the line above it. */
const newBoxCssPixels = 220;

/** Put on the map by the start-up. */
export const commentFeatures = {
  insertComment(this: DocumentMap): void {
    const comments = this.comments;
    if (!comments || !this.isPermissionEditForComments()) return;
    const unsaved = comments.list.get(unsavedId);
    if (unsaved) {
      comments.commands.modify(unsaved.box);
      return;
    }
    const { delivery } = app.socket!;
    // After a click, it takes the core a while to tell where one is.
    const isPlaceKnown = delivery.isCellKnown;
    const record = createRecord(this, comments);
    if (!isPlaceKnown) keepInSight(record, comments);
    const comment = (isPlaceKnown && findInCell(comments)) || comments.add(record);
    if (!comment) return;
    comment.isStray = comment.needsSelection && comments.place.isLost;
    // A cell that was just clicked is in sight.
    if (isPlaceKnown) showPlace(comments);
    // Elsewhere, one writes in a dialog.
    if (comments.docLayer.isSpreadsheet() && mode.isDesktop()) comment.showBesideCell();
    const { commands } = comments;
    commands.modify(comment.box, addBelow(comment.data.text, commands.draft));
    commands.draft = '';
    if (!isPlaceKnown) delivery.whenTold(() => onPlaceTold(comments));
  },

  showResolvedComments(this: DocumentMap, isShown: boolean): void {
    if (!this.sendVynCommand('.vyn:ShowResolvedAnnotations')) return;
    this.comments?.showResolved(isShown);
    this.uiManager.setSavedState('ShowResolved', isShown);
  },
};

/** What the comment is about may be out of view. Beside a text, the view goes to the box, which is at the same height. */
function showPlace({ docLayer: { sheets, ownCaret }, place }: Comments): void {
  if (place.isLost) return;
  if (sheets) sheets.cells.view.showCursor();
  else if (!mode.isDesktop()) ownCaret.showInView();
}

function createRecord(map: DocumentMap, comments: Comments): CommentRecord {
  const { x, y } = comments.docLayer.latLngToTwips(map.getBounds().getNorthWest());
  const record: CommentRecord = {
    id: unsavedId,
    parent: '0',
    author: comments.authors.ownName,
    dateTime: new Date().toDateString(),
    text: '',
    resolved: false,
    anchorPos: [Math.max(0, x), Math.max(0, y), 0, 0],
    rectanglesOriginal: [],
  };
  comments.docLayer.newAnnotation(record);
  return record;
}

/**
 * The page may only know where the caret was before, and the view must not go there: the words just selected are in sight, unless one has
 * scrolled since. The box stands beside them once the core has told where they are, and no line leads from it until then.
 */
function keepInSight(record: CommentRecord, { docLayer }: Comments): void {
  if (!docLayer.isText() || !docLayer.ownSteps.last) return;
  const { min, max } = docLayer.map.getPixelBoundsCore();
  const y = record.anchorPos[1] * app.twipsToPixels;
  if (y >= min.y && y <= max.y - newBoxCssPixels * app.dpiScale) return;
  const x = document.documentElement.dir === 'rtl' ? min.x : max.x;
  const toTwips = (corePixels: number): number => Math.round(corePixels / app.twipsToPixels);
  record.anchorPos = [toTwips(x), toTwips((min.y + max.y) / 2), 0, 0];
}

function onPlaceTold(comments: Comments): void {
  const { docLayer, list, section } = comments;
  const unsaved = list.get(unsavedId);
  if (docLayer.isSpreadsheet()) joinComment(comments);
  else if (unsaved?.needsSelection) {
    showPlace(comments);
    section.keepWriting(() => unsaved.followSelection());
  }
}

/** What is being written belongs where the core has its caret or cursor, of which it may have told just now. */
export function followPlace({ list, place, docLayer, section }: Comments): void {
  const written = list.all.filter(({ needsSelection }) => needsSelection);
  const { isNewsOfOthers } = docLayer.map;
  // One could not be sent when its user went on elsewhere.
  const isLeft = ({ isInUse, isStray }: Comment): boolean => !isInUse && !isStray;
  if (!isNewsOfOthers && written.some(isLeft)) place.lose();
  const follow = (): void => written.forEach((comment) => comment.followSelection());
  // The core has told late what its user had selected before.
  if (!isNewsOfOthers && written.some(({ isInUse }) => isInUse)) section.keepWriting(follow);
  else follow();
}

/** It has turned out that the cell has a comment already, and what was begun goes on there. */
function joinComment(comments: Comments): void {
  const unsaved = comments.list.get(unsavedId);
  const existing = findInCell(comments);
  if (!existing || !unsaved?.box.isEdit || !app.view.commentHasFocus) return;
  existing.showBesideCell();
  comments.commands.goOnIn(existing.box, unsaved.box);
}

/** The comment of the cell with the cursor, which has one at most. */
export function findInCell({ list, docLayer }: Comments) {
  if (!docLayer.isSpreadsheet()) return undefined;
  const [x, y, width, height] = app.file.tabulo.cellCursor.rectangle.twips;
  const there = list.all.filter(({ data: { id, tab, cellPos } }) => {
    if (id === unsavedId || tab !== docLayer.selectedPart || !cellPos) return false;
    const [left, top] = cellPos;
    return left >= x && left < x + width && top >= y && top < y + height;
  });
  // Its user may still write in one that others have deleted, and somebody have begun anew there.
  return there.find(({ isGone }) => !isGone) ?? there[0];
}
