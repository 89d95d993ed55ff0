/*
 * Checks the drop-down of a form field, from the message that offers its values to the event that
 * picks one by its index.
 */
import { expect, test } from 'vitest';
import { TestText } from './test-text';

test('a field takes one of its values, and what is written beside it is none of it', async () => {
  const choices = ['tea', 'coffee'];
  const text = new TestText({ text: ['I drink ', { choices, text: 'tea' }, ' now'] }).select('drink te|');
  await new Promise((resolve) => setTimeout(resolve, 50));
  // The newest message counts; slice(17) then cuts off 'formfieldbutton: ' with its blank.
  const told = text.told.findLast((message) => message.startsWith('formfieldbutton:'))!;
  expect(JSON.parse(told.slice(17))).toMatchObject({
    action: 'show',
    params: { items: choices, selected: '0' },
  });
  text.send('formfieldevent {"type": "drop-down","cmd": "selected","data":"1"}', 'textinput id=0 text=!');
  expect(text.paragraphs).toEqual([{ text: ['I drink ', { choices, text: 'coffee' }, '! now'] }]);
  // 7 lies beyond the two values, so chooseValue does nothing.
  text.send('formfieldevent {"type": "drop-down","cmd": "selected","data":"7"}');
  expect(text.paragraphs).toHaveLength(1);
});
