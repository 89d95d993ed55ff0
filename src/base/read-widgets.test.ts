/*
 * Checks that the different spellings of a widget's fields are read into one form. Each row gives
 * a title, the widget as it was written and the widget as it should be read.
 */
import { expect, test } from 'vitest';
import { readWidgets } from './read-widgets';

test.each([
  ['an empty list', { entries: '', children: '' }, { entries: [], children: [] }],
  ['a list with gaps', { children: [null, { id: 5 }] }, { children: [{ id: '5' }] }],
  ['no list', { children: 'none', entries: null }, {}],
  [
    'sizes to choose from',
    { entries: [10, 10.5], selectedEntries: [1] },
    { entries: ['10', '10.5'], selectedEntries: ['1'] },
  ],
  ['numbers', { min: '0', max: 20, step: '0.5 cm', text: 12 }, { min: 0, max: 20, step: 0.5, text: '12' }],
  ['yes and no', { enabled: 'false', checked: '1', hidden: 0 }, { enabled: false, checked: true }],
  ['a text that looks like yes', { text: 'true', entries: ['false'] }, { text: 'true', entries: ['false'] }],
  ['the first tab', { selected: '1', tabs: [{ id: 1 }] }, { selected: '1', tabs: [{ id: '1' }] }],
  [
    'an entry of a tree',
    { entries: [{ row: 3, state: 'false', selected: 'true' }] },
    { entries: [{ row: 3, state: 'false', selected: true }] },
  ],
])('reads %s, however a core writes that', (_name, written, read) => {
  // "control" has no reader of its own, so the widget is kept and then read as a nested record, in
  // place.
  const record = { control: written };
  readWidgets(record);
  // `toEqual` ignores undefined members, so a field that could not be read counts as missing.
  expect(record).toEqual({ control: read });
});
