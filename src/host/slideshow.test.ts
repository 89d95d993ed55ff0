import { afterEach, expect, test, vi } from 'vitest';
import { createTestMap } from '../map/test-map';
import { SlideShow } from './slideshow';
import { processSlideshowLinks } from './slideshow-links';

afterEach(() => vi.unstubAllGlobals());

function openShow(wopi: object = {}) {
  vi.stubGlobal('ThisIsTheAndroidApp', false);
  const { map } = createTestMap({}, { handlers: [] });
  const downloadAs = vi.fn();
  Object.assign(map, { wopi, downloadAs, _docLoaded: true });
  const show = new SlideShow(map);
  show.enable();
  const frames = (): HTMLIFrameElement[] => [
    ...document.querySelectorAll<HTMLIFrameElement>('.slideshow-frame'),
  ];
  return { map, show, downloadAs, frames };
}

test.each([
  ['about:blank', undefined, 'about:blank?StartSlideNumber=0'],
  ['about:blank?token=1', 4, 'about:blank?token=1&StartSlideNumber=4'],
])('plays %s from slide %s on, and files that come late change nothing', (url, startSlideNumber, address) => {
  const { map, show, downloadAs, frames } = openShow();
  map.fire('slidedownloadready', { url });
  expect(frames()).toEqual([]);
  map.fire('fullscreen', startSlideNumber === undefined ? undefined : { startSlideNumber });
  expect(downloadAs).toHaveBeenCalledExactlyOnceWith('slideshow.svg', 'svg', '', 'slideshow');
  expect(show.fullscreen).toBe(true);
  map.fire('slidedownloadready', { url });
  map.fire('slidedownloadready', { url: 'about:blank?late' });
  expect(frames().map(({ src }) => src)).toEqual([address]);

  // A new start takes the place of the old one, and ends when its file can't be had.
  map.fire('fullscreen');
  expect(frames()).toHaveLength(1);
  map.fire('warn', { msg: 'No.' });
  expect(frames()).toEqual([]);
  expect(show.fullscreen).toBe(false);
});

test('others play it when they are there for that', () => {
  const { map, show, downloadAs, frames } = openShow({ DownloadAsPostMessage: true });
  map.fire('fullscreen');
  expect(downloadAs).toHaveBeenCalledOnce();
  const postMobileMessage = vi.fn();
  vi.stubGlobal('postMobileMessage', postMobileMessage);
  vi.stubGlobal('ThisIsTheAndroidApp', true);
  map.fire('fullscreen');
  expect(postMobileMessage).toHaveBeenCalledExactlyOnceWith('SLIDESHOW');
  expect(downloadAs).toHaveBeenCalledOnce();
  expect(frames()).toEqual([]);
  expect(show.fullscreen).toBe(false);
});

test('all links of a slideshow go through the hook, also those side by side', () => {
  const slideshow = new DOMParser().parseFromString(
    `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink">
      <g><a xlink:href="one"/><a href="two"/><a/></g></svg>`,
    'image/svg+xml',
  );
  processSlideshowLinks(slideshow, ({ url, type }) => `${type}:${url}`);
  const links = [...slideshow.querySelectorAll('a')];
  expect(links.map((link) => [link.getAttribute('xlink:href'), link.getAttribute('target')])).toEqual([
    ['slide:one', '_blank'],
    ['slide:two', '_blank'],
    [null, null],
  ]);
});
