/*
 * Drags small slides with made-up browser events and checks which messages about order and
 * selection go to the core. Each test starts with four slides, and what opening them sent is taken
 * away first. A drag begins with a DataTransfer that dragstart fills, and the same object goes on
 * to dragover and drop. Other cases change the list or the permission between start and drop.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { moveDraggedSlides } from './reordering';
import { openTestSlides, statusOf, type TestSlides } from '../test-slides';

let slides: TestSlides;

beforeEach(() => {
  // Slides 0 to 3 are a to d; 1 is shown, and 1 and 3 are selected.
  slides = openTestSlides(false, statusOf(1, 'abcd', ' selectedparts=1,3'));
  slides.socket.take();
  vi.spyOn(slides.map, 'isAlone', 'get').mockReturnValue(true);
});

const frame = (id: string | number): Element =>
  document.getElementById(typeof id === 'number' ? `preview-frame-part-${id}` : id)!;

/** What the core hears of the order of slides, and of which are selected. */
const heard = (): string[] =>
  slides.socket.take().filter((message) => /^(move|set|select)\w*clientpart/.test(message));

function drag(type: string, target: Element, dataTransfer: DataTransfer): void {
  const { left, top } = target.getBoundingClientRect();
  const init = { bubbles: true, cancelable: true, clientX: left, clientY: top, dataTransfer };
  target.dispatchEvent(new DragEvent(type, init));
}

/**
 * The type that dragstart writes into this object is how the strip knows its own slides again on
 * the drop.
 */
function dragFrom(slide: number): DataTransfer {
  const transfer = new DataTransfer();
  drag('dragstart', frame(slide), transfer);
  return transfer;
}

// Slides 3 and 1 are selected already, so only the move is sent. Slide 0 is not, so it is shown
// and selected first. The first place has index 0 among the frames, which gives position -1.
test.each([
  ['selected slides move together', 3, 'preview-frame-part-2', ['moveselectedclientparts position=2']],
  ['in front of all', 1, 'first-drop-site', ['moveselectedclientparts position=-1']],
  [
    'another one moves alone',
    0,
    'preview-frame-part-2',
    ['setclientpart part=0', 'selectclientpart part=0 how=1', 'moveselectedclientparts position=2'],
  ],
])('slides are dragged: %s', async (_case, slide, site, expected) => {
  const transfer = dragFrom(slide);
  drag('dragover', frame(site), transfer);
  expect([...document.querySelectorAll('.preview-img-dropsite')]).toEqual([frame(site)]);
  drag('drop', frame(site), transfer);
  // Reading the socket empties it, so what each attempt finds is gathered here.
  const told: string[] = [];
  // When the core is at that slide.
  await vi.waitFor(() => {
    slides.socket.delivery.onPong();
    told.push(...heard());
    expect(told).toEqual(expected);
  });
  expect(document.querySelector('.preview-img-dropsite')).toBeNull();
});

// Position 2 meant slide c. In the new list n has that number, so the move is dropped.
test('nothing moves behind a slide that others have deleted meanwhile, and one is told', async () => {
  const { map, layer, socket } = slides;
  const dragged = layer.way.partAt(1);
  map.insertPage();
  moveDraggedSlides(map, dragged, 2);
  layer.onMessage(statusOf(2, 'abnd'));
  await vi.waitFor(() => {
    socket.delivery.onPong();
    expect(map.uiManager.showSnackbar).toHaveBeenCalled();
  });
  expect(heard()).toEqual([]);
});

// The event hits the list itself, below all frames. The last frame that begins before the pointer
// has index 4, so the position is 3.
test('what is dropped behind the last slide goes there', () => {
  const transfer = dragFrom(3);
  const list = document.getElementById('slide-sorter')!;
  const { left: clientX, bottom: clientY } = list.getBoundingClientRect();
  list.dispatchEvent(new DragEvent('drop', { bubbles: true, clientX, clientY, dataTransfer: transfer }));
  expect(heard()).toEqual(['moveselectedclientparts position=3']);
});

test('the place of a slide that is on its way has no number', () => {
  const { map, layer } = slides;
  map.insertPage();
  const next = document.querySelector<HTMLElement>('#slide-sorter [aria-hidden]')!;
  // With a height of its own, slide 2 begins further down, so a drop at the top of the empty place
  // counts for slide 1.
  next.style.height = '90px';
  const change = vi.spyOn(layer.way, 'change');
  const transfer = dragFrom(3);
  for (const site of [next, frame(2)]) drag('drop', site, transfer);
  expect(change.mock.calls.map(([, { behind } = {}]) => behind)).toEqual([1, 2]);
});

test('neither dropped files move slides, nor a slide that somebody has deleted, nor who may not edit', () => {
  const files = new DataTransfer();
  files.items.add(new File(['1'], 'sun.png'));
  drag('drop', frame(2), files);

  const deleted = dragFrom(3);
  slides.layer.onMessage(statusOf(1, 'abc'));
  const { map } = slides;
  expect(map.uiManager.showSnackbar).not.toHaveBeenCalled();
  drag('drop', frame(2), deleted);
  expect(map.uiManager.showSnackbar).toHaveBeenCalledOnce();

  const transfer = dragFrom(1);
  map.options.permission = map.permission = 'view';
  drag('drop', frame(2), transfer);
  expect(heard()).toEqual([]);
});
