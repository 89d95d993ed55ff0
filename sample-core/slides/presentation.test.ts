/*
 * Tries out reading, editing and writing a presentation, together with its text. Documents are
 * built from JSON made here, changed through the Editor, and compared as JSON or by single fields.
 * Text is checked by where its letters land and by a round trip through reading and writing.
 */
import { expect, test } from 'vitest';
import { readPresentation, titleOfSlide } from './presentation';
import { PresentationDocument } from './presentation-document';
import { placesOfText, placeText } from './slide-text';
import { readShapeText, writeShapeText } from './text-content';

const ann = {};
const box = { kind: 'text', x: 100, y: 200, width: 3000, height: 1000 } as const;

test('what the file holds beside what we know stays in it, and undoing all leaves no change', () => {
  // Indent and final line break are those of writePresentation, so that the texts can be compared
  // letter by letter.
  const json = `${JSON.stringify({ author: 'Ann', slides: [{ notes: 'Smile', shapes: [{ ...box, link: '#' }] }] }, null, 2)}\n`;
  const document = new PresentationDocument(json);
  document.edit(ann, (editor) =>
    editor.changeShape({ part: 0, index: 0 }, { ...document.slides[0]!.shapes[0]!, x: 500 }),
  );
  expect(JSON.parse(document.json)).toMatchObject({
    author: 'Ann',
    slides: [{ notes: 'Smile', shapes: [{ x: 500, link: '#' }] }],
  });
  document.undo(ann);
  // Comparing text rather than parsed values also demands that the fields are back in their old
  // order.
  expect(document.json).toBe(json);
});

test('a drag is taken back as a whole, and nothing before it', () => {
  const document = new PresentationDocument(JSON.stringify({ slides: [{ shapes: [box] }] }));
  const moveTo = (x: number, drag?: object): unknown =>
    document.edit(
      ann,
      (editor) => editor.changeShape({ part: 0, index: 0 }, { ...document.slides[0]!.shapes[0]!, x }),
      drag,
    );
  // Each object stands for one drag. The first takes x from 100 to 200, the second by 300 and 400
  // to 500. The third undo finds nothing left, so 100 stays.
  const [first, second] = [{}, {}];
  moveTo(200, first);
  for (const x of [300, 400, 500]) moveTo(x, second);
  const place = (): number => document.slides[0]!.shapes[0]!.x;
  const places = ['undo', 'undo', 'undo', 'redo', 'redo'] as const;
  expect(
    places.map((way) => {
      document[way](ann);
      return place();
    }),
  ).toEqual([200, 100, 100, 200, 500]);
});

test('text is broken to fit, and a piece that runs over a line end has a place on both lines', () => {
  const text = 'Leave after dinner, arrive before breakfast\nSleep';
  const shape = { ...box, text };
  const { layout } = placeText(shape);
  // There are two paragraphs, so a third line means that one was broken.
  expect(layout.lineCount).toBeGreaterThan(2);
  const { start } = layout.lineAt(1);
  // Reaches three letters to either side of where a line starts, and so covers parts of two lines.
  const places = placesOfText(shape, { start: start - 3, end: start + 3 });
  expect(places).toHaveLength(2);
  expect(places[1]).toMatchObject({ x: box.x, y: places[0]!.y + places[0]!.height });
  for (const { x, width } of places) expect(x + width).toBeLessThanOrEqual(box.x + box.width);
});

test('formats of letters and paragraphs are kept in the file, and a text without any stays a plain one', () => {
  const formatted = [{ align: 'center', text: ['By ', { bold: true, text: 'train' }] }, { text: 'Sleep' }];
  const json = JSON.stringify({ slides: [{ shapes: [{ ...box, kind: 'title', text: formatted }] }] });
  const [slide] = readPresentation(json).slides;
  expect(titleOfSlide(slide!)).toBe('By train Sleep');
  for (const text of [formatted, 'Plain\ntext', ''])
    expect(writeShapeText(readShapeText(text, ''))).toEqual(text);
});

test('an empty file is a talk that begins with its title', () => {
  // Blank input gives one slide with the two boxes of layout 0.
  const [slide] = readPresentation('').slides;
  expect(slide!.shapes.map(({ placeholder }) => placeholder)).toEqual(['title', 'subtitle']);
});
