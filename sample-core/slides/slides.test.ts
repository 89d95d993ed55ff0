/*
 * Checks, with two users on one document, that undo and redo follow each user's own steps and fit
 * them to what the other has done since.
 */
import { expect, test } from 'vitest';
import { PresentationDocument } from './presentation-document';

/**
 * Two empty objects differ by identity alone, which is enough to tell the users apart.
 */
const [ann, ben] = [{}, {}];
const box = { kind: 'text', x: 100, y: 200, width: 3000, height: 1000 } as const;

function open(...names: string[]): PresentationDocument {
  const slides = names.map((text) => ({ shapes: [{ ...box, text }] }));
  return new PresentationDocument(JSON.stringify({ slides }));
}

const namesOf = ({ slides }: PresentationDocument): string =>
  slides.map(({ shapes }) => shapes.map(({ text }) => text).join('+')).join(' ');

test('each user takes back only what is their own, wherever others have moved it', () => {
  const document = open('a', 'b', 'c');
  const [a, b] = document.slides;
  document.edit(ann, (editor) => editor.removeSlide(b!));
  document.edit(ben, (editor) => editor.insertSlide(0, { shapes: [{ ...box, text: 'new' }] }));
  document.edit(ben, (editor) => editor.changeShape({ part: 1, index: 0 }, { ...a!.shapes[0]!, text: 'A' }));
  document.edit(ann, (editor) =>
    editor.changeShape({ part: 1, index: 0 }, { ...editor.slides[1]!.shapes[0]!, x: 7 }),
  );
  // Only the text goes back from "A" to "a": Ben's step holds just the field that he changed, so
  // Ann's x stays.
  document.undo(ben);
  expect([namesOf(document), document.slides[1]!.shapes[0]!.x]).toEqual(['new a c', 7]);
  // First x returns to 100, then b comes back behind a, now at index 2 instead of 1.
  document.undo(ann);
  document.undo(ann);
  expect(namesOf(document)).toBe('new a b c');
  document.undo(ben);
  document.redo(ann);
  expect(namesOf(document)).toBe('a c');
});

test('the last slide stays, whoever takes back the others', () => {
  const document = open('a');
  document.edit(ann, (editor) => editor.insertSlide(1, { shapes: [{ ...box, text: 'b' }] }));
  document.edit(ben, (editor) => editor.removeSlide(editor.slides[0]!));
  // Without b no slide would be left, so `place` gives undefined and nothing is undone.
  expect([document.undo(ann), namesOf(document)]).toEqual([[], 'b']);
});
