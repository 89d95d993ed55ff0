/*
 * Drives the slide commands with messages like those of a page, and checks the order of the
 * slides, the views and what is told back. In `names` a space parts the slides and a plus sign the
 * texts on one slide, so `d+` is a slide with d and an empty box. Some tests empty `told` before
 * they wait for a message, so that an earlier one can't count.
 */
import { expect, test } from 'vitest';
import { letterKey, Modifier } from '../../protocol/keys';
import { idOf } from '../identities';
import { TestSlides } from '../test-slides';

test('slides are copied, moved and deleted, and all of it can be undone', () => {
  const slides = new TestSlides('a', 'b', 'c', 'd');
  // The copy of a becomes part 1 and is marked; c, now at part 3, is marked too, and both go to
  // the front.
  slides.send('.vyn:DuplicatePage', 'selectclientpart part=3 how=1', 'moveselectedclientparts position=-1');
  expect([slides.names, slides.view.part, [...slides.view.selectedParts]]).toEqual(['a c a b d', 0, [0, 1]]);
  // Position 3 counts the slides before the move: of a, c, a and b, the unmarked a and b stay in
  // front.
  slides.send('moveselectedclientparts position=3');
  expect(slides.names).toBe('a b a c d');
  slides.send('.vyn:DeletePage');
  expect(slides.names).toBe('a b d');
  // Takes back the deletion, both moves and the copy.
  slides.send('.vyn:Undo', '.vyn:Undo', '.vyn:Undo', '.vyn:Undo');
  expect([slides.names, slides.view.part]).toEqual(['a b c d', 0]);
});

test('slides are cut and pasted, and Ctrl+M makes a new one, also while one writes', () => {
  const slides = new TestSlides('a', 'b', 'c');
  slides.send('selectclientpart part=1 how=1', '.vyn:Copy', '.vyn:Paste');
  expect(slides.names).toBe('a b a b c');
  slides.send('.vyn:Cut');
  expect(slides.names).toBe('a b c');
  slides.send('setclientpart part=2', '.vyn:Paste');
  expect(slides.names).toBe('a b c a b');
  const newSlide = `key type=input char=0 key=${letterKey('M') + Modifier.control}`;
  // The first new slide takes the d, and the second one comes behind it while that text is still
  // being written.
  slides.send(newSlide, 'textinput id=0 text=d', newSlide);
  expect(slides.names).toBe('a b c a d+ + b');
});

test('others keep their slide and their shape, and slides their identifiers', async () => {
  const slides = new TestSlides('a', 'b');
  const other = slides.join();
  slides.sendFrom(other, 'setclientpart part=1', 'mouse type=buttondown x=1500 y=1500 count=1 buttons=1');
  const before = slides.session.slides.map(idOf);
  // The new slide becomes part 1, so the other user has to move on to part 2 along with the
  // selection.
  slides.send('.vyn:InsertPage');
  expect([other.part, other.selectedShape]).toEqual([2, { part: 2, index: 0 }]);
  const [fields, ...ids] = (await slides.hear('status')).split('\n');
  expect(fields).toContain('parts=3 current=1 selectedparts=1');
  expect([ids[0], ids[2]]).toEqual(before);
  slides.send('setclientpart part=2', '.vyn:DeletePage');
  expect([other.part, other.selectedShape]).toEqual([1, undefined]);
});

test('who deletes a shape sees it go, also when the slide has another number at that moment', async () => {
  const slides = new TestSlides('a', 'b');
  const other = slides.join();
  slides.send('setclientpart part=1', 'mouse type=buttondown x=1500 y=1500 count=1 buttons=1');
  await slides.hear('graphicselection: 1');
  // The insertion moves b from part 1 to part 2 before its shape is deleted.
  slides.sendFrom(other, '.vyn:InsertPage').send('removetextcontext id=0 before=0 after=1');
  await slides.hear('graphicselection: EMPTY');
});

test('a new last slide does not look like one that was deleted', async () => {
  const slides = new TestSlides('a', 'b');
  slides.send('setclientpart part=1', 'tilecombine part=1 width=256 height=256 tileposx=0 tileposy=0');
  slides.send('.vyn:DeletePage');
  slides.told.length = 0;
  // The page asked for tiles of part 1 while that was b, so it must hear that they are outdated.
  slides.send('.vyn:InsertPage');
  expect(await slides.hear('invalidatetiles')).toContain('part=1 ');
});

test('the last slide stays, and the page hears that it did', async () => {
  const slides = new TestSlides('a');
  slides.session.update();
  await slides.hear('status');
  slides.told.length = 0;
  // No slide goes, but the command makes the view forget its status, and so it is told again.
  slides.send('.vyn:DeletePage');
  expect(await slides.hear('status')).toContain('parts=1 current=0');
});

test('a layout takes in what is on the slide, and leaves no empty boxes of the one before', () => {
  const layout = (id: number): string =>
    `.vyn:AssignLayout {"WhatPage":{"value":"1"},"WhatLayout":{"value":"${id}"}}`;
  const slides = new TestSlides('a').send('.vyn:InsertPage');
  const write = (index: number, text: string): void => {
    const place = { part: 1, index };
    const shape = slides.session.slides[1]!.shapes[index]!;
    slides.session.edit(slides.view, (editor) => editor.changeShape(place, { ...shape, text }));
  };
  write(1, 'one');
  slides.send(layout(18));
  expect(slides.names).toBe('a +one+++');
  write(3, 'two');
  // Only two filled boxes are left to carry over, so the text at index 3 ends up at index 2.
  slides.send(layout(19));
  expect(slides.names).toBe('a +one+two');
  // Takes back both layouts and the text written between them, but not the first text.
  slides.send('.vyn:Undo', '.vyn:Undo', '.vyn:Undo');
  expect([slides.names, slides.session.slides[1]!.layout]).toEqual(['a +one', 1]);
});

test('new pages of a drawing are empty', async () => {
  const slides = new TestSlides('a');
  // The session's type follows the name of the file.
  Object.assign(slides.session.file, { name: 'Test.drawing' });
  slides.send('.vyn:InsertPage');
  expect([slides.names, (await slides.hear('status')).split(' ')[1]]).toEqual(['a ', 'type=drawing']);
});
