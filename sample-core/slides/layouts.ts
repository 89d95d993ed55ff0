/*
 * Knows the boxes of each slide layout and puts shapes into them. A table leads from a layout
 * number to boxes, and placeIn makes a shape from a box, either a new placeholder or an existing
 * shape moved there. New slides take the first way, while assignLayout matches the shapes of a
 * slide to the boxes and makes its changes through the Editor.
 */
import type { Editor } from './presentation-document';
import type { Shape, Slide } from './presentation';
import type { Rectangle } from '../shared/rectangle';
import { isEmpty } from './text-content';

type Role = NonNullable<Shape['placeholder']>;

interface Box extends Rectangle {
  role: Role;
  align?: Shape['align'];
  isVertical?: boolean;
}

const title: Box = { role: 'title', x: 825, y: 600, width: 12_750, height: 900 };
const verticalTitle: Box = { ...title, x: 12_300, width: 1275, height: 6900, isVertical: true };
const gap = 450;

/** All but the title share the room below it, in columns of boxes. */
function contents(...rowsOfColumns: number[]): Box[] {
  // With two columns each is (12,750 - 450) / 2 = 6150 wide, so the second begins at 825 + 6150 +
  // 450 = 7425. Two rows in a column are (5400 - 450) / 2 = 2475 high.
  const width = (title.width - gap * (rowsOfColumns.length - 1)) / rowsOfColumns.length;
  return rowsOfColumns.flatMap((rows, column) => {
    const height = (5400 - gap * (rows - 1)) / rows;
    return Array.from({ length: rows }, (_, row): Box => ({
      role: 'content',
      x: title.x + column * (width + gap),
      y: 2100 + row * (height + gap),
      width,
      height,
    }));
  });
}

const besideTitle: Box = { role: 'content', x: 825, y: 600, width: 11_025, height: 6900 };
const [left, right] = contents(1, 1) as [Box, Box];
/**
 * Boxes come column by column, so the third is the top of the right column.
 */
const [upperLeft, lowerLeft, upperRight] = contents(2, 2) as [Box, Box, Box];
const [whole] = contents(1) as [Box];
const lowerHalf: Box = { ...lowerLeft, width: whole.width };

/** By the numbers that pages know them by. */
const layouts: Record<number, Box[]> = {
  0: [
    { role: 'title', x: 1425, y: 2550, width: 11_550, height: 1500, align: 'center' },
    { role: 'subtitle', x: 1425, y: 4350, width: 11_550, height: 1050, align: 'center' },
  ],
  1: [title, whole],
  3: [title, left, right],
  12: [title, ...contents(1, 2)],
  14: [title, ...contents(2)],
  15: [title, ...contents(2, 1)],
  16: [title, upperLeft, upperRight, lowerHalf],
  18: [title, ...contents(2, 2)],
  19: [title],
  20: [],
  27: [
    verticalTitle,
    { ...besideTitle, height: 3225 },
    { ...besideTitle, y: 600 + 3225 + gap, height: 3225 },
  ],
  28: [verticalTitle, { ...besideTitle, isVertical: true }],
  29: [title, { ...whole, isVertical: true }],
  30: [title, left, { ...right, isVertical: true }],
  32: [{ role: 'content', x: 1425, y: 3300, width: 11_550, height: 1500, align: 'center' }],
  34: [title, ...contents(2, 2, 2)],
};

const titleOnly = 19;
const blank = 20;

/** Slides that were not made from a layout tell what comes nearest. */
export function layoutOf({ layout, shapes }: Slide): number {
  return layout ?? (shapes.some(isTitle) ? titleOnly : blank);
}

/** The one to begin a slide with that follows another: a talk has one title slide. */
export function layoutAfter(slide: Slide): number {
  return slide.layout === undefined || slide.layout === 0 ? 1 : slide.layout;
}

export function newPlaceholders(layout: number): Shape[] {
  // Each call makes new records, so slides never share a placeholder, whose identity hangs on its
  // object.
  return (layouts[layout] ?? []).map((box) => placeIn(box));
}

/** Puts what is there into the boxes of the layout. What finds no box stays where it is, unless it is empty. */
export function assignLayout(editor: Editor, part: number, layout: number): void {
  const boxes = layouts[layout];
  const slide = editor.slides[part];
  if (!boxes || !slide) return;
  // Kept in slide order, so the first fitting shape gets the first box. Shapes that are neither
  // placeholders nor titles take no part.
  const free = new Set(slide.shapes.filter((shape) => shape.placeholder ?? isTitle(shape)));
  editor.changeSlide(part, { ...slide, layout });
  for (const box of boxes) {
    // Only titles are told apart: a subtitle may fill a content box, and the other way round.
    const isFor = (shape: Shape): boolean => isTitle(shape) === (box.role === 'title');
    const shape = [...free].find(isFor);
    if (!shape) {
      editor.insertShape(part, placeIn(box));
      continue;
    }
    free.delete(shape);
    editor.changeShape({ part, index: editor.slides[part]!.shapes.indexOf(shape) }, placeIn(box, shape));
  }
  // Each removal shifts the shapes behind it, so the index is looked up anew on the current slide.
  for (const shape of free)
    if (isEmpty(shape)) editor.removeShape({ part, index: editor.slides[part]!.shapes.indexOf(shape) });
}

function isTitle({ kind }: Shape): boolean {
  return kind === 'title';
}

function newBox(role: Role): Partial<Shape> & Pick<Shape, 'kind'> {
  if (role === 'title') return { kind: 'title' };
  return { kind: 'text', size: 400, ...(role === 'content' && { text: [{ list: 'bullet', text: '' }] }) };
}

/** Vertical text is a box that lies on its side. */
function placeIn({ role, align, isVertical, ...box }: Box, shape?: Shape): Shape {
  // The vertical title's box of 1275 by 6900 gives a shape of 6900 by 1275 around the same middle,
  // at x 12,300 + (1275 - 6900) / 2, rounded to 9488. Turned by 270 degrees, it covers the box.
  const [width, height] = isVertical ? [box.height, box.width] : [box.width, box.height];
  // An empty shape starts afresh for its role. One with content keeps its looks, but not the turn
  // and alignment that an earlier layout may have given it.
  const { angle: _angle, align: _align, ...looks } = shape && !isEmpty(shape) ? shape : newBox(role);
  return {
    ...looks,
    placeholder: role,
    x: Math.round(box.x + (box.width - width) / 2),
    y: Math.round(box.y + (box.height - height) / 2),
    width: Math.round(width),
    height: Math.round(height),
    ...(align && { align }),
    ...(isVertical && { angle: 270 }),
  };
}
