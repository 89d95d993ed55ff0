/*
 * Runs the shape commands as a page would send them, and checks the slides that result. TestSlides
 * keeps whole slides, and its `names` joins the texts of one slide with + and the slides with a
 * space. TestShapes puts given shapes on a slide, and `join` brings a user who clicks, types and
 * sends. Most of these tests end with an undo, since one gesture has to come back as one step,
 * whatever else it has changed.
 */
import { expect, test } from 'vitest';
import { Key } from '../../protocol/keys';
import { Request } from '../../protocol/request';
import { pointsOf } from '../outline';
import type { Shape } from '../presentation';
import { TestShapes } from '../test-shapes';
import { TestSlides } from '../test-slides';

const kindsIn = ({ session }: TestSlides, part: number): string =>
  session.slides[part]!.shapes.map(({ kind }) => kind).join(' ');

test('a shape is inserted, copied to another slide, cut and deleted, and all of it can be undone', () => {
  const slides = new TestSlides('a', 'b');
  // Pasting selects the copy, so the Cut below takes the second heart and leaves the first.
  slides.send('.vyn:SymbolShapes.heart', '.vyn:Copy', '.vyn:Paste');
  const [, first, second] = slides.session.slides[0]!.shapes;
  expect([first!.figure, second!.x - first!.x]).toEqual(['symbolshapes_heart', 300]);
  slides.send('.vyn:Cut', 'setclientpart part=1', '.vyn:Paste');
  expect([kindsIn(slides, 0), kindsIn(slides, 1)]).toEqual(['title figure', 'title figure']);
  slides.send('removetextcontext id=0 before=0 after=1');
  expect(kindsIn(slides, 1)).toBe('title');
  // The five steps are the insertion, the paste, the cut, the paste on the other slide and the
  // deletion. Copying changes nothing and so takes no step. The last undo also leads the view back
  // to slide 0.
  for (let step = 0; step < 5; step += 1) slides.send('.vyn:Undo');
  expect([kindsIn(slides, 0), kindsIn(slides, 1), slides.view.part]).toEqual(['title', 'title', 0]);
});

test('text from elsewhere goes into an empty box, or else brings its own, and undo takes back all of it', () => {
  const slides = new TestSlides('a');
  const paste = (text: string): void =>
    void slides.session.answer(slides.view, new Request('paste mimetype=text/plain'), Buffer.from(text));
  paste('Rome\nOslo');
  // The title already has text, so the two lines come in a box of their own, and a single undo
  // removes box and text together.
  expect(slides.names).toBe('a+Rome\nOslo');
  slides.send('.vyn:Undo');
  expect(slides.names).toBe('a');
  slides.send('.vyn:InsertPage');
  paste('Title');
  // The new slide has two empty boxes. The text goes into the first, and the + at the end stands
  // before the second, which is still empty.
  expect(slides.names).toBe('a Title+');
  // Copied in another document.
  slides.view.clipboard = new Map([['text/html', Buffer.from('<p>Lima</p>')]]);
  slides.send('.vyn:Paste');
  // Nothing is filled here: the second box stays empty, and the copied text brings a third.
  expect(slides.names).toBe('a Title++Lima');
});

const box: Shape = { kind: 'rectangle', x: 1000, y: 1000, width: 2000, height: 1000, fill: '#0f6cbd' };
const line: Shape = { kind: 'line', x: 5000, y: 5000, width: 3000, height: 1000, fill: '#0f6cbd' };

test('a line that is dropped on a shape goes with it, also when that is undone', () => {
  const slides = new TestShapes(box, line);
  const ann = slides.join().click(5000, 5000);
  // Handle 1 is the start of the line. The drop at 2900, 1400 is about 141 away from 3000, 1500,
  // the middle of the right side of the box, and the end jumps there.
  const drop = { HandleNum: { value: 1 }, NewPosX: { value: 2900 }, NewPosY: { value: 1400 } };
  ann.send(`.vyn:MoveShapeHandle ${JSON.stringify(drop)}`);
  const endsOf = (): unknown => pointsOf(slides.shapes[1]!).map(({ x, y }) => [Math.round(x), Math.round(y)]);
  expect(endsOf()).toEqual([
    [3000, 1500],
    [8000, 6000],
  ]);
  ann.click(1500, 1500).send('.vyn:ObjectAlignRight', '.vyn:RotateLeft');
  // On a slide 14,400 wide, aligning moves the middle of the right side from 3000 to 14,400. The
  // quarter turn about the centre of the box at 13,400, 1500 then brings that side to the top,
  // which is 1000 higher at 500. The free end of the line stays.
  const follower = [
    [13_400, 500],
    [8000, 6000],
  ];
  expect(endsOf()).toEqual(follower);
  ann.send('.vyn:Undo', '.vyn:Undo');
  expect(endsOf()).toEqual([
    [3000, 1500],
    [8000, 6000],
  ]);
});

test('shapes go in front of others and behind them, and stay selected', () => {
  const named = (text: string): Shape => ({ ...box, text });
  const slides = new TestShapes(named('a'), named('b'), named('c'));
  const ann = slides.join().click(1500, 1500);
  // All three lie at the same place, so the click has taken c, the front one. Each order is read
  // from back to front, and c is the one that moves in all of them.
  const orders = ['SendToBack', 'ObjectForwardOne', 'BringToFront', 'ObjectBackOne', 'Undo'].map((name) => {
    ann.send(`.vyn:${name}`);
    return slides.shapes.map(({ text }) => text).join('');
  });
  expect(orders).toEqual(['cab', 'acb', 'abc', 'acb', 'abc']);
  expect(ann.view.selectedShape?.index).toBe(2);
});

test('a text box is as high as its text, and keeps the room that it was given', () => {
  const slides = new TestShapes({ ...box, kind: 'text', height: 405 }, { ...box, kind: 'text', y: 4000 });
  const heights = (): number[] => slides.shapes.map(({ height }) => height);
  const ann = slides.join().click(1100, 1100).type('One two three four five six');
  ann.click(1100, 4100).type('One');
  // The first box is too low for six words and grows, while one word leaves the second at the 1000
  // it was given.
  const [grown = 0, given] = heights();
  expect([grown > 800, given]).toEqual([true, 1000]);
  ann.click(1100, 1100).send('.vyn:Undo', '.vyn:Undo', '.vyn:Undo', '.vyn:Undo');
  expect(heights()[0]).toBeLessThan(grown);
});

test('arrow keys move a shape, and all their steps are undone at once; Tab goes to the next one', () => {
  const slides = new TestShapes(box, line);
  const press = (key: number): string => `key type=input char=0 key=${key}`;
  const ann = slides.join().send(press(Key.tab), press(Key.down), press(Key.down), press(Key.left));
  // Each press moves the shape by 57: two down make 1114, and one to the left makes 943. Tab has
  // selected the first shape before that.
  expect(slides.shapes[0]).toMatchObject({ x: 943, y: 1114 });
  ann.send('.vyn:Undo');
  expect(slides.shapes[0]).toEqual(box);
  ann.send(press(Key.tab));
  // Undo has left the first shape selected, so Tab goes on from there to the line.
  expect(ann.view.selectedShape?.index).toBe(1);
});

test('who nudges a shape and deletes it at once sees no frame any more', async () => {
  const document = new TestShapes(box);
  const user = document.join().click(1500, 1500);
  await user.hears();
  // Both go out in one call with nothing awaited between them, so the deletion follows while news
  // of the move may still be due.
  user.send('key type=input char=0 key=1026', 'removetextcontext id=0 before=0 after=1');
  expect(await user.hears()).toContain('graphicselection: EMPTY');
});
