/*
 * Sends commands through a test map and compares the exact messages that reach the socket. Each
 * test builds its own sender, and a send returns just the messages of that call, so an empty list
 * means that the command was dropped or left to the page. The spell checking test also reads
 * localStorage.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeWindows } from '../channel/test-frame';
import type { Sidebar } from '../frame/sidebar';
import type { CommandArguments } from './command-sender';
import type { GivenMapOptions } from './options';
import { StateChangeHandler } from './state-change-handler';
import { createTestMap } from './test-map';

function createSender(options: GivenMapOptions = {}) {
  const handler = { name: 'stateChangeHandler', handler: StateChangeHandler } as const;
  const { map, socket } = createTestMap(options, { handlers: [handler] });
  const send = (command: string, args?: CommandArguments): string[] => {
    map.sendVynCommand(command, args);
    return socket.take();
  };
  return { map, send };
}

// Stored choices outlive a test, and one left over would break the check for null below.
beforeEach(() => localStorage.clear());

test('a command goes to the core with its arguments as they are', () => {
  const { send } = createSender();
  const args = {
    'FontHeight.Height': { type: 'float', value: 10.5 },
    Name: { type: 'string', value: 'Ä "b"' },
  };
  expect(send('.vyn:Bold')).toEqual(['vyn .vyn:Bold']);
  // An empty object is truthy, so it is written out as {}, while missing arguments add nothing.
  expect(send('.vyn:Bold', {})).toEqual(['vyn .vyn:Bold {}']);
  expect(send('.vyn:InsertZWNBSP', args)).toEqual(
    ['InsertZWNBSP', 'InsertWJ'].map(
      (name) =>
        `vyn .vyn:${name} {"FontHeight.Height":{"type":"float","value":10.5},"Name":{"type":"string","value":"Ä \\"b\\""}}`,
    ),
  );
});

test.each(['view', 'readonly'] as const)(
  'with the permission "%s", only a few commands are sent',
  (permission) => {
    const { send } = createSender({ permission });
    // The last name would be found by inheritance if the allowed commands were looked up in a
    // plain object.
    for (const command of ['.vyn:Bold', '.vyn:SaveAs', 'constructor']) expect(send(command)).toEqual([]);
    for (const command of ['.vyn:Save', '.vyn:ResolveComment', '.vyn:ToolbarMode?Mode:string=Default'])
      expect(send(command)).toEqual([`vyn ${command}`]);
  },
);

test('commands wait for nobody: a window of the core blinks instead, and what the page does itself is not sent', () => {
  const { map, send } = createSender();
  const blinkOpenDialog = vi.fn();
  map.coreWindows = fakeWindows({ hasOpenedDialog: () => true, blinkOpenDialog });
  expect(send('.vyn:Bold')).toEqual([]);
  expect(blinkOpenDialog).toHaveBeenCalledOnce();
  expect(send('.vyn:ToolbarMode?Mode:string=Default')).toHaveLength(1);

  map.coreWindows = fakeWindows();
  map.messageNeedsToBeRedirected = (command) => command === '.vyn:EditHyperlink';
  expect(send('.vyn:EditHyperlink')).toEqual([]);
});

test('a hidden sidebar is shown first, and told the deck once', () => {
  const { map, send } = createSender({ permission: 'view' });
  let deck: string | undefined;
  map.sidebar = {
    isVisible: () => false,
    getTargetDeck: () => deck,
    setupTargetDeck: (command: string) => (deck = command),
  } as unknown as Sidebar;
  expect(send('.vyn:Sidebar')).toEqual(['vyn .vyn:SidebarShow']);
  // No deck is known yet, so both messages go out and the deck is remembered; the repeat then
  // sends only SidebarShow. View permission stops neither, because the sidebar step sends before
  // permissions are checked.
  expect(send('.vyn:ModifyPage')).toEqual(['vyn .vyn:SidebarShow', 'vyn .vyn:ModifyPage']);
  expect(send('.vyn:ModifyPage')).toEqual(['vyn .vyn:SidebarShow']);
  // The deck pattern excludes SidebarShow, so this one meets the permission check and is dropped.
  expect(send('.vyn:SidebarShow')).toEqual([]);
});

test('the choice of automatic spell checking is kept for the next document, even while nothing can be sent', () => {
  const { map, send } = createSender({ permission: 'view' });
  send('.vyn:SpellOnline');
  expect(localStorage.getItem('SpellOnline')).toBeNull();
  map.stateChangeHandler.setItemValue('SpellOnline', 'true');
  // The opposite of the known state is stored, here false for true, before the missing permission
  // drops the command.
  expect(send('.vyn:SpellOnline')).toEqual([]);
  expect(localStorage.getItem('SpellOnline')).toBe('false');
});
