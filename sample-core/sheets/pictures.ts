import { randomBytes } from 'node:crypto';
import type { PressedKey } from '../protocol/keys';
import type { OfficeCommand } from '../protocol/office-command';
import { nudgeOf } from '../shared/nudge';
import { previewOfPicture, sizeOfPicture } from '../shared/pictures';
import { describeAround, resizePicture } from '../shared/placement';
import { type Rectangle, writeRectangle } from '../shared/rectangle';
import { copyPicture } from '../shared/uploads';
import type { CommandEntry } from './commands/sheet-command';
import type { Sheet } from './model/sheet';
import {
  areaOfPicture,
  exactLayoutOf,
  movePicture,
  type SheetLayout,
  type SheetPicture,
} from './model/sheet-pictures';
import type { SheetIncoming } from './sheet-answers';
import type { SheetSession } from './sheet-session';
import type { SheetView } from './sheet-view';

const largestSize = { width: 9_000, height: 6_750 };

/** The one that the user has selected on the sheet that he looks at. */
export function selectedPicture(session: SheetSession, view: SheetView): SheetPicture | undefined {
  return session.sheetOf(view).properties.pictures.find(({ id }) => id === view.selectedPicture);
}

export function tellPicture(session: SheetSession, view: SheetView): void {
  const picture = selectedPicture(session, view);
  if (!picture) {
    view.tell('picture', 'graphicselection: EMPTY', '');
    return;
  }
  const sheet = session.sheetOf(view);
  // Pages put the frame into their own pixels, but not its handles.
  const handles = describeAround(onPage(sheet, areaOfPicture(picture, screenLayoutOf(session, view))));
  const info = JSON.stringify({ id: picture.id, type: 22, isRotatable: false, handles });
  const area = writeRectangle(areaOfPicture(picture, exactLayoutOf(sheet)));
  view.tell('picture', `graphicselection: ${area}, 0, ${info}`);
}

export function tellPreview({ session, view }: SheetIncoming): void {
  const picture = selectedPicture(session, view);
  if (!picture) return;
  const size = `width="${picture.width}" height="${picture.height}"`;
  view.send(
    `shapeselectioncontent: <svg xmlns="http://www.w3.org/2000/svg"` +
      ` viewBox="0 0 ${picture.width} ${picture.height}" ${size}>` +
      `<image ${size} preserveAspectRatio="none" href="${previewOfPicture(picture.picture)}"/></svg>`,
  );
}

/** Over the cell that the cursor is in. */
export function insertPicture(
  session: SheetSession,
  view: SheetView,
  name: string,
  size = sizeOfPicture(name, largestSize),
): boolean {
  const sheet = session.sheetOf(view);
  const id = randomBytes(6).toString('hex');
  const { cursor: cell } = view.selectionOn(sheet);
  const picture = { id, picture: name, cell, x: 0, y: 0, ...size };
  session.edit(view, (editor) => editor.setPicture(sheet, undefined, picture));
  view.selectedPicture = id;
  return true;
}

/** False when none is selected, and the user means the cells. */
export function deletePicture(session: SheetSession, view: SheetView): boolean {
  const picture = selectedPicture(session, view);
  if (!picture || view.permission !== 'edit') return false;
  session.edit(view, (editor) => editor.setPicture(session.sheetOf(view), picture, undefined));
  view.selectedPicture = undefined;
  return true;
}

export function copySelectedPicture(session: SheetSession, view: SheetView): boolean {
  const selected = selectedPicture(session, view);
  if (selected) copyPicture(view, selected.picture, selected);
  return selected !== undefined;
}

// ---- Where it is -------------------------------------------------------------------------------------------

export function screenLayoutOf(session: SheetSession, view: SheetView): SheetLayout {
  return { ...view.layoutOf(session.sheetOf(view)), twipsPerPixel: view.twipsPerPixel };
}

/** Sheets that begin at the right have what lies over them at negative x. The way back is the same. */
function onPage({ properties }: Sheet, area: Rectangle): Rectangle {
  return properties.isRightToLeft ? { ...area, x: -area.x - area.width } : area;
}

export function placePicture(
  session: SheetSession,
  view: SheetView,
  change: (picture: SheetPicture, layout: SheetLayout) => SheetPicture,
): void {
  const picture = selectedPicture(session, view);
  if (!picture) return;
  const after = change(picture, screenLayoutOf(session, view));
  const sheet = session.sheetOf(view);
  session.edit(view, (editor) => editor.setPicture(sheet, picture, after), view, view.pictureGrip);
  // The page has moved its frame already and waits for an answer.
  view.repeat('picture');
}

/** False for other keys than arrows, and when the user means the cells. */
export function nudgePicture(session: SheetSession, view: SheetView, key: PressedKey): boolean {
  const by = nudgeOf(key);
  if (!by || !selectedPicture(session, view)) return false;
  const sheet = session.sheetOf(view);
  placePicture(session, view, (picture, layout) => {
    const area = onPage(sheet, areaOfPicture(picture, layout));
    return movePicture(picture, onPage(sheet, { ...area, x: area.x + by.x, y: area.y + by.y }), layout);
  });
  return true;
}

/** The page has dragged it by itself, and tells where it would be on paper. */
function dragPicture(session: SheetSession, view: SheetView, command: OfficeCommand): void {
  if (!command.has('TransformPosX')) return;
  const corner = { x: command.numberOf('TransformPosX'), y: command.numberOf('TransformPosY') };
  const sheet = session.sheetOf(view);
  placePicture(session, view, (picture) => {
    const { width, height } = picture;
    return movePicture(picture, onPage(sheet, { ...corner, width, height }), exactLayoutOf(sheet));
  });
}

function dragHandle(session: SheetSession, view: SheetView, command: OfficeCommand): void {
  const sheet = session.sheetOf(view);
  const place = { x: command.numberOf('NewPosX'), y: command.numberOf('NewPosY'), width: 0, height: 0 };
  const to = onPage(sheet, place);
  placePicture(session, view, (picture, layout) => {
    const area = onPage(sheet, areaOfPicture(picture, layout));
    const resized = onPage(sheet, resizePicture(area, command.numberOf('HandleNum'), to));
    const { width, height } = resized;
    return movePicture({ ...picture, width, height }, resized, layout);
  });
}

export const pictureCommands: CommandEntry[] = [
  // Drags come with it. Its dialog is not here.
  ['.vyn:TransformDialog', { run: dragPicture, state: () => 'disabled' }],
  ['.vyn:MoveShapeHandle', { run: dragHandle }],
];
