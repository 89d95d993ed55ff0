/*
 * Drives the form field through the messages the core sends and reads back what stands in the
 * map's pane and what goes out on the socket. `showField` prepares a document with one field on
 * show, and the tests then click, press keys or fire map events. Elements are looked up afresh at
 * each use, because a new message or a zoom builds the field anew.
 */
import { expect, test } from 'vitest';
import { openTestDocument } from '../document/test-document';
import { followFormFields } from './form-field';
import '../../page/styles/form-field.css';

function showField(params: object) {
  const session = openTestDocument();
  const { map, receive, socket } = session;
  followFormFields(map);
  const show = (told: object): void => {
    const record = { action: 'show', type: 'drop-down', textArea: '1500, 3000, 1500, 280', params: told };
    receive(`formfieldbutton: ${JSON.stringify(record)}`);
  };
  show(params);
  // Drops what opening the document has sent, so that later calls see only the messages of the
  // field.
  socket.take();
  const pane = map.getPane('formfieldPane');
  const find = (name: string): HTMLElement => pane.querySelector(`.${name}`)!;
  const entries = (): HTMLElement[] => [...pane.querySelectorAll<HTMLElement>('.drop-down-field-list-item')];
  const selected = (): string[] =>
    entries()
      .filter(({ className }) => className.includes('selected'))
      .map(({ textContent }) => textContent);
  return { ...session, show, pane, find, entries, selected };
}

/**
 * `selected` is an index written as a string, so "1" means the second item. That item looks like
 * markup: were it parsed as HTML, its text would read "B" without the tags.
 */
const params = { items: ['A', '<b>B</b>', 'C'], selected: '1', placeholderText: 'None' };

test('the list shows the values as they are, and tells which one is chosen', () => {
  const { find, entries, selected, socket, receive, pane } = showField(params);
  // At 15 twips to the pixel, 1500 twips are 100 pixels, and 1.5 times the gap of 2 adds 3. The
  // height is 280 / 15 + 3 = 21.67.
  expect(find('form-field-frame').style.width).toBe('103px');
  expect(Number.parseFloat(find('form-field-button-container').style.height)).toBeCloseTo(21.67, 1);
  expect([selected(), find('drop-down-field-list').hidden]).toEqual([['<b>B</b>'], true]);
  find('form-field-button').click();
  expect(find('drop-down-field-list').hidden).toBe(false);
  // The second half of a double click on the button meets the list, which lies over it.
  entries()[0]!.dispatchEvent(new MouseEvent('click', { detail: 2 }));
  expect(find('drop-down-field-list').hidden).toBe(false);
  entries()[2]!.click();
  expect([selected(), find('drop-down-field-list').hidden]).toEqual([['C'], true]);
  expect(socket.take()).toEqual(['formfieldevent {"type": "drop-down","cmd": "selected","data":"2"}']);
  receive('formfieldbutton: {"action":"hide"}');
  expect(pane.childElementCount).toBe(0);
});

test('the arrow keys walk through the values, and Escape leaves them as they are', () => {
  const { find, entries, socket } = showField(params);
  // Keys go to the focused entry and must bubble, because the list listens on the element around
  // the entries.
  const press = (key: string): void =>
    void document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  find('form-field-button').click();
  // Opening has put the focus on the chosen entry, index 1, so one step up reaches index 0.
  press('ArrowUp');
  expect(document.activeElement).toBe(entries()[0]);
  press('Escape');
  expect([find('drop-down-field-list').hidden, socket.take()]).toEqual([true, []]);
  find('form-field-button').click();
  press('End');
  press('Enter');
  expect(socket.take()).toEqual([expect.stringContaining('"data":"2"')]);
});

test('an empty list only closes, and after a zoom there is one field at the new scale', () => {
  const { map, show, find, entries, pane, socket } = showField(params);
  // A second "show" replaces the first field. With no items the placeholder becomes the one entry,
  // and choosing it closes the list before anything could be sent.
  show({ items: [], selected: '0', placeholderText: 'None' });
  find('form-field-button').click();
  expect(entries().map(({ textContent }) => textContent)).toEqual(['None']);
  entries()[0]!.click();
  expect(socket.take()).toEqual([]);

  map.fire('zoomstart');
  expect(pane.childElementCount).toBe(0);
  map.fire('zoomend');
  expect(pane.querySelectorAll('.form-field-frame')).toHaveLength(1);
  // The core may tell its state at any time.
  map.fire('docloaded', { status: true });
  // A second frame would mean that the field was built again without removing the first.
  expect(pane.querySelectorAll('.form-field-frame')).toHaveLength(1);
  map.fire('docloaded', { status: false });
  expect(pane.childElementCount).toBe(0);
});
