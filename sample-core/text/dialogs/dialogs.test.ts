/*
 * Plays the part of a page: it opens dialogs by command, uses their controls, and looks at the
 * paragraphs and at the windows that were told. Some controls act on the text at once, as in the
 * sidebar, others only when the dialog is confirmed. The last tests make sure that the language
 * changes what people read and write, but not what is stored.
 */
import { expect, test } from 'vitest';
import { TestText } from '../test-text';

/**
 * The third value is the answer of the dialog: 1 takes the choices over, 0 drops them.
 */
const ok = ['ok', 'click', '1', 'responsebutton'] as const;
const cancel = ['cancel', 'click', '0', 'responsebutton'] as const;

test('the character dialog changes only what one has chosen, and nothing when it is cancelled', () => {
  const text = new TestText({ text: [{ bold: true, text: 'one' }, ' two'] });
  // The selection mixes bold and plain letters, so a dialog that wrote back all its fields would
  // make them alike.
  text.select('one two').send('.vyn:FontDialog');
  text
    .use('font', 'selected', '0;DejaVu Sans', 'combobox')
    .use('script-super', 'change', 'true', 'radiobutton');
  text.use(...ok);
  const look = { font: 'DejaVu Sans', script: 'super' };
  const expected = [
    {
      text: [
        { ...look, bold: true, text: 'one' },
        { ...look, text: ' two' },
      ],
    },
  ];
  // Both parts have the new font and script, while only the first is still bold.
  expect(text.paragraphs).toEqual(expected);
  expect(text.lastWindow.action).toBe('close');

  text
    .send('.vyn:FontDialog')
    .use('bold', 'change', 'false', 'checkbox')
    .use(...cancel);
  expect(text.paragraphs).toEqual(expected);
});

test('the paragraph dialog takes lengths in centimetres', () => {
  const text = new TestText({ text: 'a' }).send('.vyn:ParagraphDialog');
  // Sends both events that a field can give for one input. The indent must still come out as 1 cm.
  text.use('indent', 'change', '1', 'spinfield').use('indent', 'value', '1', 'spinfield');
  text.use('lineSpacing', 'value', '200', 'spinfield').use('align-right', 'change', 'true', 'radiobutton');
  text.use(...ok);
  // 1 cm is 567 twentieths of a point, as 1440 / 2.54 is about 566.9. A spacing of 200 percent is
  // stored as 2.
  expect(text.paragraphs).toEqual([{ indent: 567, lineSpacing: 2, align: 'right', text: 'a' }]);
});

test('places are found and replaced one by one, or all in one go', () => {
  // Only the first "cat" is selected, which is where the search begins.
  const text = new TestText({ text: 'cat Cat concat cat' }).select('cat').send('.vyn:SearchDialog');
  const press = (id: string): TestText => text.use(id, 'click', 'undefined', 'pushbutton');
  text.use('replaceterm', 'change', 'dog', 'combobox').use('wholewords', 'change', 'true', 'checkbox');
  press('replace');
  // The first replacement has moved on to the next place, and "Cat" counts although its case
  // differs.
  expect(text.session.selectedText(text.view).text).toBe('Cat');
  press('replaceall');
  // As only whole words count, "concat" stays. The two places left are "Cat" and the last "cat".
  expect(text.paragraphs).toEqual([{ text: 'dog dog concat dog' }]);
  expect(text.lastWindow).toMatchObject({ control: { id: 'result', text: 'Replaced 2 places.' } });
  text.send('.vyn:Undo');
  // One undo takes back both places of the second button, but not the single replacement before.
  expect(text.paragraphs).toEqual([{ text: 'dog Cat concat cat' }]);
});

test('a button with a menu opens its pop-up and closes it, and what is chosen there goes into the text', () => {
  const text = new TestText({ text: 'a' }).send('.vyn:SidebarShow');
  // Kept now, because the pop-up becomes the last window as soon as it opens.
  const sidebar = text.lastWindow.id;
  const toggle = `dialogevent ${sidebar} {"id":"listtools","cmd":"togglemenu","data":".vyn:DefaultBullet","type":"toolbox"}`;
  // The same message opens the pop-up, closes it, and opens it again below.
  text.send(toggle);
  expect(text.lastWindow).toMatchObject({ type: 'modalpopup', popupParent: 'listtools' });
  text.send(toggle);
  expect(text.lastWindow).toMatchObject({ action: 'close' });
  text.send(toggle).use('bullet3', 'click', 'undefined', 'pushbutton');
  expect(text.paragraphs).toEqual([{ list: 'bullet', bullet: '✓', text: 'a' }]);
});

test('the sidebar acts at once, and follows what is selected', async () => {
  const text = new TestText({ style: 'Title', text: 'a' }, { text: 'b' })
    .select('b')
    .send('.vyn:SidebarShow');
  expect(text.lastWindow).toMatchObject({ jsontype: 'sidebar', children: [{ id: 'PropertyDeck' }] });
  text.use('applystyle', 'selected', '4;Heading 1', 'combobox');
  expect(text.paragraphs[1]).toEqual({ style: 'Heading 1', text: 'b' });
  // Forgets what was told so far, so that only news caused by the next selection is found.
  text.told.length = 0;
  text.select('a');
  // The sidebar follows a little later than the selection, so the test lets the waiting work run
  // first.
  await new Promise(setImmediate);
  const updates = text.told.filter((message) =>
    message.includes('"control":{"type":"listbox","id":"applystyle"'),
  );
  expect(updates.at(-1)).toContain('"text":"Title"');
});

test('a German reads German, but what was written stays as it is', () => {
  const text = new TestText({ text: 'Title' }).select('Title');
  text.view.language = 'de-DE';
  text.send('.vyn:SearchDialog');
  const window = JSON.stringify(text.lastWindow);
  expect(window).toContain('"text":"Schließen"');
  // The searched word comes from the text and must not turn into "Titel", though a style of that
  // name is translated.
  expect(window).toContain('"id":"searchterm","text":"Title"');
  text.send('.vyn:SidebarShow').use('applystyle', 'selected', '2;Titel', 'combobox');
  // Chosen as "Titel", stored as "Title".
  expect(text.paragraphs).toEqual([{ style: 'Title', text: 'Title' }]);
});

// The German row has a decimal comma. Both rows must end in the same stored style and the number
// 9.5.
test.each([
  ['de', 'Textkörper', '9,5'],
  ['en', 'Text Body', '9.5'],
])('styles and sizes stand in the sidebar as people write them: %s', (language, style, size) => {
  const text = new TestText({ text: 'a' }).select('a');
  text.view.language = language;
  text.send('.vyn:SidebarShow').use('fontsizecombobox', 'selected', `0;${size}`, 'combobox');
  text.use('applystyle', 'selected', `1;${style}`, 'combobox');
  expect(text.paragraphs).toEqual([{ style: 'Text body', size: 9.5, text: 'a' }]);
  // Shown anew, the sidebar has to write the stored values in the language of the view again.
  text.send('.vyn:SidebarShow');
  const window = JSON.stringify(text.lastWindow);
  for (const shown of [style, size]) expect(window).toContain(`"text":"${shown}"`);
});
