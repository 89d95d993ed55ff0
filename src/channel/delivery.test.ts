import { expect, test, vi } from 'vitest';
import { Delivery } from './delivery';

/** A core that answers when it is told to. */
function createDelivery() {
  const sent: string[] = [];
  const delivery = new Delivery((message) => sent.push(message));
  const turn = (): Promise<void> => new Promise((resolve) => setTimeout(resolve));
  return { delivery, sent, turn };
}

test('what was sent before an answered ping has arrived, and one ping is enough for many letters', async () => {
  const { delivery, sent, turn } = createDelivery();
  delivery.pass('textinput id=0 text=a');
  delivery.pass('tileprocessed tile=0');
  await turn();
  for (const letter of 'bc') delivery.pass(`textinput id=0 text=${letter}`);
  await turn();
  expect(sent).toEqual(['ping']);
  expect(delivery.onPong()).toBe(true);
  await turn();
  expect(sent).toEqual(['ping', 'ping']);
  expect(delivery.startAnew()).toEqual({
    arrived: ['textinput id=0 text=a'],
    uncertain: ['textinput id=0 text=b', 'textinput id=0 text=c'],
  });
  expect(delivery.isSettled).toBe(true);
});

test('whoever else asks gets their own answers', async () => {
  const { delivery, turn } = createDelivery();
  delivery.pass('ping');
  delivery.pass('textinput id=0 text=a');
  await turn();
  const answers: string[] = [];
  delivery.whenArrived(() => answers.push('arrived'));
  expect([delivery.onPong(), delivery.isSettled]).toEqual([false, false]);
  expect([delivery.onPong(), delivery.isSettled]).toEqual([true, true]);
  expect(answers).toEqual([]);
  delivery.onPong();
  expect(answers).toEqual(['arrived']);
  // An answer that nobody has asked for.
  expect(delivery.onPong()).toBe(false);
});

test('what the user does can wait, and nothing else does', () => {
  const { delivery } = createDelivery();
  delivery.holdBack();
  const messages = ['textinput id=0 text=a', 'clientzoom', 'save dontTerminateEdit=0', 'ping'];
  expect(messages.filter((message) => delivery.pass(message))).toEqual(['clientzoom', 'ping']);
  delivery.actAsPage(() => expect(delivery.pass('key type=input char=0 key=1027')).toBe(true));
  expect(delivery.release()).toEqual(['textinput id=0 text=a', 'save dontTerminateEdit=0']);
  expect([delivery.pass('save dontTerminateEdit=0'), delivery.release()]).toEqual([true, []]);
});

test('what the user does while a paste is under way comes after it, unless the connection goes', async () => {
  const { delivery, sent, turn } = createDelivery();
  const type = (text: string): boolean => delivery.pass(`textinput id=0 text=${text}`);
  const paste = async (content: string): Promise<void> => {
    await turn();
    delivery.goAhead(() => delivery.pass(`vyn .vyn:${content}`) && sent.push(content));
  };
  for (const text of ['1', '2']) {
    delivery.takeTurn(() => paste(text));
    expect(type(`behind ${text}`)).toBe(false);
  }
  await vi.waitUntil(() => sent.length >= 4);
  const texts = sent.filter((message) => message !== 'ping');
  expect(texts).toEqual(['1', 'textinput id=0 text=behind 1', '2', 'textinput id=0 text=behind 2']);
  expect(type('later')).toBe(true);

  delivery.takeTurn(() => paste('3'));
  type('behind 3');
  const waiting = delivery.release();
  expect(waiting).toEqual(['textinput id=0 text=behind 3']);
  delivery.holdBack(waiting);
  await turn();
  await turn();
  expect(delivery.release()).toEqual(['textinput id=0 text=behind 3', 'vyn .vyn:3']);
});

test('a core that never answers is believed to have got everything', async () => {
  vi.useFakeTimers();
  const { delivery } = createDelivery();
  delivery.pass('textinput id=0 text=a');
  await vi.advanceTimersByTimeAsync(11_000);
  expect(delivery.startAnew()).toEqual({ arrived: ['textinput id=0 text=a'], uncertain: [] });
  vi.useRealTimers();
});
