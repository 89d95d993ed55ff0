import { expect, test, vi } from 'vitest';
import type { Map } from '../map/map';
import { Selecting } from './selected-slides';
import { openTestSlides, statusOf } from './test-slides';

test('one slide is shown at a time, and the core may turn to another one', () => {
  const { layer, socket, told } = openTestSlides(false);
  expect(app.file.size.twips).toEqual([15000, 9000]);
  expect(socket.take().join()).toContain('tilecombine nviewid=0 part=1 ');
  layer.onMessage('setpart: 2');
  layer.onMessage('setpart: 2');
  expect(socket.take().filter((message) => message.startsWith('tilecombine'))).toEqual([
    expect.stringContaining(' part=2 '),
  ]);
  expect(told.map(({ selectedPart, partNames }) => [selectedPart, partNames])).toEqual([
    [1, ['a', 'b', 'c']],
    [2, undefined],
  ]);
});

test('the strip goes along to a slide that is made by keyboard, and not when somebody else makes one', () => {
  const { map, layer } = openTestSlides();
  const follow = vi.fn();
  map.on('scrolltopart', follow);
  layer.onMessage(statusOf(2, 'xabc'));
  expect(follow).not.toHaveBeenCalled();
  layer.onMessage(statusOf(3, 'xabnc'));
  expect(follow).toHaveBeenCalledOnce();
});

test('who only reads has all slides below each other', () => {
  openTestSlides(true);
  expect(app.file.size.twips).toEqual([15000, 3 * 9300]);
});

test('who only reads goes on by most of a view, and comes to the very end and back to the start', () => {
  const { map, layer } = openTestSlides(true);
  map.setZoom(map.options.zoom);
  const asked: object[] = [];
  map.on('scrollto', (place) => asked.push(place));
  map.on('scrollby', (distance) => asked.push(distance));
  const [, viewHeight] = app.sectionContainer!.getViewSize();
  const stride = 9300 / 15;
  const step = Math.floor(viewHeight * 0.75);
  const { scrolling } = layer;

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
  layer.onMessage('setpart: 2');
  layer.onMessage(statusOf(2));
  expect(told.map(({ selectedPart }) => selectedPart)).toEqual([1, 1]);
});

/** What the user does with slides a, b and c while b is shown, and what the core tells that has not heard of it yet. */
test.each<[string, (map: Map) => void, string, string[]]>([
  ['another one', (map) => map.setPart(2), statusOf(2, 'xabc'), ['setclientpart part=3']],
  ['the one that was shown', (map) => map.setPart(1), statusOf(2, 'xabc'), ['setclientpart part=2']],
  ['one that has moved', (map) => map.setPart(0), statusOf(0, 'bca'), ['setclientpart part=2']],
  ['one that is gone', (map) => map.setPart(0), statusOf(0, 'bc'), ['setclientpart part=0']],
  ['a new one', (map) => map.insertPage(), statusOf(2, 'xabc'), ['setclientpart part=3']],
  [
    'several',
    (map) => map.selectPart(2, Selecting.toggle),
    statusOf(2, 'xabc'),
    ['setclientpart part=2', 'selectclientpart part=3 how=1'],
  ],
])('who goes to %s just as slides change gets there', (_which, act, status, expected) => {
  const { map, layer, socket } = openTestSlides();
  act(map);
  socket.take();
  layer.onMessage(status);
  expect(socket.take().filter((message) => message.includes('clientpart'))).toEqual(expected);
  expect(`setclientpart part=${layer.selectedPart}`).toBe(expected[0]);
});

test('who goes to a slide gets there although a busy core hears of it only after slides have changed', async () => {
  const { map, layer, socket } = openTestSlides();
  socket.delivery.hasAnswered = true;
  map.setPart(2);
  await Promise.resolve();
  socket.take();
  vi.useFakeTimers({ now: Date.now() + 10_000, toFake: ['Date'] });
  layer.onMessage(statusOf(2, 'xabc'));
  vi.useRealTimers();
  expect([layer.selectedPart, ...socket.take().filter((message) => message.includes('clientpart'))]).toEqual([
    3,
    'setclientpart part=3',
  ]);
});

test.each([
  ['have removed one', 'abnc', 'bnc', 1],
  ['have moved one in between', 'abnc', 'abcn', 3],
  ['move one in between at once', 'abcn', 'abcn', 3],
  ['add one in between first', 'abxc', 'abnxc', 2],
])(
  'who makes a slide stays there when the core hears its number just after others %s',
  (_change, first, second, part) => {
    const { map, layer, socket } = openTestSlides();
    map.insertPage();
    // By itself, the core is at the new slide as soon as there is one.
    for (const names of [first, second]) layer.onMessage(statusOf(Math.max(1, names.indexOf('n')), names));
    const last = socket.take().findLast((message) => message.includes('clientpart'));
    expect([layer.selectedPart, last]).toEqual([part, `setclientpart part=${part}`]);
  },
);

test('what one selects on a slide stays selected when others change the list of slides right after the click', async () => {
  const { map, layer, socket } = openTestSlides();
  map.setPart(0);
  await Promise.resolve();
  socket.delivery.onPong();
  socket.take();
  layer.onMessage(statusOf(1, 'xabc'));
  // To hear of the slide again would end the selection.
  expect([layer.selectedPart, ...socket.take().filter((text) => text.startsWith('setclientpart'))]).toEqual([
    1,
  ]);
});

test('who undoes something sees where that was, however quickly', () => {
  const { map, layer, socket } = openTestSlides();
  map.setPart(2);
  for (const message of [...socket.take(), 'vyn .vyn:Undo']) socket.delivery.note(message);
  layer.onMessage(statusOf(0, 'bac'));
  expect(layer.selectedPart).toBe(0);
});

test.each<[string, string, string[]]>([
  ['deletes the one that was clicked', 'xabc', ['setclientpart part=1', 'vyn .vyn:DeletePage']],
  ['deletes none when that is gone', 'bc', ['setclientpart part=0']],
])('who deletes a slide just as others change them %s', async (_what, names, expected) => {
  const { map, layer, socket } = openTestSlides();
  const { delivery } = socket;
  vi.spyOn(map, 'isAlone', 'get').mockReturnValue(false);
  map.setPart(0);
  map.deletePage();
  expect(socket.take().filter((message) => message.startsWith('vyn'))).toEqual([]);
  layer.onMessage(statusOf(0, names));
  await vi.waitFor(() => {
    delivery.onPong();
    expect(layer.actions.areWaiting).toBe(false);
  }, 10_000);
  const heard = socket.take().filter((message) => /^(setclientpart|vyn)/.test(message));
  expect(heard.slice(0, 2)).toEqual(expected);
});

const stay = (): void => {};
const makeSlide = (map: Map): void => map.insertPage();

test.each<[string, (map: Map) => void, string, number, string[]]>([
  ['that knows the page', stay, statusOf(2, 'xabc'), 2, []],
  ['that has only heard the number of the slide', stay, statusOf(1, 'xabc'), 2, ['setclientpart part=2']],
  ['that knows who made it', makeSlide, statusOf(3, 'abxnc'), 3, ['setclientpart part=3']],
  ['that forgot who made it', makeSlide, statusOf(0, 'xabnc', ' viewid=1'), 3, ['setclientpart part=3']],
])('after an outage, one is at the same slide, also with a core %s', (_core, act, status, part, expected) => {
  const { map, layer, socket } = openTestSlides();
  act(map);
  map.fire('docloaded', { status: false });
  map.fire('docloaded', { status: true });
  socket.take();
  layer.onMessage(status);
  expect(layer.selectedPart).toBe(part);
  expect(socket.take().filter((message) => message.startsWith('setclientpart'))).toEqual(expected);
});

test('the way back to a slide does not wait behind what was done there, also when others add one meanwhile', () => {
  const { map, layer, socket } = openTestSlides();
  const lead = vi.spyOn(socket.delivery, 'lead');
  map.fire('docloaded', { status: false });
  map.fire('docloaded', { status: true });
  for (const names of ['abc', 'xabc']) layer.onMessage(statusOf(0, names));
  expect(lead.mock.calls).toEqual([['setclientpart part=1'], ['setclientpart part=2']]);
});
