/*
 * Checks that messages which are cut off, or have the wrong shape, neither keep an earlier caret
 * message from being replayed at the next zoom nor stop the zoom itself. Each case is one or more
 * messages, received in turn after a good one.
 */
import { expect, test, vi } from 'vitest';
import { openTestDocument } from './test-document';

test.each([
  ['formfieldbutton: {"action":"show","params":{"items":["a"]}}'],
  ['formfieldbutton: {"action":"show","textArea":"0, 0, 9, 9","params":{"items":"a"}}'],
  ['invalidatecursor: {"rectangle":'],
  ['graphicselection: 1, 2, {'],
  [
    'viewinfo: [null, {"id":"x"}, {"id":0,"username":"Me"}, {"id":1}]',
    'textviewselection: {"viewId":"1","part":"0","selection":"1500, 1500, 600, 300"}',
    'graphicviewselection: {"viewId":"1","part":"0","selection":"1500, 1500, 600, 300"}',
  ],
])('a broken message does no harm to what comes after it: %s', (...messages) => {
  const { map, layer, receive } = openTestDocument();
  const showField = vi.fn();
  map.on('formfieldbutton', showField);
  const caret = 'invalidatecursor: {"viewId":"0","rectangle":"1500, 3000, 15, 300"}';
  receive(caret);
  for (const message of messages) {
    try {
      receive(message);
    } catch {
      // Whoever takes the batch logs it and goes on.
    }
  }
  // Watched only from here on, so that the calls it records are those that the zoom causes, not
  // the first arrival of the caret.
  const replayed = vi.spyOn(layer, 'onMessage');
  map.setZoom(11);
  app.sectionContainer!.drawSections();
  expect(replayed.mock.calls.map(([text]) => text)).toContain(caret);
  expect(map.getZoom()).toBe(11);
  expect(showField).not.toHaveBeenCalled();
});
