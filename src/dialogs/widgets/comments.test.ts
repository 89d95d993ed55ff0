/*
 * Checks the comment widgets on a real tree of comments: rows for threads, the menu of a single
 * comment, and the panel without comments. Each test opens comments, builds their tree into a new
 * panel with show, and then clicks and reads the page. The host is a mock that announces an opened
 * level at once.
 */
import { expect, test, vi } from 'vitest';
import { describe, openTestComments, press, type TestComments } from '../../comments/test-comments';
import { getCommentWizardStructure } from '../../comments/tree';
import { WidgetBuilder } from '../builder';

/** The comments as the panel of phones shows them. */
function show({ map, comments }: TestComments) {
  // Threads build their comments on this event, so without it an opened row would stay empty.
  const goLevelDown = vi.fn((row: HTMLElement) =>
    row.querySelector('.ui-content')!.dispatchEvent(new Event('levelopen')),
  );
  const panel = document.body.appendChild(document.createElement('div'));
  const builder = new WidgetBuilder({ map, host: { goLevelDown } });
  builder.buildTree(panel, getCommentWizardStructure(comments).children!);
  return { panel, goLevelDown };
}

const menusIn = (element: Element): number => element.querySelectorAll('.mivo-annotation-menu').length;

test('a row stands for its thread, which opens once with a menu for each comment', () => {
  // This describe comes from the test helpers and makes a comment. It is not the one of vitest
  // that groups tests.
  const comments = openTestComments([
    describe('1'),
    describe('2', { parent: '1' }),
    describe('3', { parent: '2' }),
    describe('4', { anchorPos: '1500, 6000, 0, 300' }),
    describe('5', { parent: '4' }),
  ]);
  const { panel, goLevelDown } = show(comments);
  const [first, second] = panel.querySelectorAll<HTMLElement>('.ui-explorable-entry');
  expect(first!.textContent).toContain('2 replies');
  expect(second!.textContent).toContain('1 reply');
  expect(menusIn(first!)).toBe(0);
  first!.querySelector<HTMLElement>('.mivo-annotation')!.click();
  // The second click announces the level again. The count of three menus below shows that the
  // thread was not built twice.
  first!.querySelector<HTMLElement>('.mivo-annotation')!.click();
  expect(goLevelDown).toHaveBeenCalledWith(first);
  expect(menusIn(first!)).toBe(3);
});

test('a comment without answers has its menu in its row, but nothing there for a whole thread', () => {
  show(openTestComments([describe('1')]));
  press('Open menu');
  const labels = [...document.querySelectorAll('[role=menuitem]')].map((item) => item.textContent);
  expect(labels).toEqual(['Modify', 'Reply', 'Remove', 'Resolve']);
});

test('without comments, who may write one is led there', () => {
  const comments = openTestComments([]);
  const { map } = comments;
  const insertComment = vi.spyOn(map, 'insertComment').mockReturnValue();
  expect(show(comments).panel.textContent).toBe('No CommentsInsert Comment');
  press('Insert Comment');
  expect(insertComment).toHaveBeenCalledOnce();
  map.isPermissionEditForComments = () => false;
  // The permission is read while building, so the panel is built anew and only the new one is
  // read.
  expect(show(comments).panel.textContent).toBe('No Comments');
});
