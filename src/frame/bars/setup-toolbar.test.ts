/*
 * Plays events of the core and choices of files into test bars, and checks what the page makes of
 * them. The map and the socket come from openTestBars, and each test opens its own. Results are
 * read from three places: the posts to the host page, the commands sent through the socket, and
 * the state or listeners of the map.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { openTestBars } from './test-bars';

// Puts stubbed globals back, so that none of them reaches the next test.
afterEach(() => vi.unstubAllGlobals());

test('the host page hears how saving ended', () => {
  const { map, takePosts } = openTestBars();
  map.fire('commandresult', { commandName: '.vyn:Save', success: false, result: { value: 'Disk full' } });
  // A save that failed must not count as a change to the stored document.
  expect(map.everModified).toBe(false);
  map.fire('commandresult', { commandName: '.vyn:Save', success: true });
  expect(map.everModified).toBe(true);
  // The posts are compared as text and in order: the reason goes along only with the failure, and
  // a success has no "result" at all.
  expect(takePosts()).toEqual([
    'Action_Save_Resp {"success":false,"result":"Disk full"}',
    'Action_Save_Resp {"success":true}',
  ]);
});

test('an undo that runs into the work of others is told, with a way to repair', () => {
  const { map, socket } = openTestBars();
  // A plain undo brings no result, so there is no number and nothing to tell.
  map.fire('commandresult', { commandName: '.vyn:Undo', success: true });
  expect(map.uiManager.showSnackbar).not.toHaveBeenCalled();
  map.fire('commandresult', {
    commandName: '.vyn:Undo',
    success: true,
    result: { type: 'long', value: '2' },
  });
  const [text, , repair] = vi.mocked(map.uiManager.showSnackbar).mock.lastCall!;
  expect(text).toMatch(/^Conflict Undo/);
  // Takes away the commands gathered so far, so that the next look sees only what the repair
  // sends.
  socket.take();
  repair!();
  expect(socket.take()).toEqual(['commandvalues command=.vyn:DocumentRepair']);
});

test('the same picture can be chosen twice', () => {
  const { map } = openTestBars();
  const field = document.querySelector<HTMLInputElement>('#insertgraphic')!;
  const inserted: string[] = [];
  map.on('insertfile', ({ file }) => inserted.push((file as File).name));
  for (let time = 0; time < 2; time += 1) {
    // A list of files can't be constructed directly; a DataTransfer provides one.
    const choice = new DataTransfer();
    choice.items.add(new File(['1'], 'sun.png'));
    field.files = choice.files;
    field.dispatchEvent(new Event('change'));
    // Browsers fire "change" only when the choice differs. The field has to be empty again, or
    // choosing the same picture a second time would go unnoticed.
    expect(field.files).toHaveLength(0);
  }
  expect(inserted).toEqual(['sun.png', 'sun.png']);
});
