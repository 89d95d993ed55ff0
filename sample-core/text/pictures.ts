import type { OfficeCommand } from '../protocol/office-command';
import { type LetterPicture, pictureLetter } from '../shared/format';
import { fitInto, sizeOfPicture } from '../shared/pictures';
import { contains, describeAround, resizePicture } from '../shared/placement';
import { type Rectangle, writeRectangle } from '../shared/rectangle';
import { StyledText } from '../shared/styled-text';
import { type Caret, selectionOf } from './caret';
import { highestPicture, page } from './layout/page-size';
import { placeIn, type TextLayout } from './layout/text-layout';
import type { TextSession } from './text-session';
import type { TextView } from './text-view';
import { lettersToType } from './typing';

/** A picture in a text, which is a letter there. */
interface PlacedPicture {
  offset: number;
  picture: LetterPicture;
  place: Rectangle;
}

function pictureAtOffset(layout: TextLayout, offset: number): PlacedPicture | undefined {
  const line = layout.lineAt(layout.lineIndexOf(offset));
  const inLine = offset - line.start;
  const { picture } = line.content.text[inLine] === pictureLetter ? line.content.formatAt(inLine) : {};
  if (!picture) return undefined;
  const { width, height } = line.paragraph.sizeOfPicture(picture);
  const x = Math.round(placeIn(line, inLine));
  return { offset, picture, place: { x, y: line.baseline - height, width, height } };
}

/** The offset of the picture at a point. */
export function pictureAtPoint(layout: TextLayout, x: number, y: number): number | undefined {
  const { offset, place } = pictureAtOffset(layout, layout.letterAt(x, y)) ?? {};
  return place && contains(place, { x, y }) ? offset : undefined;
}

/** A picture is selected like any letter, and has a frame while nothing else is. */
export function selectedPicture(layout: TextLayout, caret: Caret): PlacedPicture | undefined {
  const { start, end } = selectionOf(caret);
  return end - start === 1 ? pictureAtOffset(layout, start) : undefined;
}

export function tellPicture(session: TextSession, view: TextView): void {
  const selected = selectedPicture(session.layout, view.caret);
  // Pages show no handles while there is a caret.
  view.tell('caret is shown', `cursorvisible: ${!selected}`, selected ? 'hidden' : '');
  if (!selected) {
    view.tell('picture', 'graphicselection: EMPTY', '');
    return;
  }
  const { place, offset, picture } = selected;
  const info = JSON.stringify({
    id: `${picture.name} ${offset}`,
    isProselGraphic: true,
    // It goes elsewhere by cutting it, like all letters.
    isDraggable: false,
    isRotatable: false,
    handles: describeAround(place),
  });
  view.tell('picture', `graphicselection: ${writeRectangle(place)}, 0, ${info}`);
}

/** Behind the selected one, if there is one: whoever drops a picture on another one wants both. */
export function insertPicture(session: TextSession, view: TextView, name: string): boolean {
  if (!session.canHoldPictures(view)) return false;
  const { start, end } = selectionOf(view.caret);
  const from = selectedPicture(session.layout, view.caret) ? end : start;
  const paragraph = session.layout.paragraphs[session.layout.paragraphIndexOf(from)]!;
  const room = { width: paragraph.widthOf(0), height: highestPicture };
  const picture = { name, ...sizeOfPicture(name, room) };
  const letter = StyledText.of(pictureLetter, { ...lettersToType(session, view), picture });
  session.replace(view, from, end, letter);
  return true;
}

/** The page has dragged one of the handles. */
export function resizeSelected(session: TextSession, view: TextView, command: OfficeCommand): void {
  const selected = selectedPicture(session.layout, view.caret);
  if (!selected) return;
  const { offset, picture, place } = selected;
  const to = { x: command.numberOf('NewPosX'), y: command.numberOf('NewPosY') };
  const { width, height } = resizePicture(place, command.numberOf('HandleNum'), to);
  const size = fitInto({ width, height }, { width: page.width, height: highestPicture });
  const stretch = { start: offset, end: offset + 1 };
  session.formatLetters(view, stretch, () => ({ picture: { name: picture.name, ...size } }));
  // It waits for an answer even if nothing has changed.
  view.repeat('picture');
}
