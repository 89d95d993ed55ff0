/*
 * Checks where `goTo` sends the view for slides higher and lower than it. For instance, slide 2 in
 * a view of 800 pixels is centred at 1240 - (800 - 620) / 2 = 1150.
 */
import { expect, test, vi } from 'vitest';
import { openTestSlides } from './test-slides';

// From one slide to the next it is 620 pixels.
test.each([
  ['to the top of a slide', 2, false, 500, 1240],
  ['to its bottom', 2, true, 500, 1360],
  ['to the bottom of a low one, and not back from there', 2, true, 800, 1060],
  ['to where a low slide is in the middle', 2, false, 800, 1150],
  ['to the very start, for the first one', 0, false, 800, 0],
])('the view scrolls %s', (_case, part, fromBottom, viewHeight, expected) => {
  const { map, layer } = openTestSlides(true);
  map.setZoom(map.options.zoom);
  vi.spyOn(app.sectionContainer!, 'getViewSize').mockReturnValue([900, viewHeight]);
  const asked: object[] = [];
  map.on('scrollto', (place) => asked.push(place));
  layer.scrolling.goTo(part, fromBottom);
  // During a zoom `goTo` does nothing, so the second call must add no further place.
  layer.isZooming = true;
  layer.scrolling.goTo(part, fromBottom);
  expect(asked).toEqual([{ x: 0, y: expected }]);
});
