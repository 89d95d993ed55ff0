/*
 * Lets the mouse select a picture and drag it. A press stores in the view where within the picture
 * it was taken, and later moves use that grip until the button is released. The result tells the
 * caller whether the mouse was meant for a picture.
 */
import { contains, type Point } from '../shared/placement';
import { endEdit } from './cell-editing';
import { tellContextMenu } from './context-menu';
import { areaOfPicture, movePicture } from './model/sheet-pictures';
import { placePicture, screenLayoutOf } from './pictures';
import type { SheetIncoming } from './sheet-answers';
import type { SheetSession } from './sheet-session';
import type { SheetView } from './sheet-view';

/** Selects a picture that is pressed, and moves it along. False where there is none. */
export function pressPicture({ request, session, view }: SheetIncoming): boolean {
  if (view.permission !== 'edit') return false;
  const point = { x: request.numberOf('x'), y: request.numberOf('y') };
  const type = request.textOf('type');
  const { pictureGrip: grip } = view;
  if (type === 'buttondown') return selectAt(session, view, point, request.numberOf('buttons') === 4);
  if (!grip) return false;
  // The grip keeps the picture from jumping to the pointer: taken 200 from its left edge and
  // pulled to x=1500, it lies at 1300.
  if (type === 'buttonup') view.pictureGrip = undefined;
  else if (request.numberOf('buttons') === 1)
    placePicture(session, view, (picture, layout) =>
      movePicture(picture, { x: point.x - grip.x, y: point.y - grip.y }, layout),
    );
  return true;
}

function selectAt(session: SheetSession, view: SheetView, point: Point, isForMenu: boolean): boolean {
  const layout = screenLayoutOf(session, view);
  // Where pictures overlap, the last in the list wins.
  const hit = session
    .sheetOf(view)
    .properties.pictures.findLast((picture) => contains(areaOfPicture(picture, layout), point));
  // A press beside all pictures also comes here, and clears the selection.
  view.selectedPicture = hit?.id;
  session.update();
  if (!hit) return false;
  endEdit(session, view);
  const { x, y } = areaOfPicture(hit, layout);
  view.pictureGrip = { x: point.x - x, y: point.y - y };
  if (isForMenu) tellContextMenu(session, view);
  return true;
}
