/*
 * Drives SlideShow by events on a test map and checks the frame it puts into the document, that
 * frame's address and the fullscreen flag. No download runs here: downloadAs is a mock, and a test
 * fires 'slidedownloadready' itself to hand over a file. The last test lets a real SVG file run
 * and report back by message. Frames go only when their show ends, so each test leaves none
 * behind.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { giveLayer } from '../channel/test-layer';
import { createTestMap } from '../map/test-map';
import { SlideShow } from './slideshow';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

function openShow(wopi: object = {}) {
  vi.stubGlobal('ThisIsTheAndroidApp', false);
  const { map } = createTestMap({}, { handlers: [] });
  const downloadAs = vi.fn();
  Object.assign(map, { wopi, downloadAs, docLoaded: true });
  const smallPictureOf = (part: number): HTMLImageElement =>
    Object.assign(new Image(), { src: `blob:${part}` });
  giveLayer(map, { slides: { smallPictureOf } });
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
  // With no rewriting hook and the frame as the fullscreen element, play on a desktop skips the
  // fetch and sets src before its first await, so the address can be checked right after the
  // event.
  vi.spyOn(document, 'fullscreenElement', 'get').mockImplementation(() => frames()[0]!);
  map.fire('slidedownloadready', { url });
  expect(frames()).toEqual([]);
  map.fire('fullscreen', startSlideNumber === undefined ? undefined : { startSlideNumber });
  expect(downloadAs).toHaveBeenCalledExactlyOnceWith('slideshow.svg', 'svg', 'slideshow');
  expect(show.fullscreen).toBe(true);
  // A blank or Enter would end the show.
  expect(document.activeElement?.matches('button')).toBe(false);
  // Until then, one sees the small picture.
  expect(frames()[0]!.style.backgroundImage).toBe(`url("blob:${startSlideNumber ?? 0}")`);
  map.fire('slidedownloadready', { url });
  map.fire('slidedownloadready', { url: 'about:blank?late' });
  expect(frames().map(({ src }) => src)).toEqual([address]);

  // A new start takes the place of the old one, and ends when its file can't be had.
  map.fire('fullscreen');
  // start closes the old dialog before it opens the next, and openFrame empties address. That is
  // why the warning below ends this show: giveUpWaiting leaves one alone whose address has come.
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
  // The app branch returns before downloadAs, so its count stays at the one call from above.
  map.fire('fullscreen');
  expect(postMobileMessage).toHaveBeenCalledExactlyOnceWith('SLIDESHOW');
  expect(downloadAs).toHaveBeenCalledOnce();
  expect(frames()).toEqual([]);
  expect(show.fullscreen).toBe(false);
});

test('in the page, any file ends on Escape, has its links rewritten and can not reach the editor', async () => {
  const { map, show, frames } = openShow();
  // The player's relative address resolves against this base, which no stub cleanup takes away,
  // hence the remove at the end.
  const base = document.createElement('base');
  base.href = '/page/';
  document.head.append(base);
  // onReady asks with type 'slideshow' and gets the blob address back as it was. Having a hook at
  // all makes play fetch the file and rewrite it.
  vi.stubGlobal('processMivoUrl', ({ url, type }: { url: string; type: string }) =>
    type === 'slide' ? `https://seen.example/?${url}` : url,
  );
  // It knows nothing of us, but for telling the test what it finds.
  const file = `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" onload="tell()">
    <g><a xlink:href="one"/><a href="two"/><a/></g>
    <script>
      function tell() {
        const links = [...document.querySelectorAll('a')].map((link) => link.href.baseVal);
        const slide = new URL(location.href).searchParams.get('StartSlideNumber');
        parent.postMessage({ links, slide, origin: self.origin }, '*');
        dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
      }
    </script></svg>`;
  const url = URL.createObjectURL(new Blob([file], { type: 'image/svg+xml' }));
  const told = new Promise<MessageEvent>((resolve) => {
    addEventListener('message', ({ data, source }) => {
      if (source === frames()[0]?.contentWindow && data.links) resolve(data);
    });
  });
  map.fire('fullscreen', { startSlideNumber: 4 });
  map.fire('slidedownloadready', { url });
  // The anchor without an address is skipped and stays empty. The sandbox lacks allow-same-origin,
  // so the origin reads 'null'.
  expect(await told).toEqual({
    links: ['https://seen.example/?one', 'https://seen.example/?two', ''],
    slide: '4',
    origin: 'null',
  });
  await vi.waitFor(() => expect(frames()).toEqual([]));
  expect(show.fullscreen).toBe(false);
  base.remove();
});
