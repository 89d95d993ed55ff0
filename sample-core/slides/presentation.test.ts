import { expect, test } from 'vitest';
import { readPresentation } from './presentation';
import { PresentationDocument } from './presentation-document';
import { layOutText, placesOfText } from './slide-text';

const ann = {};
const box = { kind: 'text', x: 100, y: 200, width: 3000, height: 1000 } as const;

test('what the file holds beside what we know stays in it, and undoing all leaves no change', () => {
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

test.each([
  ['[]', 'There are no slides.'],
  ['{"slides":[{}]}', 'The slide 1 has no good "shapes"'],
  [JSON.stringify({ slides: [{ shapes: [box, { ...box, width: 0 }] }] }), 'shape 2 of slide 1'],
  [JSON.stringify({ slides: [{ shapes: [{ ...box, fill: 'url(#a)' }] }] }), 'no good "fill"'],
])('a damaged file is refused with a reason: %s', (json, reason) => {
  expect(() => readPresentation(json)).toThrow(reason);
});

test('text is broken to fit, and a piece that runs over a line end has a place on both lines', () => {
  const shape = { ...box, text: 'Leave after dinner, arrive before breakfast\nSleep' };
  const lines = layOutText(shape);
  expect(lines.length).toBeGreaterThan(2);
  for (const { text, start, width } of lines) {
    expect(shape.text.slice(start)).toContain(text);
    expect(width).toBeLessThanOrEqual(box.width);
  }
  const secondStart = lines[1]!.start;
  const places = placesOfText(shape, { start: secondStart - 3, end: secondStart + 3 });
  expect(places.map(({ y }) => y)).toEqual([lines[0]!.y, lines[1]!.y].map(Math.round));
});
