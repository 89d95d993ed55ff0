/*
 * Drives `Turns` with pastes whose uploads the test ends by hand, and checks in which order
 * messages reach `sent`. A paste holds the queue until its upload settles, and what is sent
 * meanwhile waits behind it. Since the queue moves on in promise callbacks, the tests wait for
 * results before they look at `sent`.
 */
import { expect, test, vi } from 'vitest';
import type { OutgoingMessage } from './transport';
import { Turns } from './turns';

function createTurns() {
  const sent: OutgoingMessage[] = [];
  const send = (message: OutgoingMessage): void => {
    // Released messages come through here again and get past `holdBack` because `goAhead` is in
    // force. `turns` is declared below, which works since this runs only later.
    if (!turns.holdBack(message)) sent.push(message);
  };
  const turns = new Turns(send);
  /** Returns what ends the wait for its content. */
  const paste = (content: string) => {
    let finish = (): void => {};
    let fail = (): void => {};
    const upload = new Promise<void>((resolve, reject) => {
      finish = resolve;
      fail = () => reject(new Error('no way'));
    });
    const isPasted = turns.take(async () => {
      await upload;
      return () => send(content);
    });
    return { isPasted, finish, fail };
  };
  return { turns, sent, send, paste };
}

test('what the user does while a paste is under way comes after it, also when it fails', async () => {
  const { turns, sent, send, paste } = createTurns();
  const pastes = ['1', '2', '3'].map((content) => {
    const action = paste(content);
    send(`behind ${content}`);
    return action;
  });
  // Settling these two moves nothing yet, as their preparations start only when the first paste is
  // done.
  pastes[2]!.finish();
  pastes[1]!.fail();
  expect(turns.waiting).toEqual(['behind 1', 'behind 2', 'behind 3']);
  pastes[0]!.finish();
  expect(await Promise.all(pastes.map(({ isPasted }) => isPasted))).toEqual([true, false, true]);
  // An empty queue holds nothing back, so `false` means that all turns are over.
  await vi.waitUntil(() => !turns.holdBack('later'));
  expect(sent).toEqual(['1', 'behind 1', 'behind 2', '3', 'behind 3']);
});

test('when the document is away, nothing comes of pastes, and what waits for them is passed on', async () => {
  const { turns, sent, send, paste } = createTurns();
  const pastes = ['1', '2'].map((content) => {
    const action = paste(content);
    send(`behind ${content}`);
    return action;
  });
  // Both pastes took the signal that this aborts, even the second, which has not begun. The third
  // gets a new one.
  turns.giveUp();
  for (const { finish } of pastes) finish();
  expect(await Promise.all(pastes.map(({ isPasted }) => isPasted))).toEqual([false, false]);
  const next = paste('3');
  next.finish();
  expect(await next.isPasted).toBe(true);
  expect(sent).toEqual(['behind 1', 'behind 2', '3']);
});

test('what has lost its place is left out, up to what has its own', async () => {
  const { turns, sent, send } = createTurns();
  const isOver = turns.take(async () => {
    // `take` runs the preparation at once up to its first `await`. Without this pause, `drop`
    // would come before the loop below has queued anything.
    await Promise.resolve();
    turns.drop((message) => message === 'elsewhere');
  });
  for (const message of ['lost', 'elsewhere', 'kept']) send(message);
  expect(await isOver).toBe(true);
  await vi.waitUntil(() => sent.length > 1);
  expect(sent).toEqual(['elsewhere', 'kept']);
});

test('what passes waits only behind something else that does', async () => {
  const { turns } = createTurns();
  const holds = (message: string): boolean => turns.holdBack(message);
  let finish = (): void => {};
  void turns.take(() => new Promise((resolve) => (finish = resolve)), {
    passes: (message) => message === 'go on',
  });
  // The first passes the lone turn. Once "a" is held, the same message has to queue behind it, or
  // it would overtake.
  expect(['go on', 'a', 'go on'].map(holds)).toEqual([false, true, true]);
  finish();
  await vi.waitUntil(() => !holds('later'));
});
