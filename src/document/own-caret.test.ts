import { expect, test, vi } from 'vitest';
import { fakeWindows } from '../channel/test-frame';
import { openMenu } from '../kit/menu';
import { deletionNewsMs } from '../channel/aims';
import { VYNKey, VYNModifier } from '../channel/key-codes';
import { Point } from '../base/geometry';
import { openTestDocument, type TestDocument } from './test-document';

/** A caret at a place in CSS pixels. */
const caret = (x: number, y: number, viewId = 0): string =>
  `invalidatecursor: {"viewId":"${viewId}","rectangle":"${x * 15}, ${y * 15}, 15, 300"}`;

const press = 'mouse type=buttondown x=0 y=0 count=1 buttons=1 modifier=0';

/**
 * Tells two ways of scrolling apart: a jump to a place, and a shift by some pixels that keeps the
 * text still before the reader. Called after the first caret, it leaves out whatever that one
 * caused.
 */
function watchScrolling({ map }: TestDocument) {
  const jumps: { x: number; y: number }[] = [];
  map.on('scrollto', (place) => jumps.push(place));
  const scroll = vi.spyOn(app.sectionContainer!.getSectionWithName('scroll')!, 'scrollWithin');
  return { jumps, scroll };
}

test('the view stays until our own caret leaves it, and then has it in its middle that way, and only that way', () => {
  const document = openTestDocument();
  const { jumps } = watchScrolling(document);
  // The first place is out of sight already, and telling it again moves nothing: the caret has not
  // left the view, it was never in it.
  document.receive(caret(100, 900));
  document.receive(caret(100, 900));
  expect(jumps).toEqual([]);
  document.receive(caret(700, 400));
  expect(jumps).toEqual([]);
  // The view is 500 pixels high, so the middle puts its top at 1000 - 250 = 750. Later 600 gives
  // 350 in the same way.
  document.receive(caret(700, 1000));
  expect(jumps).toEqual([{ x: 0, y: 750 }]);
  document.receive(caret(950, 1000));
  expect(jumps.at(-1)).toEqual({ x: 500, y: 750 });
  document.receive(caret(600, 600));
  expect(jumps.at(-1)).toEqual({ x: 100, y: 350 });
});

// The number is how many jumps are expected. Writing, pasting and undoing lead to the caret;
// selecting, formatting and searching leave the reader where they are. Scrolling after the message
// went out cancels the jump.
test.each([
  ['types', 'textinput id=0 text=a', 1],
  ['types, and scrolls before the core has told of it,', 'textinput id=0 text=a', 0, 1],
  ['pastes', 'paste mimetype=text/plain', 1],
  ['takes something back', 'vyn .vyn:Undo', 1],
  ['selects all', `key type=input char=0 key=${VYNKey.A | VYNModifier.CTRL}`, 0],
  ['selects all in the menu', 'vyn .vyn:SelectAll', 0],
  ['sets a font size', 'vyn .vyn:FontHeight {"FontHeight.Height":{"type":"float","value":"20"}}', 0],
  ['makes a list', 'vyn .vyn:DefaultBullet', 0],
  ['searches on after a mistyped letter', 'vyn .vyn:ExecuteSearch {}', 0],
])('the view goes to the caret or stays when somebody %s', (_what, message, count, scrolled = 0) => {
  const document = openTestDocument();
  const { map, socket, receive } = document;
  map.fire('commandstatechanged', { commandName: '.vyn:DefaultBullet', state: 'false' });
  map.fire('commandstatechanged', { commandName: '.vyn:Undo', state: 'enabled' });
  receive(caret(100, 100));
  // Takes the caret out of sight before the jumps are counted.
  map.fire('scrollby', { x: 0, y: 1000 });
  const { jumps } = watchScrolling(document);
  socket.sendMessage(message);
  // Moves the clock on by a millisecond, so that the scrolling is later than the message and not
  // at the same time.
  vi.setSystemTime(Date.now() + 1);
  if (scrolled) map.fire('scrollby', { x: 0, y: 10 });
  receive(caret(110, 100));
  vi.useRealTimers();
  expect(jumps).toHaveLength(count);
});

// After selecting everything the caret sits at the far end, where the reader has not gone. A style
// or an indent moves it again without making it worth a jump, but new words do.
test.each([
  ['a style', 'vyn .vyn:StyleApply {"Style":{"type":"string","value":"Title"}}', 0],
  [
    'an indent in the sidebar',
    'dialogevent 5 {"id":"indent", "cmd": "value", "data": "1", "type": "spinfield"}',
    0,
  ],
  ['other words', 'textinput id=0 text=a', 1],
  ['other words by pasting them', 'vyn .vyn:Paste', 1],
])('who gives the whole document %s goes on reading, unless they write', (_what, message, count) => {
  const document = openTestDocument();
  const { socket, receive } = document;
  receive(caret(100, 100));
  const { jumps } = watchScrolling(document);
  socket.sendMessage('vyn .vyn:SelectAll');
  receive(caret(100, 3000));
  socket.sendMessage(message);
  // Jumps are counted from before the selection, so a 0 also says that selecting everything did
  // not scroll.
  receive(caret(100, 4000));
  expect(jumps).toHaveLength(count);
});

// Scrolling between two clicks would put something else under the pointer and spoil a double
// click. So the jump waits, and it is given up if the keyboard goes to another place meanwhile.
test.each<
  [what: string, place: [x: number, y: number], goOn?: (document: TestDocument) => void, count?: number]
>([
  ['a line that is half out of sight', [100, 490]],
  ['a letter that is half out of sight', [905, 100]],
  ['such a line, and again', [100, 490], ({ socket }) => socket.sendMessage(press)],
  [
    'such a line, and then goes on to a comment',
    [100, 490],
    ({ map }) => map.textInput.activeElement().blur(),
    0,
  ],
])('who clicks on %s sees the caret once no second click can follow', (_what, place, goOn, count = 1) => {
  vi.useFakeTimers();
  // Lets the page count as the one that has the focus, whatever the test environment says.
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  const opened = openTestDocument();
  const { map, socket, receive } = opened;
  receive(caret(100, 100));
  const { jumps } = watchScrolling(opened);
  map.focus();
  map.notifyActive();
  socket.sendMessage(press);
  receive(caret(...place));
  goOn?.(opened);
  // The sign of life at 500 ms starts the wait of a second anew: nothing may happen up to 1400 ms,
  // and the jump comes at 1500.
  vi.advanceTimersByTime(500);
  // The hand still moves.
  map.notifyActive();
  vi.advanceTimersByTime(900);
  expect(jumps).toEqual([]);
  vi.advanceTimersByTime(100);
  vi.useRealTimers();
  expect(jumps).toHaveLength(count);
});

// This caret lies wholly out of sight, not just half, so there is no second click to wait for.
test('a click on a link leads on at once', () => {
  const document = openTestDocument();
  document.receive(caret(100, 100));
  const { jumps } = watchScrolling(document);
  document.map.notifyActive();
  document.socket.sendMessage(press);
  document.receive(caret(100, 2000));
  expect(jumps).toHaveLength(1);
});

// The view begins at 100 and ends at 600. A hidden line at 75 brings the top to 75. One at 610
// ends at 630, so the top goes to 630 - 500 = 130. A line at 90 reaches down to 110 and is partly
// in sight, so nothing moves. Nor does it in the last case, where the pointer is inside the view.
test.each([
  ['past the upper edge, in the gap below a hidden line,', -5, 75, 75],
  ['past the upper edge, on a line that it cuts off,', -5, 90, 100],
  ['past the lower edge, in the gap above a hidden line,', 505, 610, 130],
  ['into the empty rest of a page, whose text is out of sight,', 250, 50, 100],
])('who drags %s sees the end of what is selected there', (_where, pointerY, caretY, top) => {
  const { map, socket, layer, receive } = openTestDocument();
  receive(caret(100, 300));
  map.fire('scrollto', { x: 0, y: 100 });
  Object.assign(map, { mouse: { hasDragged: true } });
  socket.delivery.hasAnswered = true;
  // Catches the callback instead of waiting for the core; the test calls it by hand once the caret
  // has come.
  const whenTold = vi.spyOn(socket.delivery, 'whenTold').mockReturnValue();
  socket.sendMessage(press);
  // The point is measured from the corner of the view, hence -5 for just above it and 505 for just
  // below.
  layer.ownCaret.showSelected(new Point(100, pointerY));
  receive(caret(100, caretY));
  whenTold.mock.lastCall![0]();
  expect(map.getPixelBounds().min.y).toBe(top);

  // Who goes on before the core has told that stays where that leads.
  map.fire('scrollto', { x: 0, y: 100 });
  socket.sendMessage(press);
  layer.ownCaret.showSelected(new Point(100, pointerY));
  // A key sent before the answer means that the user has moved on, so the late answer must not
  // scroll.
  socket.sendMessage('key type=input char=0 key=1286');
  receive(caret(100, caretY), caret(100, 300));
  whenTold.mock.lastCall![0]();
  expect(map.getPixelBounds().min.y).toBe(100);

  // Whoever follows somebody goes on seeing what they see.
  map.setFollowing(true, 1);
  // The drag is the same as before, but following somebody comes first.
  socket.sendMessage(press);
  layer.ownCaret.showSelected(new Point(100, pointerY));
  receive(caret(100, caretY));
  whenTold.mock.lastCall![0]();
  expect(map.getPixelBounds().min.y).toBe(100);
});

// Scrolling under a drag would move the target away from the pointer.
test('the view does not jump to the caret of somebody who drags', () => {
  const document = openTestDocument();
  const { jumps } = watchScrolling(document);
  document.receive(caret(100, 100));
  vi.spyOn(app.sectionContainer!, 'draggingSomething', 'get').mockReturnValue(true);
  document.receive(caret(100, 1000));
  expect(jumps).toEqual([]);
});

// Others push our line from 300 to 340, so the view shifts by the same 40 pixels and the text
// seems to stand still. A zoom changes the caret's pixels too, but nobody has written anything.
test('what others write above our caret moves the view along, and a zoom does not count as that', () => {
  const document = openTestDocument();
  const { jumps, scroll } = watchScrolling(document);
  document.receive(caret(100, 300), caret(100, 340, 1));
  expect(scroll.mock.calls).toEqual([[0, 40]]);
  document.map.setZoom(12);
  expect(scroll).toHaveBeenCalledOnce();
  expect(jumps).toEqual([]);
});

// Our caret is far below what we read, so its own move by 20 pixels does not tell whether the text
// in sight has moved. The place of the writer decides: the view shows 300 to 800, and writing at
// 200 pushes it down while writing at 900 does not.
test.each([
  ['below the view, nothing moves there', 900, 0],
  ['above the view, it moves along', 200, 1],
])('when somebody writes %s, for who reads above their own caret', (_where, writerY, count) => {
  const document = openTestDocument();
  const { scroll } = watchScrolling(document);
  document.receive(
    'viewinfo: [{"id":0,"username":"Ann"},{"id":1,"username":"Ben"}]',
    caret(100, 3000),
    `invalidateviewcursor: {"viewId":"1","rectangle":"15, ${writerY * 15}, 15, 300","part":"0"}`,
  );
  // Comes after the carets are placed, so that the view is where the reader left it, away from
  // their caret.
  document.map.fire('scrollto', { x: 0, y: 300 });
  document.receive(caret(100, 3020, 1));
  expect(scroll).toHaveBeenCalledTimes(count);
});

test('the caret shows only to those who can type', () => {
  const { layer, receive } = openTestDocument();
  receive(caret(100, 100));
  expect(layer.ownCaret.isVisible()).toBe(true);
  receive('cursorvisible: false');
  expect(layer.ownCaret.isVisible()).toBe(false);
  receive('cursorvisible: true');
  expect(layer.ownCaret.isVisible()).toBe(true);

  // Without the right to edit, a caret with a valid place stays hidden.
  const reader = openTestDocument('text', 'view');
  reader.receive(caret(100, 100));
  expect(reader.layer.ownCaret.isVisible()).toBe(false);
});

test('while the page looks for the place of before an outage, nobody sees the caret and the selections that it needs', () => {
  const document = openTestDocument();
  const { map, layer, receive } = document;
  const { jumps } = watchScrolling(document);
  receive(caret(100, 100));
  map.fire('docloaded', { status: false });
  // From here on the page has no place of the user yet, as it is after the connection has come
  // back.
  const isPlaceless = vi.spyOn(map.textInput, 'isPlaceless', 'get').mockReturnValue(true);
  map.fire('docloaded', { status: true });
  receive(caret(100, 1500), 'textselection: 1500, 1500, 3000, 300');
  const { ownCaret, textSelections } = layer;
  const isSelectionShown = (): boolean => textSelections.text.getBounds().isValid();
  expect([ownCaret.isVisible(), isSelectionShown(), jumps]).toEqual([false, false, []]);

  // Hidden is not ignored: an emptied selection must be gone, or it would come up again later.
  receive('textselection: EMPTY');
  expect(textSelections.text.empty()).toBe(true);
  receive('textselection: 1500, 1500, 3000, 300');
  isPlaceless.mockReturnValue(false);
  // The place is found, and both come up where they were last told, without a jump.
  map.fire('userplace');
  expect([ownCaret.isVisible(), isSelectionShown(), jumps]).toEqual([true, true, []]);
});

// "cursorvisible: true" comes without a place, so the caret is still at 100 as far as the page
// knows, while the user clicked at 1600. Scrolling to the old place would take them away from
// their click.
test('a click that brings the caret back after a picture was selected leaves the view where it is', () => {
  const { map, layer, receive } = openTestDocument();
  receive(caret(100, 100), 'cursorvisible: false');
  map.fire('scrollto', { x: 0, y: 1500 });
  layer.inputForwarding.postMouse('buttondown', { x: 1500, y: 24000 });
  receive('cursorvisible: true');
  expect(map.getPixelBounds().min.y).toBe(1500);
  // Once its place is told, it counts again.
  receive(caret(100, 50));
  // The middle would be at 50 - 250, above the document, so the top stops at 0.
  expect(map.getPixelBounds().min.y).toBe(0);
});

// The click at 200 is in sight, but the last known place at 1500 is not. Whichever message comes
// first, the keyboard must come up in the end.
test.each([
  ['before', ['cursorvisible: true', caret(100, 200)]],
  ['after', [caret(100, 200), 'cursorvisible: true']],
])(
  'the keyboard comes with a caret that has left a place out of sight, also when it is shown %s that is told',
  (_when, messages) => {
    const { map, layer, receive } = openTestDocument();
    receive(caret(100, 1500), 'cursorvisible: false');
    layer.inputForwarding.postMouse('buttondown', { x: 1500, y: 3000 });
    const focus = vi.spyOn(map, 'focus');
    receive(...messages);
    expect(focus).toHaveBeenLastCalledWith(true);
  },
);

test('what others write brings no keyboard to a caret that was hidden before', () => {
  const { map, receive } = openTestDocument();
  receive(caret(100, 100), 'cursorvisible: false', 'cursorvisible: true');
  // The user has put it away.
  vi.spyOn(map, 'canAcceptKeyboardInput').mockReturnValue(false);
  // `focus(true)` is the call that asks for the keyboard; other calls of `focus` are allowed here.
  const focus = vi.spyOn(map, 'focus');
  receive(caret(100, 120, 1));
  expect(focus).not.toHaveBeenCalledWith(true);
});

// The first caret after the tap is its answer and does not scroll, though 900 is out of sight. The
// second has no tap behind it and does.
test('a reader who taps stays where they are, until the core leads them on', () => {
  const document = openTestDocument('text', 'view');
  const { layer, receive } = document;
  const { jumps } = watchScrolling(document);
  receive(caret(100, 100));
  // Below the end of the text, which has scrolled out of view.
  layer.inputForwarding.postMouse('buttondown', { x: 1500, y: 24000 });
  receive(caret(100, 900), 'cursorvisible: true');
  expect(jumps).toEqual([]);
  receive(caret(100, 1500));
  expect(jumps).toHaveLength(1);
});

test('who types while following somebody goes their own way again', () => {
  const { map, layer, receive } = openTestDocument();
  map.setFollowing(true, 1);
  receive(caret(100, 100));
  expect(layer.followedViewId).toBe(1);
  // Marks the next move of the caret as the user's own doing; without it, following would go on.
  map.lastActionByUser = true;
  receive(caret(110, 100));
  expect([layer.following, layer.followedViewId]).toEqual([undefined, -1]);
});

// In each case something else holds the keyboard, and calling `focus` would take it away in the
// middle of typing.
test.each([
  ['a field', () => document.body.append(Object.assign(document.createElement('input'), { id: 'other' }))],
  ['a menu', () => (openMenu({ x: 0, y: 0 }, [{ text: 'Copy' }]).element.id = 'other')],
  ['a comment', () => (app.view.commentHasFocus = true)],
  [
    'a window of the core',
    ({ map }: TestDocument) => (map.coreWindows = fakeWindows({ hasOpenedDialog: () => true })),
  ],
])('a caret that moves leaves the keyboard to %s', (_name, open) => {
  const session = openTestDocument();
  const focus = vi.spyOn(session.map, 'focus');
  session.receive(caret(100, 100));
  expect(focus).toHaveBeenLastCalledWith(true);
  open(session);
  // When the page around ours had the keyboard, it comes by way of the document.
  document.getElementById('other')?.focus();
  // Forgets the earlier calls, so that just those after the opening count.
  focus.mockClear();
  session.receive(caret(110, 100), 'cursorvisible: false');
  expect(focus).not.toHaveBeenCalled();
});

test('the caret that our own action moves takes the keyboard back from a window', () => {
  const { map, receive } = openTestDocument();
  map.setWinId(7);
  // This move was somebody else's doing, so the window keeps the keyboard. Our own move below is a
  // sign that we are back in the text.
  receive(caret(100, 100, 1));
  expect(map.editorHasFocus()).toBe(false);
  receive(caret(120, 100));
  expect(map.editorHasFocus()).toBe(true);
});

test('a message without a place changes nothing', () => {
  const { layer, receive } = openTestDocument();
  receive(caret(100, 100));
  // Compared by identity at the end: the bounds must be the same object, not just an equal one.
  const { bounds } = layer.ownCaret;
  receive('invalidatecursor: {"viewId":"0"}', 'invalidatecursor: {"viewId":"0","rectangle":"EMPTY"}');
  // Broken JSON is not swallowed but comes out as an error, and the caret stays as it was.
  expect(() => receive('invalidatecursor: {"viewId"')).toThrow(SyntaxError);
  expect(layer.ownCaret.bounds).toBe(bounds);
});

/** In CSS pixels, as Ann's selections are told. */
const selected = (...areas: number[][]): string => {
  // An area of 100, 300, 600, 20 becomes 1500, 4500, 9000, 300. Without areas the text is empty
  // and "EMPTY" takes its place.
  const selection = areas.map((area) => area.map((length) => length * 15).join(', ')).join('; ');
  return `textviewselection: {"viewId":"1","part":"0","selection":"${selection || 'EMPTY'}"}`;
};
/**
 * Reaches from 100 to 700 and so holds our caret, which every case starts at 160, 300.
 */
const line = [100, 300, 600, 20];

// A deletion shows in two things together: somebody had selected the text around our caret, and
// their action then puts our caret at the beginning of that selection. The word from 100 to 160
// ends just at our caret and so does not hold it. When our own caret message brings us there, with
// view id 0, we have simply moved.
test.each([
  ['the line around our caret', [selected(line), caret(100, 300, 1)], 1],
  [
    'it and the next one, which has taken its place',
    [selected(line, line), caret(100, 300, 1), selected()],
    1,
  ],
  ['the word before our caret', [selected([100, 300, 60, 20]), caret(100, 300, 1)], 0],
  ['a line above, with ours selected', [selected(line), caret(160, 280, 1)], 0],
  ['nothing, and we have gone to where their selection begins', [selected(line), caret(100, 300)], 0],
  [
    'what we had selected',
    [
      'textselection: 1500, 4500, 900, 300',
      selected([100, 300, 60, 20]),
      caret(100, 300, 1),
      'textselection: EMPTY',
    ],
    1,
  ],
  [
    'the end of what we had selected',
    ['textselection: 1500, 4500, 900, 300', selected([130, 300, 30, 20]), caret(130, 300, 1)],
    0,
  ],
])('the core tells that others have deleted %s', async (_what, messages, count) => {
  const { map, receive } = openTestDocument();
  const onDeletion = vi.fn();
  map.on('placedeleted', onDeletion);
  receive('viewinfo: [{"id":0,"username":"Ann"},{"id":1,"username":"Ben"}]', caret(160, 300), ...messages);
  // The news is held back for this long, so the test has to wait in real time before it counts.
  await new Promise((resolve) => setTimeout(resolve, deletionNewsMs));
  expect(onDeletion).toHaveBeenCalledTimes(count);
});

type Place = readonly [number, number];

// With an undo there is no selection to go by, so the two carets are compared. Having written 15
// pixels, from 160 to 175, we land at 155; less those 15 that is 140, just where Ann is, so all
// around our words is gone. Landing at 200 instead means that other text still stands between her
// and us. Going back from 160 to 150 is a letter and too little to tell, while 160 to 100 is a
// word. An empty line above ours does not count although the carets meet.
test.each<[what: string, count: number, ann: Place, ours: [begun: Place, before: Place, now: Place]]>([
  [
    'what we write in, with its line',
    1,
    [140, 280],
    [
      [160, 300],
      [160, 300],
      [140, 280],
    ],
  ],
  [
    'all around what we have written there',
    1,
    [140, 280],
    [
      [160, 300],
      [175, 300],
      [155, 280],
    ],
  ],
  [
    'the word where we are',
    1,
    [100, 300],
    [
      [160, 300],
      [160, 300],
      [100, 300],
    ],
  ],
  [
    'the line break before what stands in front of us',
    0,
    [140, 280],
    [
      [160, 300],
      [160, 300],
      [200, 280],
    ],
  ],
  [
    'an empty line above ours',
    0,
    [100, 280],
    [
      [100, 300],
      [100, 300],
      [100, 280],
    ],
  ],
  [
    'a letter where we are',
    0,
    [150, 300],
    [
      [160, 300],
      [160, 300],
      [150, 300],
    ],
  ],
  [
    'a word further in front in our line',
    0,
    [100, 300],
    [
      [260, 300],
      [260, 300],
      [200, 300],
    ],
  ],
  [
    'lines further up',
    0,
    [120, 160],
    [
      [160, 300],
      [160, 300],
      [160, 260],
    ],
  ],
])('the core tells that others have taken back %s', (_what, count, ann, [begun, before, now]) => {
  // One undo brings two messages, our caret moved by view 1 and Ann's own caret. Neither is enough
  // alone.
  const news = [
    caret(...now, 1),
    `invalidateviewcursor: {"viewId":"1","rectangle":"${ann[0] * 15}, ${ann[1] * 15}, 15, 300","part":"0"}`,
  ];
  // The core does not promise an order, so each case runs both ways in a fresh document.
  for (const messages of [news, news.toReversed()]) {
    const { map, receive } = openTestDocument();
    // Makes the page believe that the last thing sent was typing, which makes this a place where
    // we write.
    vi.spyOn(app.socket!.delivery, 'findLast').mockReturnValue('textinput id=0 text=x');
    const onDeletion = vi.fn();
    map.on('placedeleted', onDeletion);
    // Here our writing begins; the next caret, sent with the first piece of news, is where we have
    // got to.
    receive('viewinfo: [{"id":0,"username":"Ann"},{"id":1,"username":"Ben"}]', caret(...begun));
    receive(caret(...before), messages[0]!);
    // A busy page comes to the next one long after.
    vi.setSystemTime(Date.now() + 500);
    // The second piece has to be matched with the first although the clock says that half a second
    // has gone by.
    receive(messages[1]!);
    vi.useRealTimers();
    expect(onDeletion).toHaveBeenCalledTimes(count);
  }
});
