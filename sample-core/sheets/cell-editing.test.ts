/*
 * Follows cells that are open for writing while other users change the same document, and while it
 * is saved or left. Two views share one session here, and messages are sent as a page would send
 * them. The clock is a fake one, so the wait for a later save takes no real time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { readRange } from './model/places';
import { TestSheet } from './test-sheet';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const type = (text: string): string => `textinput id=0 text=${text}`;
const escape = 'key type=input char=0 key=1281';
const backspace = 'removetextcontext id=0 before=1 after=0';

/**
 * Names and prices both stand in falling order, so sorting them upwards puts another row where the
 * open cell was.
 */
const table = {
  A1: 'Name',
  B1: 'Price',
  C1: 'Note',
  A2: 'Tea',
  B2: '3',
  A3: 'Rye',
  B3: '2',
  A4: 'Jam',
  B4: '1',
};

test.each([
  ['delete the row', [], '.vyn:DeleteRows'],
  ['delete the column', [], '.vyn:DeleteColumns'],
  ['delete the sheet', ['.vyn:Insert', 'setclientpart part=1'], '.vyn:Remove'],
  ['sort the table', [], '.vyn:SortAscending'],
  ['take back that they sorted it', ['.vyn:SortAscending'], '.vyn:Undo'],
])('when others %s, what one is writing there lands in no other cell', (_name, before, change) => {
  const sheet = new TestSheet(table);
  const { session, view } = sheet;
  const other = sheet.join();
  // The other user stands in the column or the row of C2, so that the command hits the cell being
  // written in.
  session.select(other, readRange(change === '.vyn:DeleteColumns' ? 'C1' : 'B2')!);
  sheet.sendFrom(other, ...before);
  sheet.select('C2').send(type('goo'));
  sheet.sendFrom(other, change);
  // Taken after the change but before the late letters, so that any letter that lands somewhere
  // shows up as a difference.
  const json = session.document.json;
  // The page has not heard of it yet.
  sheet.send(type('d'), backspace, type('d'), 'key type=input char=13 key=1280');
  expect([view.edit, session.document.json]).toEqual([undefined, json]);
});

test('others see the caret of who writes in a cell, as long as it is open', async () => {
  const sheet = new TestSheet(table);
  const other = sheet.join();
  sheet.sendFrom(other, type('a'));
  // The first 22 characters are the name of the message, with its colon and space.
  const caret = JSON.parse((await sheet.hear('invalidateviewcursor: ')).slice(22));
  expect(caret).toMatchObject({ viewId: String(other.id), part: '0', refpoint: '0, 0' });
  sheet.sendFrom(other, escape);
  const hidden = `viewcursorvisible: {"viewId":"${other.id}","visible":"false"}`;
  await vi.waitFor(() => expect(sheet.told.at(-1)).toBe(hidden));
});

test('letters count again as soon as the page knows that their cell is gone', () => {
  const sheet = new TestSheet(table);
  const other = sheet.join();
  sheet.select('C1').send(type('a'));
  // The b still belongs to the cell that is gone and is dropped. Escape ends that, and the c
  // begins a new text.
  sheet.sendFrom(other, '.vyn:DeleteRows').send(type('b'), escape, type('c'));
  expect(sheet.view.edit?.text).toBe('c');
});

test('a cell that is still open is saved when its user saves or leaves, and all is after some seconds, or at the next try', async () => {
  const sheet = new TestSheet({ A1: 'old' });
  const written: string[] = [];
  // Stands in for the file on disk and notes what A1 holds at each write.
  Object.assign(sheet.session.file, {
    modifiedAt: new Date(0),
    write: async (text: string) => void written.push(JSON.parse(text).sheets[0].cells.A1),
  });
  const other = sheet.join();
  // This save leaves the cell open, so the file gets the old text. The next one closes the cell
  // first and writes "kept".
  sheet.send(type('kept'), 'save dontTerminateEdit=1 dontSaveIfUnmodified=0');
  await vi.advanceTimersByTimeAsync(0);
  expect([written, sheet.view.edit?.text]).toEqual([['old'], 'kept']);
  sheet.send('save dontTerminateEdit=0 dontSaveIfUnmodified=1');
  await vi.advanceTimersByTimeAsync(0);
  expect([written.at(-1), sheet.view.edit]).toEqual(['kept', undefined]);

  sheet.sendFrom(other, type('left'));
  // Leaving enters the open text, although nobody pressed Enter.
  await sheet.session.leave(other);
  expect(sheet.texts('A1')).toEqual(['left']);
  vi.spyOn(console, 'error').mockImplementationOnce(() => {});
  // The first write fails and adds nothing to the list. "left" is there at the end because a
  // second try comes within the 25 seconds.
  vi.spyOn(sheet.session.file, 'write').mockRejectedValueOnce(new Error('The disk is full.'));
  await vi.advanceTimersByTimeAsync(25_000);
  expect(written).toEqual(['old', 'kept', 'left']);
});
