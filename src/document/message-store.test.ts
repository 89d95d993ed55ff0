/*
 * Checks which messages the store keeps and in what order it replays them, by saving a few and
 * collecting what `forEach` hands out.
 */
import { expect, test } from 'vitest';
import { MessageStore } from './message-store';

function createStore(): MessageStore {
  return new MessageStore(['invalidatecursor', 'textselection'], ['textviewselection']);
}

/**
 * A kind that has had no message yet is replayed as an empty string, which the filter drops.
 */
function replay(store: MessageStore): string[] {
  const messages: string[] = [];
  store.forEach((message) => messages.push(message));
  return messages.filter(Boolean);
}

test('the last message of each kind is kept, and those of other views are replayed by view id', () => {
  const store = createStore();
  store.save('textselection', 'textselection: 0, 0, 1, 1');
  store.save('textselection', 'textselection: 0, 0, 2, 2');
  store.save('statechanged', 'statechanged: x=y');
  for (const view of [7, 3]) store.save('textviewselection', `of ${view}`, view);
  // With a view id this goes to the kinds of other views, and "textselection" is not among them,
  // so our own stays.
  store.save('textselection', 'of another view', 7);
  expect(replay(store)).toEqual(['textselection: 0, 0, 2, 2', 'of 3', 'of 7']);

  store.forgetView(7);
  expect(replay(store)).toEqual(['textselection: 0, 0, 2, 2', 'of 3']);
});

test.each(['', 'textselection: ', 'textselection: EMPTY'])(
  'handles do not come back to a selection that is gone: "%s"',
  (selection) => {
    const store = createStore();
    store.save('textselection', selection);
    // The store was not made with this kind, so the message is dropped. The replay then enters
    // both ends as empty, and from there on they count as known kinds.
    store.save('textselectionend', 'textselectionend: 5, 5, 1, 1');
    expect(replay(store).slice(-2)).toEqual(['textselectionstart: ', 'textselectionend: ']);

    // From now on the ends are kept, too.
    store.save('textselection', 'textselection: 0, 0, 2, 2');
    store.save('textselectionend', 'textselectionend: 5, 5, 1, 1');
    expect(replay(store).at(-1)).toBe('textselectionend: 5, 5, 1, 1');
  },
);
