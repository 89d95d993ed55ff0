import { afterEach, expect, test } from 'vitest';
import { openTestDocument } from './test-document';

afterEach(() => {
  app.file.fileBasedView = false;
});

const huge = '99999999999999999999';

// Without limits, each of these keeps a loop going for ever.
test.each([
  [`invalidatetiles: part=0 x=${huge} y=${huge} width=${huge} height=${huge}`],
  [`invalidatetiles: ${huge}, ${huge}, 0, 0`],
  [`textselection: ${huge}, ${huge}, ${huge}, ${huge}; 0, 0, ${huge}, 300`],
  [`textviewselection: {"viewId":"1","part":"${huge}","selection":"0, 0, 9, 300; 0, 300, 99, 300"}`],
])('a number that is far too large does not stop the page: %s', (message) => {
  const { layer, receive } = openTestDocument();
  // Slides stand below each other, so that a place also depends on the number of its part.
  app.file.fileBasedView = true;
  layer.partHeightTwips = 8100;
  receive(message);
  expect(layer.tileStore.tiles.size).toBeGreaterThan(0);
});
