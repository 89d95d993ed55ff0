/*
 * Shows the button of a drawing come and go with the permission to edit, and what a press on it
 * reaches.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createTestMap } from '../../map/test-map';
import { offerNewSlides } from './new-slide-button';

afterEach(() => vi.unstubAllGlobals());

test('phones have a button for new slides while one edits, and the document below hears nothing of it', () => {
  // The stub gives the command back, so the label tells which one was chosen.
  vi.stubGlobal('_VYN', (command: string) => command);
  const { map } = createTestMap({ documentContainer: 'document-container' });
  const insertPage = vi.fn();
  const hearsClick = vi.fn();
  Object.assign(map, { getDocType: () => 'drawing', insertPage });
  map.options.documentContainer!.addEventListener('click', hearsClick);
  offerNewSlides(map, new AbortController().signal);
  const findButton = () => document.querySelector<HTMLElement>('#mobile-slide-button [role=button]');
  const found = ['view', 'edit', 'readonly', 'edit'].map((perm) => {
    map.fire('updatepermission', { perm });
    return findButton()?.ariaLabel;
  });
  expect(found).toEqual([undefined, '.vyn:InsertPage', undefined, '.vyn:InsertPage']);
  // The click stops at the bar, inside the container, so the container's listener counts 0 while
  // insertPage runs once.
  findButton()!.click();
  expect([insertPage.mock.calls.length, hearsClick.mock.calls.length]).toEqual([1, 0]);
});
