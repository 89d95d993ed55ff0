/*
 * Plays both ends of the line to check how a `Delivery` tells from pings and their answers which
 * of the user's actions have arrived. A test reports outgoing messages with `note`, stands in for
 * the core with `onPong`, and reads the balance from `startAnew` or the getters. Answers count in
 * the order of the questions, so a test lets the timers run before it answers a ping that `note`
 * has caused.
 */
import { expect, test, vi } from 'vitest';
import { Delivery, secondQuestionMs } from './delivery';

/** A core that answers when it is told to. */
function createDelivery() {
  const sent: string[] = [];
  const delivery = new Delivery((message) => sent.push(message));
  // Timers of equal delay fire in the order they were set, so a ping that `note` has scheduled is
  // out once this resolves. It needs real timers: with fake ones, nobody would advance it.
  const turn = (): Promise<void> => new Promise((resolve) => setTimeout(resolve));
  return { delivery, sent, turn };
}

test('what was sent before an answered ping has arrived, and one ping is enough for all letters of a turn', async () => {
  const { delivery, sent, turn } = createDelivery();
  delivery.note('textinput id=0 text=a');
  // Not an action of the user, so it turns up in neither list below.
  delivery.note('tileprocessed tile=0');
  await turn();
  for (const letter of 'bc') delivery.note(`textinput id=0 text=${letter}`);
  await turn();
  expect(sent).toEqual(['ping', 'ping']);
  expect(delivery.onPong()).toBe(true);
  // The one answer belongs to the first ping, which followed only "a". The second ping covers "b"
  // and "c" and is still open.
  expect(delivery.startAnew()).toEqual({
    arrived: ['textinput id=0 text=a'],
    uncertain: ['textinput id=0 text=b', 'textinput id=0 text=c'],
  });
  expect(delivery.isSettled).toBe(true);
});

test('whoever else asks gets their own answers', async () => {
  const { delivery, turn } = createDelivery();
  delivery.note('ping');
  delivery.note('textinput id=0 text=a');
  await turn();
  const answers: string[] = [];
  delivery.whenAnswered(() => answers.push('arrived'));
  // The first answer belongs to the ping noted above, so it returns false and settles nothing. The
  // second one is for "a".
  expect([delivery.onPong(), delivery.isSettled]).toEqual([false, false]);
  expect([delivery.onPong(), delivery.isSettled]).toEqual([true, true]);
  expect(answers).toEqual([]);
  delivery.onPong();
  expect(answers).toEqual(['arrived']);
  // An answer that nobody has asked for.
  expect(delivery.onPong()).toBe(false);
});

test('what was pasted or written in a dialog counts as an action, but is not kept', () => {
  const { delivery } = createDelivery();
  delivery.note('paste mimetype=text/html\n<p>long</p>');
  delivery.note(new TextEncoder().encode('paste mimetype=image/png\n').buffer);
  delivery.note('dialogevent 5 {"id":"password", "cmd": "change", "data": "secret", "type": "edit"}');
  // Of a text only the first line stays, of binary data and dialogs only the command, so the
  // password is not kept.
  expect(delivery.startAnew().uncertain).toEqual(['paste mimetype=text/html\n', 'paste ', 'dialogevent ']);
});

test('a picture is known to stand between the letters, so that Backspace is not taken to delete one', () => {
  const { delivery } = createDelivery();
  const messages = [
    'textinput id=0 text=a',
    'insertfile name=1 type=graphic',
    'removetextcontext id=0 before=1',
  ];
  messages.forEach((message) => delivery.note(message));
  expect(delivery.startAnew().uncertain).toEqual(messages);
});

test('a core that never answers is believed to have got everything', async () => {
  vi.useFakeTimers();
  const { delivery } = createDelivery();
  delivery.note('textinput id=0 text=a');
  await vi.advanceTimersByTimeAsync(11_000);
  expect(delivery.startAnew()).toEqual({ arrived: ['textinput id=0 text=a'], uncertain: [] });
  vi.useRealTimers();
});

test('what the core tells last is only certain once it has answered again', async () => {
  vi.useFakeTimers();
  const { delivery, sent } = createDelivery();
  delivery.note('textinput id=0 text=a');
  await vi.advanceTimersByTimeAsync(1);
  delivery.onPong();
  // The first answer is in, and this pause brings the second ping, hence two in `sent`.
  await vi.advanceTimersByTimeAsync(secondQuestionMs);
  expect([delivery.hasToldAll, sent.length]).toEqual([false, 2]);
  delivery.onPong();
  expect(delivery.hasToldAll).toBe(true);
  vi.useRealTimers();
});

test.each([
  ['vyn .vyn:Bold', true],
  ['textinput id=0 text=a', true],
  ['mouse type=buttondown x=1 y=1 count=1 buttons=1 modifier=0', false],
  ['key type=input char=13 key=1280\n', false],
  ['vyn .vyn:GoToCell', false],
])('after "%s", the current cell is known at once: %s', async (action, isKnown) => {
  vi.useFakeTimers();
  const { delivery } = createDelivery();
  delivery.note(action);
  const known = [delivery.isCellKnown];
  await vi.advanceTimersByTimeAsync(1);
  delivery.onPong();
  known.push(delivery.isCellKnown);
  await vi.advanceTimersByTimeAsync(secondQuestionMs);
  delivery.onPong();
  // For a click the three values are false, false, true: only the second answer settles where the
  // cell is.
  expect([...known, delivery.isCellKnown]).toEqual([isKnown, isKnown, true]);
  vi.useRealTimers();
});

test('who waits for news hears nothing when the connection is lost before it has come', async () => {
  vi.useFakeTimers();
  const { delivery } = createDelivery();
  const onNews = vi.fn();
  for (const isLost of [true, false]) {
    delivery.whenTold(onNews);
    delivery.onPong();
    if (isLost) delivery.startAnew();
    await vi.advanceTimersByTimeAsync(secondQuestionMs);
    expect(onNews).not.toHaveBeenCalled();
    delivery.onPong();
    // Both rounds share `onNews`, so a single call at the end also proves that the callback lost
    // in the first round never comes back.
    expect(onNews).toHaveBeenCalledTimes(isLost ? 0 : 1);
  }
  vi.useRealTimers();
});
