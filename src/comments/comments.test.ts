/*
 * Puts the comments of a document between a core that is played and the page, and checks what is
 * shown, what is selected and what is sent. `openTestComments` opens a document with the given
 * comments; `tell` and `receive` then play the messages of the core, while `press`, `field` and
 * the commands act for the user. `socket.take()` hands out what was sent since it was last called,
 * so a call also clears the way for the next check. `field` and `labelsOfMenu` search the whole
 * document, so tests that reach an existing box through them append it to the body first. `app`,
 * `mode` and the timers are shared globals, which single tests set for their own case.
 */
import { expect, test, vi } from 'vitest';
import type { DocumentType } from '../document/document-layer';
import type { Permission } from '../frame/permissions';
import type { DocumentMap } from '../map/map';
import { readComment, unsavedId } from './records';
import { describe, openTestComments, press } from './test-comments';

/**
 * The `!` is for the type checker alone: with no field open this gives null. The first test relies
 * on that to tell commands that ask for a text from those that go out at once.
 */
const field = (): HTMLTextAreaElement =>
  document.querySelector<HTMLTextAreaElement>(
    '.mivo-annotation-edit:not([hidden]) textarea, dialog textarea',
  )!;

/**
 * In the order of the document, so a comparison with this list also checks the order of the
 * entries.
 */
const labelsOfMenu = (): string[] =>
  [...document.querySelectorAll('[role=menuitem]')].map((item) => item.textContent);

/**
 * Two arguments of a command as they stand in its JSON, without the braces, so that a row can take
 * the first alone or both.
 */
const [id, text] = ['"Id":{"type":"string","value":"1"}', '"Text":{"type":"string","value":"New"}'];

// Each row maps the labels of the menu, in their order, to the command that the label must send.
// The kinds of document differ in the command as well as in the choice: removing is
// `DeleteComment` in a text, `DeleteAnnotation` on a slide and `DeleteNote` in a sheet, and a
// reader of a text can still modify and resolve.
test.each<[DocumentType, Permission, Record<string, string>]>([
  [
    'text',
    'edit',
    {
      Modify: `EditAnnotation {${id},${text}}`,
      Reply: `ReplyComment {${id},${text}}`,
      Remove: `DeleteComment {${id}}`,
      'Remove Thread': `DeleteCommentThread {${id}}`,
      Resolve: `ResolveComment {${id}}`,
      'Resolve Thread': `ResolveCommentThread {${id}}`,
    },
  ],
  [
    'presentation',
    'edit',
    {
      Modify: `EditAnnotation {${id},${text}}`,
      Reply: `ReplyToAnnotation {${id},${text}}`,
      Remove: `DeleteAnnotation {${id}}`,
    },
  ],
  ['drawing', 'edit', { Modify: `EditAnnotation {${id},${text}}`, Remove: `DeleteAnnotation {${id}}` }],
  ['spreadsheet', 'edit', { Modify: `EditAnnotation {${id},${text}}`, Remove: `DeleteNote {${id}}` }],
  ['text', 'readonly', { Modify: `EditAnnotation {${id},${text}}`, Resolve: `ResolveComment {${id}}` }],
])('in a %s with the right to %s, the menu offers what the core can do', (docType, permission, commands) => {
  const { comments, socket } = openTestComments([describe('1')], docType, permission);
  const { box } = comments.list.get('1')!;
  document.body.append(box.container);
  for (const [label, command] of Object.entries(commands)) {
    box.setCollapsed(false);
    press('Open menu');
    // Compared before each command, and as a whole: an entry too many, too few or in another place
    // fails, as `Object.keys` keeps the order of the row.
    expect(labelsOfMenu()).toEqual(Object.keys(commands));
    press(label);
    // Modify and Reply open a field and send after a second button, which is named differently for
    // the two. For the others `field()` is null, and the first press has sent the command already.
    if (field()) {
      field().value = 'New';
      press(label === 'Reply' ? 'Reply' : 'Save');
    }
    // Exactly one command for each round. This holds from round to round because `take()` has
    // removed those of the rounds before.
    expect(socket.take().filter((message) => message.startsWith('vyn'))).toEqual([`vyn .vyn:${command}`]);
  }
});

test.each([
  ['beside the document', true],
  ['in the dialog of touch screens', false],
])('a text that cannot go out stays %s, and goes out once when it can', (_where, isDesktop) => {
  const { comments, map, socket } = openTestComments([]);
  vi.spyOn(mode, 'isDesktop').mockReturnValue(isDesktop);
  map.insertComment();
  field().value = 'Why?';
  // As long as this getter gives true, Save must keep the text instead of sending it. It is a spy,
  // so the same comment can be saved again once it gives false.
  const isAway = vi.spyOn(map.textInput, 'isAway', 'get').mockReturnValue(true);
  press('Save');
  // Checks both halves at once: the text is still in its field, and no annotation has gone out.
  // Taking the messages here also means that the list below holds those of the second Save alone.
  expect([field().value, socket.take().join()]).toEqual(['Why?', expect.not.stringContaining('Annotation')]);
  isAway.mockReturnValue(false);
  press('Save');
  const sent = socket.take().filter((message) => message.includes('InsertAnnotation'));
  // The whole list is compared, so two presses of Save must lead to one message and not to two.
  expect(sent).toEqual([
    'vyn .vyn:InsertAnnotation {"Text":{"type":"string","value":"Why?"},"Author":{"type":"string","value":"Me"}}',
  ]);
  // Once its text is on its way, the unsaved comment leaves the list. It would otherwise stand
  // beside the one that the core adds under an id of its own.
  expect(comments.list.all).toEqual([]);
});

test('only the comment that was written here is selected', () => {
  const { comments, map, tell } = openTestComments([describe('1')]);
  const selected = (): string | undefined => comments.selectedComment?.data.id;
  comments.select('1');
  // A comment that arrives without having been written here must leave the selection alone.
  tell('Add', '2');
  expect(selected()).toBe('1');
  map.insertComment();
  field().value = 'Mine';
  press('Save');
  // It has the text and the author of what was just saved, and so takes over the selection under
  // the id that the core gave it.
  tell('Add', '3', { text: 'Mine', author: 'Me' });
  expect(selected()).toBe('3');
});

test('a thread that is resolved is gone until one wants to see such, also if only its first comment is marked', () => {
  // Comment 2 is not marked as resolved itself. It is hidden because the first comment of its
  // thread is, so a check of its own mark would show it.
  const { comments, receive, tell } = openTestComments([
    describe('1', { resolved: 'true' }),
    describe('2', { parent: '1' }),
    describe('3'),
  ]);
  const shown = (): string[] =>
    comments.list.all.filter((comment) => comments.isShown(comment)).map(({ data }) => data.id);
  expect(shown()).toEqual(['3']);
  receive('statechanged: .vyn:ShowResolvedAnnotations=true');
  expect(shown()).toEqual(['1', '2', '3']);
  // From here on the two threads change places: 3 becomes resolved and goes, while 1 is told of
  // without the mark and comes back together with its answer 2.
  receive('statechanged: .vyn:ShowResolvedAnnotations=false');
  tell('Resolve', '3', { resolved: 'true' });
  // Its answers are open again with it.
  tell('Resolve', '1');
  expect(shown()).toEqual(['1', '2']);
  expect(comments.list.get('2')!.box.container.textContent).not.toContain('Resolved');
});

test('answers of a hidden thread stay hidden when the text moves', () => {
  const { comments, tell } = openTestComments([
    describe('1', { resolved: 'true' }),
    describe('2', { parent: '1' }),
  ]);
  // New data makes a comment work out anew whether it is shown, in `updatePosition`. The data of
  // the answer says nothing of being resolved, so this has to come from its thread again.
  tell('Modify', '2', { parent: '1', anchorPos: '1500, 6000, 0, 300' });
  expect(comments.list.all.some((comment) => comments.isShown(comment))).toBe(false);
});

test('where others have moved the text, its comments are at their new places at once, as the view is', async () => {
  const { comments, map, tell } = openTestComments([describe('1')]);
  // Until its height is known.
  for (let frame = 0; frame < 3; frame += 1) await new Promise(requestAnimationFrame);
  const { box } = comments.list.get('1')!;
  const { container, top } = box;
  // Ends the motions that opening the document may have started, so that the empty list at the end
  // speaks of this move alone.
  for (const motion of container.getAnimations()) motion.finish();
  map.fire('textmoved', { top: 0, by: 360, isFollowed: true });
  tell('Modify', '1', { anchorPos: '1500, 3360, 0, 300' });
  await new Promise(requestAnimationFrame);
  expect(box.top).toBeGreaterThan(top);
  // Together with the check above: the box is further down already, and it did not glide there.
  expect(container.getAnimations()).toEqual([]);
});

test('whose text is replaced by one that was saved at the same moment is told, and has it open again', () => {
  const { comments, map, receive, tell } = openTestComments([describe('1')]);
  // A second user is in the document, so that there are others who can change the comment.
  // `map.isAlone` is checked below to make sure that this message has been understood.
  receive(
    'viewinfo: [{"id":0,"userid":"0","username":"Me","color":0},{"id":1,"userid":"1","username":"Ann","color":0}]',
  );
  const { box } = comments.list.get('1')!;
  document.body.append(box.container);
  box.setCollapsed(false);
  comments.commands.modify(box);
  field().value = 'Mine';
  press('Save');
  // The own text comes back, which settles the save. The next message has the same text at another
  // place, and must not be taken for a change by others.
  tell('Modify', '1', { text: 'Mine' });
  // It has only moved.
  tell('Modify', '1', { text: 'Mine', anchorPos: '1500, 6000, 0, 300' });
  expect(comments.isAnyBegun).toBe(false);
  // Now the text differs from what was saved. The field opens again with the own text, and the
  // notice shows the other one, so neither of the two is lost.
  tell('Modify', '1', { text: 'Theirs' });
  expect([map.isAlone, field().value, box.container.textContent]).toEqual([
    false,
    'Mine',
    expect.stringMatching(/Others have changed this comment.*Theirs/),
  ]);
});

test('who has gone on to another comment stays there when their own one arrives', () => {
  const { comments, map, tell } = openTestComments([describe('1')]);
  map.insertComment();
  field().value = 'Mine';
  press('Save');
  comments.select('1');
  // An answer has been begun on comment 1 by the time the own new comment arrives as 2. That
  // arrival must neither take the selection nor fire the event that opens a pop-up.
  comments.commands.reply(comments.list.get('1')!.box);
  const onOpen = vi.fn();
  map.on('mobilewizardpopup', onOpen);
  tell('Add', '2', { text: 'Mine', author: 'Me' });
  expect([comments.selectedComment?.data.id, onOpen.mock.calls]).toEqual(['1', []]);
});

test('a cell shows its comment when the pointer rests there, and not to one who only crosses it', () => {
  const { comments } = openTestComments([describe('1', { cellPos: '0, 0, 1200, 300' })], 'spreadsheet');
  const comment = comments.list.get('1')!;
  vi.useFakeTimers();
  comment.onMouseEnter();
  vi.advanceTimersByTime(150);
  // Leaving after 150 ms clears the timer of `onMouseEnter`, which waits for 300 ms. The 5000 ms
  // that follow would be long enough for the comment to be selected if the timer were still
  // running.
  comment.onMouseLeave([2000, 0]);
  vi.advanceTimersByTime(5000);
  expect(comments.selectedComment).toBeUndefined();
  comment.onMouseEnter();
  // 500 ms is beyond the 300 ms of rest, so `read()` has run and selected the comment.
  vi.advanceTimersByTime(500);
  vi.useRealTimers();
  expect(comments.selectedComment).toBe(comment);
});

test('a comment stays where it is until a double click on one of its words is over', () => {
  const { comments } = openTestComments([describe('1')]);
  const { container } = comments.list.get('1')!.box;
  vi.useFakeTimers();
  // The clicks come at 0 and 200 ms. At 400 ms nothing is selected yet, although the first click
  // is 400 ms old, so the second one must have ended its wait. At 600 ms, which is 400 ms after
  // the second click, the comment is selected.
  for (let click = 1; click <= 2; click += 1) {
    container.querySelector<HTMLElement>('.mivo-annotation-content')!.click();
    vi.advanceTimersByTime(200);
    expect(comments.selectedComment).toBeUndefined();
  }
  vi.advanceTimersByTime(200);
  vi.useRealTimers();
  expect(comments.selectedComment?.data.id).toBe('1');
});

test('a comment that comes back while its user writes in it is changed, and not added again', () => {
  const { comments, socket, tell } = openTestComments([describe('1')]);
  const { box } = comments.list.get('1')!;
  document.body.append(box.container);
  box.setCollapsed(false);
  comments.commands.modify(box);
  field().value = 'New';
  // It is removed while its field is open, so it is kept for its user as one that is gone. When it
  // is added under the same id, that state has to end, or Save would insert a new comment instead
  // of editing this one.
  tell('Remove', '1');
  tell('Add', '1');
  press('Save');
  expect(socket.take().filter((message) => message.startsWith('vyn'))).toEqual([
    `vyn .vyn:EditAnnotation {${id},${text}}`,
  ]);
  expect(comments.list.all).toHaveLength(1);
});

test('whoever edits a comment that others have changed meanwhile is told before their text goes', () => {
  const { comments, socket, tell } = openTestComments([describe('1')]);
  const { box } = comments.list.get('1')!;
  document.body.append(box.container);
  box.setCollapsed(false);
  comments.commands.modify(box);
  field().focus();
  field().value = 'New';
  // The text of others arrives while the field has the focus. Leaving the field afterwards must
  // not send the own text over it, but show the notice.
  tell('Modify', '1', { text: 'Theirs' });
  field().blur();
  expect(box.container.textContent).toMatch(/Others have changed this comment.*Theirs/);
  // Only they can decide between the two, before anything else is done with the comment.
  press('Open menu');
  press('Resolve');
  const notice = box.container.querySelector('.mivo-annotation-notice')!;
  // Resolve is held back as long as the two texts are undecided. Its press has no effect but a
  // motion of the notice, which points to what has to be decided first.
  expect(notice.getAnimations()).toHaveLength(1);
  expect(socket.take().join()).not.toMatch(/Annotation|Resolve/);
  // Save decides for the own text. That also settles the conflict, so the notice is gone when the
  // same comment is edited again.
  press('Save');
  expect(socket.take().join()).toMatch(/EditAnnotation.*New/);
  comments.commands.modify(box);
  expect(box.container.textContent).not.toContain('Others have changed');
});

/**
 * The words that `goneNotice()` and the `notice` getter of `Comment` give. The getter joins them
 * with a space, the deletion first, and the test below expects them in that form. Whoever changes
 * the wording there has to change it here, too.
 */
const notices = {
  gone: 'This comment has been deleted. Your text becomes a new one.',
  stray: 'Select what your comment is about, and then save it.',
};

test.each<[DocumentType, 'Reply' | 'Save']>([
  ['text', 'Reply'],
  ['spreadsheet', 'Save'],
])(
  'in a %s, what one writes in a comment that is deleted stays open until one has selected something, and becomes a new one by "%s"',
  (docType, button) => {
    const { comments, socket, tell } = openTestComments([describe('1')], docType);
    const { box } = comments.list.get('1')!;
    document.body.append(box.container);
    box.setCollapsed(false);
    // Both ways of writing have to survive the deletion: an answer, and a change of the text
    // itself.
    if (button === 'Reply') comments.commands.reply(box);
    else comments.commands.modify(box);
    field().focus();
    field().value = 'New';
    tell('Remove', '1');
    field().blur();
    press(button);
    // The comment is gone, and outside of slides `needsSelection` then asks for a new selection.
    // The press therefore keeps the text and adds the second notice to the first.
    expect([field().value, box.container.querySelector('[role=status]')!.textContent]).toEqual([
      'New',
      `${notices.gone} ${notices.stray}`,
    ]);
    expect(socket.take().join()).not.toContain('Annotation');
    // Notes a click in the document, which counts as having selected something. It is not sent by
    // this: the filter below lets messages of the mouse through, and expects none.
    socket.delivery.note('mouse type=buttondown x=1 y=1 count=1 buttons=1 modifier=0');
    press(button);
    expect(socket.take().filter((message) => /^(mouse|vyn)/.test(message))).toEqual([
      expect.stringContaining('InsertAnnotation'),
    ]);
    expect(comments.list.all).toEqual([]);
  },
);

test('what one writes in a comment that is deleted from a slide becomes a new one there', () => {
  const fields = { parthash: 'second' };
  const { comments, map, layer, socket, tell } = openTestComments([describe('1', fields)], 'presentation');
  // The slide `second` has index 1 here, so `partIndex` is not negative and `needsSelection` is
  // false, even for a comment that is gone. That is why Save works below without a click before
  // it.
  Object.assign(layer, { slides: { slideIds: ['slide', 'second'] } });
  map.setPart = (part) => socket.sendMessage(`setclientpart part=${part}`);
  const { box } = comments.list.get('1')!;
  document.body.append(box.container);
  box.setCollapsed(false);
  comments.commands.modify(box);
  field().value = 'New';
  tell('Remove', '1', fields);
  expect(box.container.textContent).toContain(notices.gone);
  press('Save');
  // The order matters: the core is taken to slide 1 first and gets the new comment after that.
  expect(socket.take().filter((message) => /^(vyn|setclientpart)/.test(message))).toEqual([
    'setclientpart part=1',
    expect.stringContaining('InsertAnnotation'),
  ]);
});

test('an answer to a comment that was deleted before it arrived is open again, and says so', () => {
  const { comments, map, receive } = openTestComments([describe('1')]);
  // The answer is on its way when the connection ends, and the core then lists no comments at all.
  // What was answered is therefore kept as gone, with the text back in its field.
  comments.commands.saveReply(comments.list.get('1')!.data, 'New');
  map.fire('docloaded', { status: false });
  receive('commandvalues: {"comments":[]}');
  const { box, isGone } = comments.list.get('1')!;
  expect([isGone, box.answering.field.value, box.container.textContent]).toEqual([
    true,
    'New',
    expect.stringContaining('This comment has been deleted.'),
  ]);
});

test.each<[what: string, tell: (map: DocumentMap, message: string) => void]>([
  ['others have moved what it is about', (map, message) => map.fire('placegone', { lost: [message] })],
  ['the document goes away', (map, message) => map.fire('outagereminder', { isAside: false, message })],
])('a comment that waits for a click to arrive is open again as soon as %s', (_what, tell) => {
  const { map, comments, socket } = openTestComments([]);
  map.insertComment();
  const { box } = comments.selectedComment!;
  box.editing.field.value = 'Why?';
  press('Save');
  // After Save nothing counts as begun any more, although the message is still waiting. The event
  // below names this very message as lost, and that has to open the comment again with its text.
  expect(comments.isAnyBegun).toBe(false);
  tell(
    map,
    socket.take().find((message) => message.includes('InsertAnnotation'))!,
  );
  expect(comments.isAnyBegun).toBe(true);
});

test('a comment that one writes where others have deleted the text is about nothing any more', () => {
  const { map, comments, socket } = openTestComments([]);
  map.insertComment();
  const { box } = comments.selectedComment!;
  box.editing.field.value = 'Why?';
  // The place is deleted while the comment is being written, so Save has nothing to attach it to.
  // It asks for a selection and sends no comment.
  map.fire('placedeleted');
  press('Save');
  expect(box.container.textContent).toContain('Select what your comment is about, and then save it.');
  expect(socket.take().some((message) => message.includes('InsertAnnotation'))).toBe(false);
});

test('answers that came while one was away stand where the core has them', () => {
  // Comment 1 begins the thread, and 2 and 3 answer it. The document opens with 1 and 3, so 2 has
  // to be put between them when the full list arrives; added at the end it would give 1, 3, 2.
  const answers = ['1', '2', '3'].map((answer) => describe(answer, { parent: answer === '1' ? '0' : '1' }));
  const { comments, receive } = openTestComments([answers[0]!, answers[2]!]);
  receive(`commandvalues: ${JSON.stringify({ comments: answers })}`);
  expect(comments.list.threadOf('1').map(({ data }) => data.id)).toEqual(['1', '2', '3']);
});

test('where all slides are in view, the comments of one come after those of the slide before', () => {
  const { comments } = openTestComments(
    [
      describe('1', { parthash: 'second', rectangle: '0, 100, 566, 566', anchorPos: '0, 100, 0, 0' }),
      describe('2', { rectangle: '0, 5000, 566, 566', anchorPos: '0, 5000, 0, 0' }),
    ],
    'presentation',
    'readonly',
  );
  // Comment 1 is on the second slide, at 100 + 1 × (8100 + the space between slides) twips, and
  // comment 2 on the first, at 5000. By their own heights alone, 100 would come before 5000.
  Object.assign(comments.docLayer, { slides: { slideIds: ['slide', 'second'] }, partHeightTwips: 8100 });
  app.file.fileBasedView = true;
  // The slides were set after the comments had been put in order, so the order has to be made
  // again.
  comments.list.reorder();
  expect(comments.list.threads.flat().map(({ data }) => data.id)).toEqual(['2', '1']);
});

test('where all slides are in view, a comment comes to the one where it was begun', () => {
  const { comments, layer, socket } = openTestComments([], 'drawing', 'readonly');
  Object.assign(layer, { slides: { slideIds: ['slide', 'second'] } });
  app.file.fileBasedView = true;
  const { data } = comments.add(readComment({ id: unsavedId, parthash: 'slide' }))!;
  // Another slide is selected after the comment was begun. The slide to go to has to come from the
  // `parthash` of the comment, which gives part 0, and not from the selection, which would give 1.
  layer.selectedPart = 1;
  comments.commands.save(data, 'So.');
  expect(socket.take().filter((message) => /^(vyn|setclientpart)/.test(message))).toEqual([
    'setclientpart part=0',
    expect.stringContaining('InsertAnnotation'),
    'setclientpart part=0',
  ]);
});

test('a click on a comment within a changed text is for the comment', () => {
  const { comments, receive } = openTestComments([describe('1', { textRange: '1500, 3000, 1200, 300' })]);
  // Two lines of text, each with four numbers: from 0 to 9000 across, and from 3000 to 3300 and
  // 3300 to 3600 down. The comment covers 1500 to 2700 across in the first of them.
  const change = { index: 4, author: 'Ben', textRange: '0, 3000, 9000, 300, 0, 3300, 9000, 300' };
  receive(`commandvalues: ${JSON.stringify({ redlines: [change] })}`);
  // `findAt` takes core pixels, while the ranges above are in twips.
  const place = (x: number, y: number): [number, number] => [x * app.twipsToPixels, y * app.twipsToPixels];
  // The point at 1600 lies in the comment and in the change, and the comment wins. The one at 5000
  // is beyond 2700, so the change is all that is left there.
  expect(comments.findAt(place(1600, 3100))?.data.id).toBe('1');
  expect(comments.findAt(place(5000, 3100))?.data.id).toBe('change-4');
});

test('one can read all comments while the document is away, and those that are gone then go', () => {
  const { comments, map, receive } = openTestComments([describe('1'), describe('2')]);
  // Losing the document removes nothing. It takes the next list of the core to show that comment 1
  // is gone.
  map.fire('docloaded', { status: false });
  expect(comments.list.all).toHaveLength(2);
  receive(`commandvalues: ${JSON.stringify({ comments: [describe('2')] })}`);
  expect(comments.list.all.map(({ data }) => data.id)).toEqual(['2']);
});

test('the change with the caret is selected, and who selects another one takes the caret there', () => {
  const { comments, receive, socket } = openTestComments([describe('1')]);
  const selected = (): string | undefined => comments.selectedComment?.data.id;
  // No change has the number 8, so that message must select nothing and do no harm. The next one
  // names change 7, which exists.
  receive(
    'commandvalues: {"redlines":[{"index":7,"textRange":"1500, 3000, 300, 300"},{"index":9,"textRange":"1800, 3000, 300, 300"}]}',
    'statechanged: .vyn:CurrentTrackedChangeId=8',
    'statechanged: .vyn:CurrentTrackedChangeId=7',
  );
  expect(selected()).toBe('change-7');
  comments.select('1');
  // When the selection of comment 1 ends, it falls back to the change that the caret is still in.
  comments.unselect();
  expect(selected()).toBe('change-7');
  comments.click('change-9');
  // Change 9 reaches from 1800 to 2100 across and from 3000 to 3300 down. The click is at half its
  // height and 15 twips inside its left edge, so it does not fall on change 7, which ends at 1800.
  expect(socket.take().filter((message) => message.startsWith('mouse'))).toEqual([
    'mouse type=buttondown x=1815 y=3150 count=1 buttons=1 modifier=0',
    'mouse type=buttonup x=1815 y=3150 count=1 buttons=1 modifier=0',
  ]);
  // The empty number says that the caret is in no change any more, and the selection goes with it.
  receive('statechanged: .vyn:CurrentTrackedChangeId=9', 'statechanged: .vyn:CurrentTrackedChangeId=');
  expect(selected()).toBeUndefined();
});

test('a change is decided on by its number, but not by readers', () => {
  const change = { index: 7, author: 'Ann', description: 'Insert', textRange: '1500, 3000, 300, 300' };
  const { comments, map, receive, socket } = openTestComments([]);
  // The second message has neither a text range nor an author, and must not become a comment.
  // Change 9 below is added and removed again, which leaves 7 as before.
  receive(
    `redlinetablechanged: ${JSON.stringify({ redline: { action: 'Add', ...change } })}`,
    'redlinetablechanged: {"redline":{"action":"Add","index":8}}',
  );
  expect(comments.list.all.map(({ data }) => data.id)).toEqual(['change-7']);
  receive(
    `redlinetablechanged: ${JSON.stringify({ redline: { action: 'Add', ...change, index: 9 } })}`,
    'redlinetablechanged: {"redline":{"action":"Remove","index":9}}',
  );
  expect(comments.list.all.map(({ data }) => data.id)).toEqual(['change-7']);
  const { box } = comments.list.all[0]!;
  box.setCollapsed(false);
  document.body.append(box.container);
  press('Accept change');
  expect(socket.take()).toContain(
    'vyn .vyn:AcceptTrackedChange {"AcceptTrackedChange":{"type":"unsigned short","value":"7"}}',
  );
  map.isPermissionEdit = () => false;
  map.fire('updatepermission', { perm: 'view' });
  // `press` throws when there is no such button, so this checks that readers are not offered the
  // decision.
  expect(() => press('Reject change')).toThrow();
});

test('who answers at the beginning of a thread answers its last comment', () => {
  const { comments, socket } = openTestComments([
    describe('1'),
    describe('2', { parent: '1' }),
    describe('3'),
  ]);
  for (const answered of ['1', '2']) comments.commands.saveReply(comments.list.get(answered)!.data, 'So.');
  const sent = socket.take().filter((message) => message.includes('ReplyComment'));
  // Answering 1 and answering 2 both name comment 2, the last of their thread. Comment 3 begins a
  // thread of its own and does not count.
  expect(sent).toEqual([expect.stringContaining('"value":"2"'), expect.stringContaining('"value":"2"')]);
});

test('who has answered a thread that somebody resolved meanwhile is told', () => {
  const { comments, tell } = openTestComments([describe('1')]);
  comments.commands.saveReply(comments.list.get('1')!.data, 'So.');
  // The thread is resolved before the own answer arrives, so the answer is hidden on arrival. Its
  // author gets a message instead of a selection that could not be seen.
  tell('Resolve', '1', { resolved: 'true' });
  tell('Add', '2', { parent: '1', text: 'So.', author: 'Me' });
  expect(document.querySelector('.snackbar span')?.textContent).toBe(
    'The comment that you have answered is resolved.',
  );
  expect(comments.selectedComment).toBeUndefined();
});

test('who has gone on to another slide when their comment arrives there is told nothing', () => {
  const { comments, map, layer, tell } = openTestComments([], 'presentation');
  Object.assign(layer, { slides: { slideIds: ['slide', 'second'] } });
  comments.commands.save(comments.add(readComment({ id: unsavedId, parthash: 'slide' }))!.data, 'So.');
  layer.selectedPart = 1;
  map.fire('updateparts', { selectedPart: 1, selectedParts: [1], parts: 2, docType: 'presentation' });
  // The comment arrives on the first slide while the second is selected. Neither a message nor a
  // selection may draw its author back there.
  tell('Add', '1', { text: 'So.', author: 'Me' });
  expect(document.querySelector('.snackbar span')).toBeNull();
  expect(comments.selectedComment).toBeUndefined();
});

test('an answer goes along to another slide while one writes it, and the mark of its comment does not', () => {
  const { comments, map, layer } = openTestComments([describe('1')], 'presentation');
  Object.assign(layer, { slides: { slideIds: ['slide', 'second'] } });
  const { box } = comments.list.get('1')!;
  const isMarked = (): boolean => document.querySelector('.annotation-marker') !== null;
  box.setCollapsed(false);
  comments.commands.reply(box);
  const goTo = (part: number): void => {
    // The part is set before the event, since `isOnShownSlide` compares the slide of the comment
    // with it when the positions are worked out anew.
    layer.selectedPart = part;
    map.fire('updateparts', { selectedPart: part, selectedParts: [part], parts: 2, docType: 'presentation' });
  };
  expect(isMarked()).toBe(true);
  goTo(1);
  // On the other slide `placeOnSlide` hides the marker, while the box stays because somebody
  // writes in it.
  expect([isMarked(), box.isShown]).toEqual([false, true]);
  goTo(0);
  expect(isMarked()).toBe(true);
});

test('who writes in a deleted comment leaves the one that somebody has put in its place', () => {
  const cellPos = '0, 0, 1200, 300';
  const { comments, socket, tell } = openTestComments([describe('1', { cellPos })], 'spreadsheet');
  // The cell cursor is on the cell of both comments, the deleted one and the one that has taken
  // its place.
  app.file.tabulo.cellCursor.rectangle.twips = [0, 0, 1200, 300];
  const written = comments.list.get('1')!;
  comments.commands.modify(written.box);
  tell('Remove', '1');
  tell('Add', '2', { text: 'Theirs', cellPos });
  // They have clicked the cell once more.
  written.isStray = false;
  comments.commands.save(written.data, 'Mine');
  // The own text is added on a new line below that of the others, as an edit of comment 2. The
  // pattern looks for a backslash and an n, as the line break is escaped in the JSON.
  expect(socket.take().filter((message) => message.startsWith('vyn'))).toEqual([
    expect.stringMatching(/EditAnnotation .*"2".*"Theirs\\nMine"/),
  ]);
  expect(comments.list.all.map(({ data }) => data.id)).toEqual(['2']);
});

test.each([
  ['tells of it late', [describe('1', { text: 'So.', author: 'Me' })], ['1']],
  ['has refused it', [], [unsavedId]],
])('a comment is there once when the core %s', (_what, told, ids) => {
  const { comments, socket, receive } = openTestComments([]);
  vi.useFakeTimers();
  comments.commands.save(comments.add(readComment({ id: unsavedId }))!.data, 'So.');
  // Answers the waiting pongs until none is left. As the core still has not told of the comment a
  // minute later, it is asked for its whole list.
  while (socket.delivery.onPong());
  vi.advanceTimersByTime(60_000);
  vi.useRealTimers();
  expect(comments.list.all).toEqual([]);
  expect(socket.take()).toContain('commandvalues command=.vyn:ViewAnnotations');
  receive(`commandvalues: ${JSON.stringify({ comments: told })}`);
  // If the list has the comment, it is there under the id of the core alone. If not, the unsaved
  // one comes back, so that its text is not lost.
  expect(comments.list.all.map(({ data }) => data.id)).toEqual(ids);
});

test.each([
  ['with other line ends', 'text', 'One\r\nTwo', {}],
  ['below what its cell had', 'spreadsheet', 'Before\nOne\nTwo', { cellPos: '0, 0, 10, 10', author: 'Ann' }],
] as const)('a text that the core has stored %s has arrived', (_how, docType, text, fields) => {
  const { comments, map, layer, receive } = openTestComments([], docType);
  const { data } = comments.add(readComment({ id: unsavedId }))!;
  comments.commands.save(data, 'One\nTwo');
  map.fire('docloaded', { status: false });
  // The core may call a guest who comes back something else.
  layer.viewId = 5;
  receive('viewinfo: [{"id":5,"userid":"5","username":"Me 2","color":255,"readonly":"0"}]');
  receive(
    `commandvalues: ${JSON.stringify({ comments: [describe('1', { text, author: 'Me', ...fields })] })}`,
  );
  // One comment, and no unsaved one beside it: the text counts as arrived with `\r\n` for `\n`,
  // and also as the end of a longer text by another author in the same cell.
  expect(comments.list.all.map((comment) => comment.data.id)).toEqual(['1']);
});
