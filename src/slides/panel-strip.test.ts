/*
 * Follows the small slides between strip and panel as the panel opens, closes and changes size. It
 * needs a browser that really lays out the page, since the moves hang on a `ResizeObserver`.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createTestMap } from '../map/test-map';
import { showSlidesInPanel } from './panel-strip';

const end = new AbortController();

afterEach(() => end.abort());

test('the small slides go to the open panel of an upright phone, and come back with the end of it', async () => {
  const { map } = createTestMap();
  Object.assign(app, { file: { fileBasedView: false } });
  const strip = document.getElementById('presentation-controls-wrapper')!;
  strip.className = 'portrait';
  // The slides stand before the toolbar, so finding them as first child later proves that they are
  // back in their place.
  strip.innerHTML = '<div id="slide-sorter"></div><div id="presentation-toolbar"></div>';
  document.body.insertAdjacentHTML('beforeend', '<div id="mobile-wizard" style="display: none">Panel</div>');
  const panel = document.getElementById('mobile-wizard')!;
  const slides = document.getElementById('slide-sorter')!;
  showSlidesInPanel(map, end.signal);

  panel.style.display = '';
  await vi.waitFor(() => expect(panel.firstElementChild!.contains(slides)).toBe(true));
  strip.className = 'landscape';
  // A new class alone is not observed. Only the changed height makes the code look at it.
  panel.style.height = '300px';
  await vi.waitFor(() => expect(strip.firstElementChild).toBe(slides));
  strip.className = 'portrait';
  panel.style.height = '';
  await vi.waitFor(() => expect(panel.contains(slides)).toBe(true));
  panel.style.display = 'none';
  await vi.waitFor(() => expect(strip.firstElementChild).toBe(slides));
});
