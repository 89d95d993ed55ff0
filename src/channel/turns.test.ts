import { expect, test, vi } from 'vitest';
import type { OutgoingMessage } from './transport';
import { Turns } from './turns';

test('what the user does while a paste is under way comes after it', async () => {
  const sent: OutgoingMessage[] = [];
  const send = (message: OutgoingMessage): void => {
    if (!turns.holdBack(message)) sent.push(message);
  };
  const turns = new Turns(send);
  const paste = async (content: string): Promise<void> => {
    await new Promise((resolve) => setTimeout(resolve));
    turns.goAhead(() => send(content));
  };
  for (const content of ['1', '2']) {
    turns.take(() => paste(content));
    send(`behind ${content}`);
  }
  expect(sent).toEqual([]);
  await vi.waitUntil(() => sent.length >= 4);
  expect(sent).toEqual(['1', 'behind 1', '2', 'behind 2']);
  await vi.waitUntil(() => !turns.holdBack('later'));
});

test('what passes waits only behind something else that does', async () => {
  const turns = new Turns(() => {});
  const holds = (message: string): boolean => turns.holdBack(message);
  let finish = (): void => {};
  turns.take(
    () => new Promise((resolve) => (finish = resolve)),
    (message) => message === 'go on',
  );
  expect(['go on', 'a', 'go on'].map(holds)).toEqual([false, true, true]);
  finish();
  await vi.waitUntil(() => !holds('later'));
});
