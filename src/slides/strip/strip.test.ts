import { afterEach, expect, test, vi } from 'vitest';
import { createTestImage } from '../../document/test-tiles';
import { openTestSlides, statusOf, type TestSlides } from '../test-slides';

/** The slides that pictures were asked for since the last call. */
async function takeAsked({ socket }: TestSlides): Promise<number[]> {
  await Promise.resolve();
  return socket
    .take()
    .flatMap((message) => /^tile nviewid=0 part=(\d+) .* id=\d+ broadcast=no$/.exec(message)?.[1] ?? [])
    .map(Number);
}

/** The core sends the picture of a small slide, in one colour. */
async function sendPicture({ map }: TestSlides, id: number, part: number): Promise<void> {
  const tile = await createTestImage();
  const size = { width: 4, height: 4 };
  map.fire('tilepreview', { id: String(id), part, tile, docType: 'presentation', ...size });
}

afterEach(() => vi.restoreAllMocks());

const images = (): HTMLImageElement[] => [...document.querySelectorAll<HTMLImageElement>('.preview-img')];
const hasPicture = (): boolean[] => images().map(({ src }) => src.startsWith('blob:'));

test('a place to drop slides on comes first, then each slide with its number', () => {
  openTestSlides();
  const frames = [...document.getElementById('slide-sorter')!.children];
  expect(frames.map(({ id }) => id)).toEqual([
    'first-drop-site',
    'preview-frame-part-0',
    'preview-frame-part-1',
    'preview-frame-part-2',
  ]);
  expect(images().map(({ alt }) => alt)).toEqual([1, 2, 3].map((page) => `preview of page ${page}`));
});

test('the current slide is marked, and so are the other selected ones', async () => {
  openTestSlides(false, statusOf(1, 'abcd', ' selectedparts=1,3'));
  const marks = (): string[] =>
    images().map(({ classList }) => /currentpart|selectedpart/.exec(classList.value)?.[0] ?? '');
  await vi.waitFor(() => expect(marks()).toEqual(['', 'currentpart', '', 'selectedpart']));
});

test('the browser does not look for the picture of a slide that goes right after it came', async () => {
  const { map, layer } = openTestSlides(false, statusOf(0, 'ab'));
  const tile = await createTestImage();
  const image = images()[1]!;
  // What stood in for it is not there in tests, and the browser may tell so late.
  const loaded = new Promise((resolve) => image.addEventListener('load', resolve, { once: true }));
  image.src = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>';
  await loaded;
  const onError = vi.fn();
  image.addEventListener('error', onError);
  map.fire('tilepreview', { id: '1', part: 1, tile, docType: 'presentation', width: 4, height: 4 });
  layer.onMessage(statusOf(0, 'a'));
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect([images().length, onError.mock.calls.length]).toEqual([1, 0]);
});

test('a picture that was painted while slides moved is asked for anew', async () => {
  // On a busy machine, the slides would else move too late to matter.
  vi.spyOn(performance, 'now').mockReturnValue(0);
  const slides = openTestSlides(false, statusOf(0, 'ab'));
  expect(await takeAsked(slides)).toEqual([0, 1]);
  await sendPicture(slides, 0, 0);
  await vi.waitFor(() => expect(hasPicture()).toEqual([true, false]));
  slides.layer.onMessage(statusOf(0, 'xab'));
  // The second slide comes for its old place, and the first one may have been painted too late.
  await sendPicture(slides, 1, 1);
  await vi.waitFor(() => expect(hasPicture()).toEqual([false, true, false]));
  // Only a few requests are under way at a time.
  await sendPicture(slides, 2, 0);
  const asked = new Set<number>();
  await vi.waitFor(async () => {
    for (const part of await takeAsked(slides)) asked.add(part);
    expect(asked).toEqual(new Set([0, 1, 2]));
  });
});

test('a slide that has changed shows that, also after others have come or gone', async () => {
  const slides = openTestSlides(false, statusOf(0, 'ab'));
  await takeAsked(slides);
  slides.layer.onMessage(statusOf(0, 'abc'));
  await takeAsked(slides);
  await sendPicture(slides, 0, 0);
  expect(hasPicture()).toEqual([true, false, false]);
  // The core would not send the same picture twice.
  expect(await takeAsked(slides)).not.toContain(0);
});
