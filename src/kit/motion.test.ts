import { expect, test, vi } from 'vitest';
import { hideWith, showWith } from './motion';

test('an element that is shown again while it goes stays, and only the last movement is told', async () => {
  document.body.innerHTML = '<div style="display: none">Panel</div>';
  const panel = document.querySelector('div')!;
  const ends: string[] = [];
  await new Promise<void>((resolve) => showWith(panel, 'slide', resolve, 20));
  hideWith(panel, 'fade', () => ends.push('gone'), 50);
  showWith(panel, 'fade', () => ends.push('there'), 20);
  await vi.waitFor(() => expect(ends).toEqual(['there']));
  expect(panel.checkVisibility()).toBe(true);
  await new Promise<void>((resolve) => hideWith(panel, 'slide', resolve, 20));
  expect([panel.checkVisibility(), ends]).toEqual([false, ['there']]);
});
