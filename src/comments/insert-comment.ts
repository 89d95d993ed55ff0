import { newsMs } from '../channel/delivery';
import type { Map as DocumentMap } from '../map/map';
import type { CommentSection } from './comment-section';
import { unsavedId, type CommentRecord } from './records';

declare module '../map/map' {
  interface Map {
    /** All comments and tracked changes, while there is a document. */
    comments: CommentSection | undefined;
    /** Opens an empty comment at the caret, in the cell or on the slide. */
    insertComment(): void;
    showResolvedComments(isShown: boolean): void;
  }
}

/** Put on the map by the start-up. */
export const commentFeatures = {
  insertComment(this: DocumentMap): void {
    const list = this.comments;
    if (!list || !this.isPermissionEditForComments()) return;
    const unsaved = list.getComment(unsavedId);
    if (unsaved) {
      unsaved.box.focus();
      return;
    }
    const { delivery } = app.socket!;
    // After a click, it takes the core a while to tell in which cell one is.
    const isPlaceKnown = !list.docLayer.isTabulo() || delivery.isNewsHere;
    const comment = (isPlaceKnown && findInCell(list)) || list.add(createRecord(this, list));
    if (!comment) return;
    if (list.docLayer.isTabulo()) comment.showBesideCell();
    list.commands.modify(comment.box);
    if (!isPlaceKnown) delivery.whenArrived(() => setTimeout(() => joinComment(list), newsMs));
  },

  showResolvedComments(this: DocumentMap, isShown: boolean): void {
    if (!this.sendVynCommand('.vyn:ShowResolvedAnnotations')) return;
    this.comments?.setViewResolved(isShown);
    this.uiManager?.setSavedState('ShowResolved', isShown);
  },
};

function createRecord(map: DocumentMap, list: CommentSection): CommentRecord {
  const { x, y } = list.docLayer._latLngToTwips(map.getBounds().getNorthWest());
  const record: CommentRecord = {
    id: unsavedId,
    parent: '0',
    author: list.ownName,
    dateTime: new Date().toDateString(),
    text: '',
    resolved: false,
    anchorPos: [Math.max(0, x), Math.max(0, y), 0, 0],
    rectanglesOriginal: [],
  };
  list.docLayer.newAnnotation(record);
  return record;
}

/** What is being written belongs where the core has its caret or cursor, of which it may have told just now. */
export function followPlace(list: CommentSection): void {
  const unsaved = list.getComment(unsavedId);
  if (!unsaved || !app.view.commentHasFocus) return;
  list.docLayer.newAnnotation(unsaved.data);
  unsaved.setData(unsaved.data);
}

/** It has turned out that the cell has a comment already, and what was begun goes on there. */
function joinComment(list: CommentSection): void {
  const unsaved = list.getComment(unsavedId);
  const existing = findInCell(list);
  if (!existing || !unsaved?.box.isEdit || !app.view.commentHasFocus) return;
  existing.showBesideCell();
  list.commands.goOnIn(existing.box, unsaved.box);
}

/** The comment of the cell with the cursor, which has one at most. */
export function findInCell({ all, docLayer }: CommentSection) {
  if (!docLayer.isTabulo()) return undefined;
  const [x, y, width, height] = app.file.tabulo.cellCursor.rectangle.twips;
  return all.find(({ data: { id, tab, cellPos } }) => {
    if (id === unsavedId || tab !== docLayer._selectedPart || !cellPos) return false;
    const [left, top] = cellPos;
    return left >= x && left < x + width && top >= y && top < y + height;
  });
}
