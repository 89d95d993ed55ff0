/*
 * Feeds answers of the core to a presentation opened for the test and checks where the view goes,
 * what is marked and what the `search` event tells. The helper replaces `setPart` and counts paths
 * on the overlay, so that a change of part and its marks can be seen at once. The later tests
 * switch to the view of all slides below each other, where places count from the top of the
 * document and no part is selected for a match.
 */
import { expect, test, vi } from 'vitest';
import { openTestDocument } from './test-document';

/**
 * Parts go out as strings, which the code under test has to turn into numbers.
 */
const answer = (...matches: [part: number, rectangles: string][]): string => {
  const searchResultSelection = matches.map(([part, rectangles]) => ({ part: String(part), rectangles }));
  return `searchresultselection: ${JSON.stringify({ searchString: 'so', highlightAll: true, searchResultSelection })}`;
};
const line = '1500, 1500, 600, 300';

function openSlides() {
  const session = openTestDocument('presentation');
  const { map, layer } = session;
  const searched = vi.fn();
  map.on('search', searched);
  // Stands in for the core: the part changes at once, and `updateparts` makes the results draw the
  // marks of the new part.
  map.setPart = vi.fn((selectedPart: number) => {
    layer.selectedPart = selectedPart;
    map.fire('updateparts', { selectedPart, parts: 3, docType: 'presentation' });
  });
  const drawn = vi.spyOn(layer.canvasOverlay, 'initPath');
  const removed = vi.spyOn(layer.canvasOverlay, 'removePath');
  // Paths drawn less paths removed since the spies were set, so redrawing the same marks leaves
  // the number as it was.
  return { ...session, searched, marks: () => drawn.mock.calls.length - removed.mock.calls.length };
}

test('several matches lead to the first, mark those beside it, and stay while one goes from match to match', () => {
  const { map, layer, receive, searched, marks } = openSlides();
  receive(answer([2, line], [2, '1500, 3000, 600, 300; 1500, 3300, 300, 300'], [1, line]));
  expect(map.setPart).toHaveBeenCalledExactlyOnceWith(2);
  // Two of the three matches are on part 2. The one with two rectangles still gets a single
  // polygon.
  expect(marks()).toBe(2);
  expect(searched.mock.lastCall![0]).toMatchObject({ originalPhrase: 'so', count: 3, highlightAll: true });
  // A match that comes alone becomes `last` and leaves `all` as it is, so the two marks on part 2
  // stay.
  receive(answer([1, line]));
  map.setZoom(11);
  expect(marks()).toBe(2);
  expect(layer.searchResults.last?.part).toBe(1);
  receive('searchnotfound: so what');
  expect(marks()).toBe(0);
  expect(searched).toHaveBeenLastCalledWith({ originalPhrase: 'so what', count: 0 });
});

test('matches where one is are marked, and the first comes into view, without taking the keyboard out of a dialog', () => {
  const { map, layer, receive, marks } = openSlides();
  const here = layer.selectedPart;
  const scrolled = vi.fn();
  map.on('scrollto', scrolled);
  receive(answer([here, line], [here, '1500, 3000, 600, 300'], [here + 1, line]));
  expect(scrolled).not.toHaveBeenCalled();
  // The first match now lies far below the view, so the view has to scroll, though the part stays
  // the same.
  receive(answer([here, '1500, 90000, 600, 300'], [here, line]));
  expect(scrolled).toHaveBeenCalledOnce();
  expect([vi.mocked(map.setPart).mock.calls, marks()]).toEqual([[], 2]);
});

test('an answer without matches is told and leaves nothing', () => {
  const { receive, searched, marks } = openSlides();
  receive(answer());
  expect(searched.mock.lastCall![0]).toMatchObject({ count: 0, results: [] });
  expect(marks()).toBe(0);
});

test('where all slides lie below each other, a match counts from the top of the first', () => {
  const { map, layer, receive, searched } = openSlides();
  app.file.fileBasedView = true;
  const goTo = vi.fn();
  Object.assign(layer, {
    partHeightTwips: 10000,
    spaceBetweenPartsTwips: 300,
    slides: { scrolling: { goTo } },
  });
  receive(answer([2, line], [0, line]));
  expect(goTo).toHaveBeenCalledWith(2);
  expect(map.setPart).not.toHaveBeenCalled();
  // Part 2 starts at 2 * (10000 + 300) = 20600, and 20600 + 1500 = 22100. The other three numbers
  // don't change.
  expect(searched.mock.lastCall![0].results[0].twipsRectangles).toBe('1500, 22100, 600, 300');
});

test('where a slide is larger than the view, the view goes to the match itself', () => {
  const { layer, map, receive } = openSlides();
  app.file.fileBasedView = true;
  Object.assign(layer, { partWidthTwips: 90000, partHeightTwips: 50000, spaceBetweenPartsTwips: 300 });
  const scrolled = vi.fn();
  map.on('scrollto', scrolled);
  receive(answer([2, '60000, 40000, 600, 300']), 'textselection: 60000, 40000, 600, 300');
  const { x, y } = scrolled.mock.lastCall![0];
  const size = map.getSize();
  // Half the view is added because the match belongs in its middle: 60000 / 15 = 4000 across and
  // 140600 / 15, about 9373, down. The precision of -1 allows a difference of less than 5 pixels.
  expect([x + size.x / 2, y + size.y / 2]).toEqual([4000, expect.closeTo((2 * 50300 + 40000) / 15, -1)]);
});
