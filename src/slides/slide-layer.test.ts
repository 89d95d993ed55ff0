/*
 * Feeds a slide layer with messages as the core sends them and with what a user does through the
 * map, then checks the shown slide, the map's events and what leaves by the socket. In `statusOf`,
 * the number is the slide that the core is at, and each letter names one slide, in order. Slides
 * a, b and c are there at first with b, number 1, shown, unless a test passes another status.
 * `socket.take()` also empties what it returns, so tests call it before the step whose messages
 * matter.
 */
import { expect, test, vi } from 'vitest';
import { Point } from '../base/geometry';
import { readComment, unsavedId } from '../comments/records';
import { createTestImage, tileMessage } from '../document/test-tiles';
import type { DocumentMap } from '../map/map';
import { arrive } from '../pages/test-way';
import { Selecting } from './selected-slides';
import { moveSelectedSlidesBy } from './strip/reordering';
import { openTestSlides, statusOf, type TestSlides } from './test-slides';

test('one slide is shown at a time, and the core may turn to another one', () => {
  const { layer, socket, told } = openTestSlides(false);
  expect(app.file.size.twips).toEqual([15000, 9000]);
  expect(socket.take().join()).toContain('tilecombine nviewid=0 part=1 ');
  // The second message finds the core's slide already shown, so `followCore` returns early and the
  // tiles are requested just once.
  layer.onMessage('setpart: 2');
  layer.onMessage('setpart: 2');
  expect(socket.take().filter((message) => message.startsWith('tilecombine'))).toEqual([
    expect.stringContaining(' part=2 '),
  ]);
  // Names go along only when a status brings them. Turning to a slide tells the numbers alone,
  // hence `undefined`.
  expect(told.map(({ selectedPart, partNames }) => [selectedPart, partNames])).toEqual([
    [1, ['a', 'b', 'c']],
    [2, undefined],
  ]);
});

test('who follows somebody goes to their slide', () => {
  const { map, layer, socket } = openTestSlides();
  const ann = { id: 1, userid: '1', username: 'Ann', color: 255, readonly: '0' };
  layer.onMessage(`viewinfo: ${JSON.stringify([ann])}`);
  layer.onMessage('invalidateviewcursor: {"viewId":"1","rectangle":"1500, 1500, 15, 300","part":"2"}');
  socket.take();
  map.setFollowing(true, 1);
  expect(layer.selectedPart).toBe(2);
  expect(socket.take()).toContain('setclientpart part=2');
  expect(layer.viewCursors.all[1]!.marker!.isDomAttached()).toBe(true);
});

test('slides keep their pictures while others come and go before them, until the core sends them anew', async () => {
  const { layer, socket } = openTestSlides();
  const receiveCorner = async (part: number): Promise<void> =>
    layer.onMessage(tileMessage(0, 0, layer.tileWidthTwips, part), await createTestImage());
  const look = (): (number | boolean)[] => {
    // The sum is zero just for the tile in the top left corner, whichever slide it belongs to.
    const [corner] = [...layer.tileStore.tiles.values()].filter(({ coords: { x, y } }) => x + y === 0);
    return [corner!.coords.part, corner!.loaded, corner!.isValid];
  };
  await receiveCorner(1);
  expect(look()).toEqual([1, true, true]);
  socket.take();
  // With x in front, b goes from 1 to 2. Its tile is renumbered rather than dropped, so the old
  // picture stays visible, but it counts as invalid and is requested again under the new number.
  layer.onMessage(statusOf(2, 'xabc'));
  expect(look()).toEqual([2, true, false]);
  expect(socket.take().join()).toContain('tilecombine nviewid=0 part=2 ');
  await receiveCorner(2);
});

test('the strip goes along to a slide that is made by keyboard, and not when somebody else makes one', () => {
  const { map, layer } = openTestSlides();
  const follow = vi.fn();
  map.on('scrolltopart', follow);
  // Here b is still the shown slide and only its number changes, through somebody else. Next, the
  // core is at n, which is another slide, and that alone makes the strip follow.
  layer.onMessage(statusOf(2, 'xabc'));
  expect(follow).not.toHaveBeenCalled();
  layer.onMessage(statusOf(3, 'xabnc'));
  expect(follow).toHaveBeenCalledOnce();
});

test('the strip goes along with a slide that one moves, also by taking that back', async () => {
  const slides = openTestSlides();
  const { map, layer, socket } = slides;
  const follow = vi.fn();
  map.on('scrolltopart', follow);
  moveSelectedSlidesBy(map, 1);
  layer.onMessage(statusOf(2, 'acb'));
  expect(follow).toHaveBeenCalledTimes(1);
  await arrive(slides);
  // The move is over once the core has been reached, so `isUnderWay` no longer explains the next
  // change of number. The noted undo has to do so.
  socket.delivery.note('vyn .vyn:Undo');
  layer.onMessage(statusOf(1, 'abc'));
  expect(follow).toHaveBeenCalledTimes(2);
});

test.each<[string, (slides: TestSlides) => void]>([
  ['a new one is on its way, and is meant', ({ map }) => map.insertPage()],
  ['the core reads the file anew', ({ map }) => map.fire('docloaded', { status: false })],
])('what one begins at a slide and ends a moment later is done while %s', async (_case, happen) => {
  const slides = openTestSlides();
  const { layer } = slides;
  happen(slides);
  const part = layer.way.shownPart;
  // None of the names x, y and z was there before, so a lost way cannot find the slide by its
  // name. Otherwise n is inserted behind b, where the new slide was asked for.
  layer.onMessage(statusOf(2, layer.way.isLost ? 'xyz' : 'abnc'));
  await arrive(slides);
  const act = vi.fn();
  layer.way.ifStillAt(part, act);
  expect(act).toHaveBeenCalledOnce();
});

test('who only reads has all slides below each other', () => {
  openTestSlides(true);
  // The space of 300 twips below a slide counts for the last one as well: 3 * (9000 + 300) =
  // 27900.
  expect(app.file.size.twips).toEqual([15000, 3 * 9300]);
});

test('who only reads goes on by most of a view, and comes to the very end and back to the start', () => {
  const { map, layer } = openTestSlides(true);
  map.setZoom(map.options.zoom);
  const asked: object[] = [];
  map.on('scrollto', (place) => asked.push(place));
  map.on('scrollby', (distance) => asked.push(distance));
  const [, viewHeight] = app.sectionContainer!.getViewSize();
  // At this zoom a pixel is 15 twips, so slides follow each other every 620 pixels.
  const stride = 9300 / 15;
  const step = Math.floor(viewHeight * 0.75);
  const { scrolling } = layer;

  // Slide 1 of 0 to 2 is neither first nor last, so both directions scroll by a plain step. From
  // slide 0, with the view still near the top, going back leads to the very start instead.
  layer.selectedPart = 1;
  scrolling.goOn('next');
  scrolling.goOn('prev');
  layer.selectedPart = 0;
  scrolling.goOn('prev');
  scrolling.goTo(2, true);
  expect(asked).toEqual([
    { x: 0, y: step },
    { x: 0, y: -step },
    { x: 0, y: 0 },
    { x: 0, y: 3 * stride - viewHeight },
  ]);
});

test('a drawing is one for the styles, and its names are those below the status', () => {
  const { layer, told } = openTestSlides();
  const wrapper = document.getElementById('presentation-controls-wrapper')!;
  expect(wrapper.classList.contains('drawing')).toBe(false);
  const drawing = 'status: type=drawing parts=2 current=0 selectedparts= width=9000 height=9000 viewid=0';
  // The first line is the status itself, and of the rest the last two count because of `parts=2`,
  // which leaves out "note". The third message equals the second and is skipped, so it adds
  // nothing to `told`.
  for (const names of ['', '\nnote\na\nb', '\nnote\na\nb']) layer.onMessage(drawing + names);
  expect(wrapper.classList.contains('drawing')).toBe(true);
  expect(told.map(({ partNames }) => partNames)).toEqual([['a', 'b', 'c'], [], ['a', 'b']]);
  expect(layer.selectedSlides).toEqual([]);
});

test('the small slide that was worked on before is painted anew, too', () => {
  const { map, layer } = openTestSlides();
  const changed: number[] = [];
  map.on('updatepart', ({ part }) => changed.push(part));
  map.getPreview('third', 2, 180, 180);
  // The repeated message for slide 1 tells nothing new, since that slide was already the last to
  // change. Slide 2 is not shown, so only its preview is marked.
  for (const part of [1, 1, 2]) layer.onMessage(`invalidatetiles: part=${part} x=0 y=0 width=9 height=9`);
  // The first one was shown until the core told of the second.
  expect(changed).toEqual([0, 1]);
  expect(map.previews?.['third']?.invalid).toBe(true);
});

test('who scrolls through all slides stays there, whichever slide the core works on', () => {
  const { map, layer, socket, told } = openTestSlides(true);
  socket.take();
  map.setPart(2);
  expect(socket.take()).toEqual(['setclientpart part=2']);
  // For readers the selected slide comes from the view. The core's own place is noted, but 1 stays
  // selected.
  layer.onMessage('setpart: 2');
  layer.onMessage(statusOf(2));
  expect(told.map(({ selectedPart }) => selectedPart)).toEqual([1, 1]);
});

test('readers stay with their slide while others come and go above it', () => {
  const { map, layer } = openTestSlides(true, statusOf(0));
  const tops: number[] = [];
  map.on('scrollto', ({ y }) => tops.push(Math.round(y)));
  // Slide a goes from 0 to 1 and back, and the view moves one stride down and up again. In the
  // last list a keeps its number, so nothing scrolls although b and c change places.
  for (const names of ['xabc', 'abc', 'acb']) layer.onMessage(statusOf(0, names));
  expect([layer.selectedPart, tops]).toEqual([0, [Math.round((9300 * 256) / layer.tileWidthTwips), 0]]);
});

/** What the user does with slides a, b and c while b is shown, and what the core tells until it has heard of it. */
test.each<[string, (map: DocumentMap) => void, string[], string[]]>([
  ['another one', (map) => map.setPart(2), [statusOf(2, 'xabc')], ['setclientpart part=3']],
  ['the one that was shown', (map) => map.setPart(1), [statusOf(2, 'xabc')], ['setclientpart part=2']],
  ['one that has moved', (map) => map.setPart(0), [statusOf(0, 'bca')], ['setclientpart part=2']],
  ['one that is gone', (map) => map.setPart(0), [statusOf(0, 'bc')], ['setclientpart part=0']],
  [
    'several',
    (map) => map.selectPart(2, Selecting.toggle),
    [statusOf(2, 'xabc')],
    ['setclientpart part=2', 'selectclientpart part=3 how=1'],
  ],
])('who goes to %s just as slides change gets there', async (_which, act, statuses, expected) => {
  const slides = openTestSlides();
  const { map, layer, socket } = slides;
  vi.spyOn(map, 'isAlone', 'get').mockReturnValue(false);
  act(map);
  // The numbers that the user chose belong to the old list. For c, 2 must become 3 once x is in
  // front, or the core would be sent to b.
  for (const status of statuses) layer.onMessage(status);
  // It could come to another slide, or lead to one.
  expect(socket.turns.holdBack('vyn .vyn:Undo')).toBe(true);
  expect(await arrive(slides)).toEqual(expected);
  expect(`setclientpart part=${layer.selectedPart}`).toBe(expected[0]);
  // From now on, the core can go elsewhere by itself.
  layer.onMessage('setpart: 1');
  expect(layer.selectedPart).toBe(1);
});

const stay = (): void => {};
const makeSlide = (map: DocumentMap): void => map.insertPage();

// Each row has what the user does before the outage, the first status after it, the slide then
// shown and the messages that lead the core there. In the fourth row one returns to b, now number
// 2, and not to the new slide n.
test.each<[string, (map: DocumentMap) => void, string, number, string[]]>([
  ['that knows the page', stay, statusOf(2, 'xabc'), 2, []],
  ['that has forgotten it', stay, statusOf(0, 'xabc'), 2, ['setclientpart part=2']],
  ['that has told nothing new', (map) => map.setPart(0), statusOf(1), 0, ['setclientpart part=0']],
  ['that has made a new one', makeSlide, statusOf(0, 'xabnc'), 2, ['setclientpart part=2']],
  ['that has not heard of a new one', makeSlide, statusOf(1), 1, []],
])(
  'after an outage, one is at the same slide, also with a core %s',
  async (_core, act, status, part, way) => {
    const slides = openTestSlides();
    const { map, layer, socket } = slides;
    act(map);
    map.fire('docloaded', { status: false });
    map.fire('docloaded', { status: true });
    socket.take();
    // Even a status equal to the last one is read here, because a lost way keeps `onStatusMessage`
    // from returning early.
    layer.onMessage(status);
    expect(layer.selectedPart).toBe(part);
    expect(await arrive(slides)).toEqual(way);
  },
);

test('the core is led to where one goes while it is led back after an outage', async () => {
  const slides = openTestSlides();
  const { map, layer, socket } = slides;
  map.fire('docloaded', { status: false });
  map.fire('docloaded', { status: true });
  layer.onMessage(statusOf(0));
  expect(await arrive(slides)).toEqual(['setclientpart part=1']);
  // Without `configurable`, the second definition below would throw, as the property could not be
  // changed any more.
  Object.defineProperty(map.textInput, 'isCutOff', { value: true, configurable: true });
  map.setPart(0);
  socket.take();
  Object.defineProperty(map.textInput, 'isCutOff', { value: false });
  map.fire('documentaway', { isAway: false });
  expect(await arrive(slides)).toEqual(['setclientpart part=0']);
});

test.each([
  ['within its slide', 10_800, 1500],
  ['above its slide', 9000, 0],
])('where all slides are in view, a new comment is seen when the view begins %s', (_where, viewTop, top) => {
  const { map, layer } = openTestSlides(true);
  const comment = readComment({ id: unsavedId });
  // `scrollTop` takes pixels, so the place in twips is projected at the current zoom first.
  map.scrollTop(map.project(layer.twipsToLatLng(new Point(0, viewTop))).y);
  layer.selectedPart = 1;
  // Slide b begins at 9300 twips. A view at 10800 gives 10800 - 9300 = 1500, and one at 9000 would
  // give -300, which is raised to 0 to keep the marker on its slide.
  layer.newAnnotation(comment);
  expect([comment.parthash, comment.rectangle]).toEqual(['b', [0, top, 566, 566]]);
});
