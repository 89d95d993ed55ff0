/*
 * Checks what is sent and which part ends up in sight when the page operations run against a test
 * map. A test calls the map, hands in a status message in place of the core's reply, and compares
 * the recorded messages or the shown part. What waits for an answer moves on only when a pong is
 * handed in too, which is why many checks sit in a retried block that gives one at each try.
 * Letters such as `abnc` are the slide names in order, and the number before them is the core's
 * part.
 */
import { expect, test, vi } from 'vitest';
import type { DocumentMap } from '../map/map';
import { openTestSheet, statusOf as sheetStatusOf } from '../sheet/test-sheet';
import type { TestSocket } from '../map/test-map';
import { navigationFeatures } from './navigation';
import { partFeatures } from './operations';
import { openTestSlides, statusOf } from '../slides/test-slides';

const isAboutParts = (message: string): boolean => /^(vyn|setclientpart|selectclientpart)/.test(message);

test.each<[string, (map: DocumentMap) => void, string, string, string]>([
  ['adds one', (map) => map.insertPage(), 'vyn .vyn:InsertPage', statusOf(2, 'abnc'), 'n'],
  ['copies one', (map) => map.duplicatePage(), 'vyn .vyn:DuplicatePage', statusOf(2, 'abnc'), 'n'],
  ['deletes one', (map) => map.deletePage(), 'vyn .vyn:DeletePage', statusOf(1, 'ac'), 'c'],
])(
  'who %s sees where the core goes, and what is typed for a new one waits until then',
  (_name, run, command, status, shown) => {
    const { map, layer, socket } = openTestSlides();
    socket.take();
    const next = vi.fn();
    map.on('partcoming', next);
    run(map);
    // Sent at once, as nothing is ahead of it in the queue.
    expect(socket.take().filter(isAboutParts)).toEqual([command]);
    expect(next).toHaveBeenLastCalledWith({ next: expect.any(String) as string });
    // After a deletion, typed text goes through as soon as the command is sent. For a new slide it
    // would land on the old one, so it is held back until the list names the new one.
    expect(socket.turns.holdBack('textinput id=0 text=a')).toBe(shown === 'n');
    layer.onMessage(status);
    expect(layer.slideIds[layer.selectedPart]).toBe(shown);
  },
);

// The position counts in the new list and wins over where the core went. After deleting with 0,
// the core is at 1 (c) but a is shown. With 2, the list `ac` has only 0 and 1, so the core's own
// place counts.
test.each<[string, (map: DocumentMap) => void, string, string]>([
  ['adds one', (map) => map.insertPage(2), statusOf(2, 'abnc'), 'n'],
  ['deletes one', (map) => map.deletePage(0), statusOf(1, 'ac'), 'a'],
  ['deletes one, unless there is none with that number', (map) => map.deletePage(2), statusOf(1, 'ac'), 'c'],
])(
  'a page script tells which slide of the new list is shown when it %s',
  async (_name, run, status, shown) => {
    const { map, layer, socket } = openTestSlides();
    run(map);
    layer.onMessage(status);
    await vi.waitFor(() => {
      socket.delivery.onPong();
      expect(layer.way.isUnderWay).toBe(false);
    });
    expect(layer.slideIds[layer.selectedPart]).toBe(shown);
  },
);

/** The page waits for what comes of each, as with the real channel. */
function countActions(socket: TestSocket): void {
  // Stands in for sending: each message is recorded, but only commands raise the count here.
  vi.spyOn(socket, 'sendMessage').mockImplementation((message) => {
    socket.sent.push(message);
    if (message.startsWith('vyn ')) socket.delivery.sentCount += 1;
  });
}

test('a slide that one deletes twice before another one is in sight does not take that one along', async () => {
  const { map, layer, socket } = openTestSlides();
  countActions(socket);
  socket.take();
  map.deletePage();
  // Both calls mean b. When the second has its turn, b is no longer in the list, so it ends
  // without sending anything, and c stays.
  map.deletePage();
  layer.onMessage(statusOf(1, 'ac'));
  const told: string[] = [];
  await vi.waitFor(() => {
    socket.delivery.onPong();
    told.push(...socket.take());
    // Until the way is over, a second deletion could still be sent, so the count below would prove
    // nothing.
    expect(layer.way.isUnderWay).toBe(false);
  });
  expect(told.filter((message) => message.includes('DeletePage'))).toHaveLength(1);
});

test('who goes to a slide, deletes it and takes that back at once does so in this order, also on a slow line', async () => {
  const { map, socket } = openTestSlides();
  countActions(socket);
  // Without this, the way to slide 2 would count as done at once, and nothing would have to wait.
  socket.delivery.hasAnswered = true;
  map.setPart(2);
  map.deletePage();
  // The deletion is still queued. An undo that overtook it would take back something older.
  expect(socket.turns.holdBack('vyn .vyn:Undo')).toBe(true);
  await vi.waitFor(() => {
    socket.delivery.onPong();
    expect(socket.sent.filter((message) => message.startsWith('vyn'))).toEqual([
      'vyn .vyn:DeletePage',
      'vyn .vyn:Undo',
    ]);
  });
});

test('with others there, one is on a new slide as soon as the core tells of it', async () => {
  const { map, layer, socket } = openTestSlides();
  countActions(socket);
  vi.spyOn(map, 'isAlone', 'get').mockReturnValue(false);
  map.insertPage();
  // Somebody else has added one.
  layer.onMessage(statusOf(2, 'xabc'));
  await Promise.resolve();
  // x is new, but the core is still at b, now number 2, which was in the old list. So this cannot
  // be the user's slide.
  expect(layer.way.isPartComing).toBe(true);
  layer.onMessage(statusOf(3, 'xabnc'));
  // No pong is given: a core standing at a name that the old list lacks has to be enough.
  await vi.waitFor(() => expect(layer.way.isPartComing).toBe(false));
});

test('a layout that one chooses for a new slide waits until the core has told its number', async () => {
  const { map, layer, socket } = openTestSlides();
  countActions(socket);
  const layouts = (): unknown[] => {
    const told = socket.take().filter((message) => message.includes('AssignLayout'));
    // 22 is the length of `vyn .vyn:AssignLayout ` with its last space; the JSON begins there.
    return told.map(
      (message) => (JSON.parse(message.slice(22)) as { WhatPage: { value: string } }).WhatPage.value,
    );
  };
  map.insertPage();
  map.applyLayout('19');
  // The new slide has no number yet. Sent now, the layout could only go to b; once `abnc` is
  // listed, n is number 2.
  expect(layouts()).toEqual([]);
  layer.onMessage(statusOf(2, 'abnc'));
  await vi.waitFor(() => {
    socket.delivery.onPong();
    expect(layouts()).toEqual(['2']);
  });
});

test('who gives a slide another layout hears when others have just moved it, as its number may have missed', async () => {
  const { map, layer, socket } = openTestSlides();
  countActions(socket);
  // Where the core has never answered, any list counts as the result of one's own change, and no
  // notice would come.
  socket.delivery.hasAnswered = true;
  vi.spyOn(map, 'isAlone', 'get').mockReturnValue(false);
  const tell = vi.spyOn(map.uiManager, 'showSnackbar').mockReturnValue();
  map.applyLayout('19');
  await Promise.resolve();
  // The layout was sent for number 1, and b is 2 in this list, which arrives before the answer.
  layer.onMessage(statusOf(2, 'xabc'));
  expect(tell).toHaveBeenCalledOnce();
});

test('the core decides about the only slide, and readers change nothing', () => {
  const { map, layer, socket } = openTestSlides(false, statusOf(0, 'a'));
  const take = (): unknown[] => socket.take().filter((message) => message !== 'ping');
  take();
  map.deletePage();
  expect(take()).toEqual(['vyn .vyn:DeletePage']);
  expect(layer.partCount).toBe(1);
  // From here on the calls return before anything is queued.
  map.isPermissionEdit = () => false;
  map.deletePage();
  map.insertPage();
  expect(take()).toEqual([]);
});

test('slides are selected one by one, and the core hears of each even if nothing changes', () => {
  const { map, layer, socket } = openTestSlides(false, statusOf(1, 'abcd', ' selectedparts=1,3'));
  socket.take();
  map.selectPart(3, 1);
  map.selectPart(0, 0);
  expect(layer.selectedSlides).toEqual([1, 3]);
  // This call sends nothing itself, yet it selects slide 2: the deselection then names 1, 3 and 2.
  map.selectPart(2, 2, true);
  map.deselectAll();
  expect(layer.selectedSlides).toEqual([]);
  expect(socket.take()).toEqual(
    ['3 how=1', '0 how=0', '1 how=0', '3 how=0', '2 how=0'].map((end) => `selectclientpart part=${end}`),
  );
});

test('who renames a sheet and adds one at once gets both', async () => {
  const { map, layer, socket, receive } = openTestSheet();
  Object.assign(map, navigationFeatures, partFeatures);
  countActions(socket);
  socket.take();
  map.renamePage('Costs', 0);
  map.insertPage();
  // Only the renaming is out. The new sheet waits for the list that follows it.
  expect(socket.take().filter(isAboutParts)).toHaveLength(1);
  // Costs stands where One stood, so it counts as the same sheet. Taken for a deleted one, it
  // would make the insertion void.
  receive(sheetStatusOf(0).replace('One', 'Costs'));
  await vi.waitFor(() => {
    socket.delivery.onPong();
    expect(socket.take().join()).toContain('.vyn:Insert ');
  });
  expect(layer.sheetNames[layer.selectedPart]).toBe('Costs');
});

test('sheets that one adds at the end come there in their order, also before the core has told of the first', async () => {
  const { map, socket, receive } = openTestSheet();
  Object.assign(map, navigationFeatures, partFeatures);
  countActions(socket);
  socket.take();
  for (let count = 0; count < 2; count += 1) map.insertPage(Infinity);
  // The end is worked out when each command has its turn: 3 + 1 = 4 at first, and 4 + 1 = 5 after
  // this list.
  receive(sheetStatusOf(3).replace('parts=3', 'parts=4').replace('Three', 'Three\nFour'));
  const told: string[] = [];
  await vi.waitFor(() => {
    socket.delivery.onPong();
    told.push(...socket.take().filter((message) => message.includes('.vyn:Insert ')));
    expect(told).toHaveLength(2);
  });
  expect(told.map((message) => /"Index":\{[^}]*"value":(\d+)/.exec(message)?.[1])).toEqual(['4', '5']);
});

test.each([0, Infinity])(
  'a new sheet is in sight, also where the core only lists it (put in at %s)',
  async (position) => {
    const { map, layer, socket, receive } = openTestSheet();
    Object.assign(map, navigationFeatures, partFeatures);
    countActions(socket);
    map.insertPage(position);
    // The core stays at One in both cases, which is 1 or 0. Neither that place nor the one behind
    // it holds a new name, so the whole list is searched, and New is found at 0 or 3.
    const [names, current] = position === 0 ? ['New\nOne\nTwo\nThree', 1] : ['One\nTwo\nThree\nNew', 0];
    receive(sheetStatusOf(current).replace('parts=3', 'parts=4').replace('One\nTwo\nThree', names));
    await vi.waitFor(() => {
      socket.delivery.onPong();
      expect(layer.way.isUnderWay).toBe(false);
    });
    expect(layer.sheetNames[layer.selectedPart]).toBe('New');
  },
);

test('where there is no sheet, none is deleted or renamed', () => {
  const { map, socket } = openTestSheet();
  Object.assign(map, navigationFeatures, partFeatures);
  socket.take();
  // There are three sheets, so 7 matches none, and the change ends before its command is built.
  map.deletePage(7);
  map.renamePage('Costs', 7);
  expect(socket.take().filter(isAboutParts)).toEqual([]);
});

test('who hides the sheet in sight hears of the next one at once', () => {
  const { map, layer, receive } = openTestSheet();
  Object.assign(map, navigationFeatures, partFeatures);
  const cell = vi.fn();
  map.on('celladdress', cell);
  map.hidePage(0);
  // No pong and no waiting here: the address right behind the list must already get through.
  receive('setpart: part=1', sheetStatusOf(1, 'hiddenparts=0'), 'celladdress: B2');
  expect(layer.selectedPart).toBe(1);
  expect(cell).toHaveBeenCalledWith({ address: 'B2' });
});

test('hidden sheets are shown again by the names they had when one was asked', () => {
  const { map, socket, receive } = openTestSheet('hiddenparts=1,2');
  Object.assign(map, navigationFeatures, partFeatures);
  socket.take();
  // It is the only one that one sees.
  map.hidePage(0);
  map.showPage();
  for (const part of [1, 2]) document.getElementById(`hidden-part-checkbox-${part}`)!.click();
  // By number, 1 and 2 would now mean Three and One. The names were noted when the question was
  // asked, and they are still listed.
  receive(sheetStatusOf(0).replace('One\nTwo\nThree', 'Two\nThree\nOne'));
  socket.take();
  [...document.querySelectorAll('button')]
    .find((button) => button.textContent === 'Show Selected Sheets')!
    .click();
  expect(socket.take().filter(isAboutParts)).toEqual(
    ['Two', 'Three'].map((value) => `vyn .vyn:Show {"aTableName":{"type":"string","value":"${value}"}}`),
  );
});
