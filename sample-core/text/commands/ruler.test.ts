/*
 * Sends ruler messages to a small text and checks the formats, the saved margins and the caret
 * positions that come of them. Lengths in messages are parts of the page width of 12240, except
 * for tab stops, while results are in twips.
 */
import { expect, test } from 'vitest';
import { TestText } from '../test-text';
import { formattedFile } from '../text-file';

function growMargin(name: string, part: number): string {
  return `.vyn:RulerChangeState {"${name}":{"type":"string","value":${part}}}`;
}

function indent(name: string, part: number): string {
  return `.vyn:ParagraphChangeState {"${name}":{"type":"string","value":${part}}}`;
}

/**
 * An index of -1 matches no stop, so the position is added and nothing is replaced.
 */
function tabStop(index: number, position: number, isRemoved = false): string {
  const parameters = { Index: { value: index }, Position: { value: position }, Remove: { value: isRemoved } };
  return `.vyn:ChangeTabStop ${JSON.stringify(parameters)}`;
}

function marginsIn({ session }: TestText): unknown {
  return JSON.parse(formattedFile.write(session.document.whole)).margins;
}

test('margins are those of the whole text, are undone, and stay when the first paragraph changes', () => {
  const text = new TestText({ text: 'one' }, { style: 'Title', text: 'two' });
  const xOf = (offset: number): number => text.session.layout.caretAt(offset).x;
  text.select('two|').send(growMargin('Margin1', 0.1));
  // A tenth of 12240 is 1224, and 1440 + 1224 = 2664. The caret stood in the second paragraph, yet
  // the first one moves too.
  expect([xOf(0), xOf(4)]).toEqual([2664, 2664]);

  text.select('one').send('.vyn:ResetAttributes');
  expect(marginsIn(text)).toEqual({ left: 2664, right: 1440 });
  expect(text.paragraphs.some((paragraph) => 'pageMargins' in paragraph)).toBe(false);
  const file = formattedFile.write(text.session.document.whole);
  // Reading the file and writing it again must lose nothing, margins included.
  expect(formattedFile.write(formattedFile.read(file))).toBe(file);

  while (text.session.canUndo(text.view)) text.send('.vyn:Undo');
  // With every step undone the file names no margins at all, and the text starts at 1440 again.
  expect([xOf(0), marginsIn(text)]).toEqual([1440, undefined]);
});

test('margins leave room for a text, and a page hears of them also when nothing has changed', async () => {
  const text = new TestText({ text: 'one' }).send(growMargin('Margin2', 5));
  // Five page widths are far too much, so the right margin stops where 1440 is left for the text
  // beside the left margin: 12240 - 2880 = 9360.
  expect(marginsIn(text)).toEqual({ left: 1440, right: 12240 - 2 * 1440 });
  const timesTold = (): number => text.told.filter((message) => message.startsWith('rulerupdate:')).length;
  await expect.poll(timesTold).toBe(1);
  // The margin is at its limit already, so this changes nothing, but the page must still be told a
  // second time.
  text.send(growMargin('Margin2', 5));
  await expect.poll(timesTold).toBe(2);
});

// Each row gives the format before, the messages and the format after. A tenth of the page is
// 1224. The list adds 420 by itself, so 804 is stored for its item. The first line would go to
// -1224 but stops at -500, where the indent is used up.
test.each<[string, object, string[], object]>([
  ['the left indent', {}, [indent('LeftParaIndent', 0.1)], { indent: 1224 }],
  ['the right indent', {}, [indent('RightParaIndent', 0.1)], { rightIndent: 1224 }],
  [
    'a hanging first line, never left of the margin',
    { indent: 500 },
    [indent('FirstLineIndent', -0.1)],
    { indent: 500, firstLine: -500 },
  ],
  [
    'the indent of a list item, with what the list adds',
    { list: 'bullet' },
    [indent('LeftParaIndent', 0.1)],
    { list: 'bullet', indent: 804 },
  ],
  ['tab stops in order', {}, [tabStop(-1, 2000.4), tabStop(-1, 1000)], { tabs: [1000, 2000] }],
  ['a tab stop that is moved', { tabs: [1000, 2000] }, [tabStop(0, 3000)], { tabs: [2000, 3000] }],
  ['the last tab stop deleted', { tabs: [1000] }, [tabStop(0, 0, true)], {}],
])('the ruler changes %s', (_what, before, messages, after) => {
  const text = new TestText({ ...before, text: 'one' }).select('one|').send(...messages);
  expect(text.paragraphs).toEqual([{ ...after, text: 'one' }]);
});

test('a tab leads to the next tab stop, wherever the text before it ends', () => {
  const text = new TestText({ tabs: [2000, 5000], text: 'a\tb\tc' }, { tabs: [2000], text: 'longer\tb' });
  const xOf = (words: string): number =>
    text.session.layout.caretAt(text.session.text.indexOf(words)).x - 1440;
  // Offset 13 is the "b" of the second paragraph, which indexOf would not reach. It lands on 2000
  // like the "b" of the first, though the word before it is longer.
  expect([xOf('b\tc'), xOf('c\n'), xOf('b\tc'), text.session.layout.caretAt(13).x - 1440]).toEqual([
    2000, 5000, 2000, 2000,
  ]);
});
