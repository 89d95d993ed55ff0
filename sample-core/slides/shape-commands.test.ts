/*
 * Sends commands to a presentation of two titled slides and checks after each group of them which
 * kinds of shapes the slides hold.
 */
import { expect, test } from 'vitest';
import { TestSlides } from './test-slides';

const kindsIn = ({ session }: TestSlides, part: number): string =>
  session.slides[part]!.shapes.map(({ kind }) => kind).join(' ');

test('a shape is inserted, copied to another slide, cut and deleted, and all of it can be undone', () => {
  const slides = new TestSlides('a', 'b');
  slides.send('.vyn:SymbolShapes.heart', '.vyn:Copy', '.vyn:Paste');
  const [, first, second] = slides.session.slides[0]!.shapes;
  expect([first!.figure, second!.x - first!.x]).toEqual(['symbolshapes_heart', 300]);
  slides.send('.vyn:Cut', 'setclientpart part=1', '.vyn:Paste');
  expect([kindsIn(slides, 0), kindsIn(slides, 1)]).toEqual(['title figure', 'title figure']);
  slides.send('removetextcontext id=0 before=0 after=1');
  expect(kindsIn(slides, 1)).toBe('title');
  // The five edits to take back are the insertion, both pastes, the cut and the deletion. Copying
  // and going to another slide leave nothing to undo.
  for (let step = 0; step < 5; step += 1) slides.send('.vyn:Undo');
  expect([kindsIn(slides, 0), kindsIn(slides, 1), slides.view.part]).toEqual(['title', 'title', 0]);
});
