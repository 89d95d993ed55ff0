/*
 * Follows the pop-up with a comment thread from the click that opens it to its closing, while
 * comments come, go and are resolved. `open` builds a document with two threads and records what
 * the pop-up events carry, so that `shown` gives the ids on display, or undefined once it is
 * closed. The tests then act as the user through `comments`, or as the core through `tell` and
 * `receive`, and compare that list.
 */
import { expect, test, vi } from 'vitest';
import type { WidgetNode } from '../dialogs/nodes';
import { openMenu } from '../kit/menu';
import { describe, openTestComments, type TestComments } from './test-comments';

/** A thread of two and one of one, and the comments in the pop-up, if there is one. */
async function open(): Promise<TestComments & { shown: () => string[] | undefined }> {
  // 2 answers 1, and 3 stands further down with a thread of its own.
  const opened = openTestComments([
    describe('1'),
    describe('2', { parent: '1' }),
    describe('3', { anchorPos: '1500, 6000, 0, 300' }),
  ]);
  // The document fits itself into the room that the pictures leave.
  await Promise.resolve();
  // Each opening replaces the tree and closing clears it, so `shown` reads the latest state. Node
  // ids such as "comment4" lose their prefix there.
  let tree: WidgetNode | undefined;
  opened.map.on('mobilewizardpopup', ({ data }) => (tree = data));
  opened.map.on('mobilewizardpopupclose', () => (tree = undefined));
  return { ...opened, shown: () => tree?.children?.map(({ id = '' }) => id.replace('comment', '')) };
}

test('a click on one picture shows its thread, which others go on with', async () => {
  const { comments, tell, shown } = await open();
  expect(comments.section.isCollapsed).toBe(true);
  comments.click('2');
  expect(shown()).toEqual(['1', '2']);
  // 4 goes right behind 1, which it answers, and so before 2. From then on 2 answers 4, which is
  // why 4 can begin the thread when 1 is removed below.
  tell('Add', '4', { parent: '1' });
  // This one joins the thread of 3 and must leave the list on display alone.
  tell('Add', '5', { parent: '3' });
  expect(shown()).toEqual(['1', '4', '2']);
  tell('Remove', '1');
  expect(shown()).toEqual(['4', '2']);
  tell('Resolve', '4', { resolved: 'true' });
  tell('Resolve', '2', { parent: '4', resolved: 'true' });
  expect(shown()).toBeUndefined();
  // News from another thread must not open a closed pop-up again.
  tell('Add', '6', { parent: '3' });
  expect(shown()).toBeUndefined();
});

test('a click on a picture at the edge moves the view only as far as the line needs', async () => {
  const { comments, map } = await open();
  const scrolled: number[] = [];
  map.on('scrollto', ({ y }) => scrolled.push(y));
  const { y } = map.scrollOffset();
  // The lower end of the line that 1 stands at: its anchor is 300 twips high.
  const end = comments.list.get('1')!.anchorY + 300 * app.twipsToPixels;
  for (const room of [30, -5]) {
    // The view ends 30 pixels below the line at first, which needs no scrolling, and then 5 pixels
    // above its end. That gives the single scroll by 15: the 5 that are missing and 10 more.
    app.file.viewedRectangle = [0, y, 800, end - y + room];
    comments.unselect();
    comments.click('1');
  }
  expect(scrolled).toEqual([y + 15]);
});

test('an answer of somebody else comes into the pop-up when one has chosen from a menu', async () => {
  const { comments, tell, shown } = await open();
  comments.click('1');
  const menu = openMenu({ x: 0, y: 0 }, [{ text: 'Reply' }]);
  // The answer arrives while the menu is open, so the list has to stay as it is until that closes.
  tell('Add', '4', { parent: '2' });
  expect(shown()).toEqual(['1', '2']);
  menu.close();
  // Gives the renewal that was put off a chance to run.
  await Promise.resolve();
  expect(shown()).toEqual(['1', '2', '4']);
});

test('who takes away all that the pop-up shows is back in the document before the core answers', async () => {
  const { comments, tell, shown } = await open();
  tell('Add', '4', { anchorPos: '1500, 9000, 0, 300' });
  comments.click('1');
  comments.commands.remove('1');
  // The answer 2 is still there to read, so the pop-up stays, and 1 is listed until the core
  // confirms that it is gone.
  expect(shown()).toEqual(['1', '2']);
  const { commands } = comments;
  // Each of these leaves nothing to read: a thread named by its answer, a comment without answers,
  // and one that is decided on.
  for (const [read, takeAway] of [
    ['1', () => commands.removeThread('2')],
    ['3', () => commands.remove('3')],
    ['4', () => commands.decide('4', 'Accept')],
  ] as const) {
    comments.click(read);
    expect(shown()).toBeDefined();
    takeAway();
    expect(shown()).toBeUndefined();
  }
});

test('an answer leaves its thread open, also while the caret is in a change', async () => {
  const { comments, receive, shown } = await open();
  // The caret is in change 7, far below the thread, and saving the answer must not turn the pop-up
  // away from its comment.
  receive(
    'commandvalues: {"redlines":[{"index":7,"textRange":"1500, 9000, 300, 300"}]}',
    'statechanged: .vyn:CurrentTrackedChangeId=7',
  );
  comments.click('1');
  comments.commands.saveReply(comments.list.get('2')!.data, 'So.');
  expect(shown()).toEqual(['1', '2']);
});

test('what is being written in the pop-up goes on beside the text when that closes', async () => {
  const { comments, map } = await open();
  // Needed although the copy is made by hand: closing takes no writing back while no thread is
  // open.
  comments.click('1');
  const comment = comments.list.get('1')!;
  const copy = comment.createCopy();
  document.body.append(copy.container);
  copy.reply();
  copy.answering.field.value = 'Half a sen';
  map.fire('mobilewizardpopupclose');
  expect([comment.box.answering.isOpen, comment.box.answering.field.value]).toEqual([true, 'Half a sen']);
  expect(copy.isEdit).toBe(false);
});

test('a click within an open thread leaves it as it is, with the words that one selects there', () => {
  const { comments, map } = openTestComments([describe('1')]);
  const onOpen = vi.fn();
  map.on('mobilewizardpopup', onOpen);
  for (let click = 1; click <= 2; click += 1) comments.click('1');
  expect(onOpen).toHaveBeenCalledOnce();
});
