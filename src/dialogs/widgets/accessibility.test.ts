/// <reference types="vite/client" />
import axe from 'axe-core';
import { expect, test } from 'vitest';
import '../../../page/styles/tokens.css';
import '../../../page/styles/widgets.css';
import '../../../page/styles/wiredialog.css';
import type { WidgetNode } from '../nodes';
import { showWidgets } from './test-widgets';

/**
 * A colon at the end of a text is expected to be missing from the name of the field it labels.
 */
const text = (text: string): WidgetNode => ({ type: 'fixedtext', text });
const at = (left: number, top: number, node: WidgetNode): WidgetNode => ({ ...node, left, top });
const list = (id: string): WidgetNode => ({ id, type: 'listbox', entries: ['One'] });

test('fields are named by the texts that stand beside or above them', async () => {
  // Both lists have their texts above them, in row 0 of the same column. The field at column 1,
  // row 2 has a list above it and a text to its left, and must take "Width" from the left.
  const grid = [
    at(0, 0, text('Family:')),
    at(1, 0, text('Size:')),
    at(0, 1, list('family')),
    at(1, 1, list('size')),
    at(0, 2, text('Width:')),
    at(1, 2, { id: 'width', type: 'spinfield', unit: 'cm' }),
  ];
  // The list "style" has no text in its own container and is expected to share "Language" with the
  // list before it. The font list must be called "Font", not "Character" like the panel around it.
  showWidgets([
    { type: 'grid', children: grid },
    { type: 'frame', children: [text('Language'), list('language')] },
    { type: 'container', children: [list('style')] },
    { type: 'container', children: [text('Name:'), { id: 'name', type: 'edit' }] },
    { id: 'letters', type: 'panel', text: 'Character', children: [list('fontnamecombobox')] },
  ]);
  // Lets work that was queued as a microtask during building run before the names are read.
  await Promise.resolve();
  const fields = document.querySelectorAll('input, select');
  // The elements come in document order, so the names must stand in the order of the nodes above.
  expect([...fields].map(({ ariaLabel }) => ariaLabel)).toEqual([
    'Family',
    'Size',
    'Width',
    'Language',
    'Language',
    'Name',
    'Font',
  ]);
});

test('all widgets have names and roles that fit together', async () => {
  const entries = [{ row: 0, text: 'General', children: [{ row: 1, text: 'View', state: 'true' }] }];
  const icon = { type: 'toolitem', text: 'Bold', command: '.vyn:Bold' };
  // The strip of tabs is handed over apart from the pages; putting it into the body lets axe check
  // it too.
  showWidgets(
    [
      {
        type: 'tabcontrol',
        selected: 1,
        tabs: [{ id: '1', name: 'tab', text: 'Tab' }],
        children: [{ type: 'tabpage', children: [text('page')] }],
      },
      { id: 'check', type: 'checkbox', text: 'Check' },
      { id: 'radio', type: 'radiobutton', text: 'Radio' },
      { id: 'list', type: 'combobox', entries: ['One'] },
      { id: 'lines', type: 'multilineedit', text: 'Lines' },
      { id: 'tree', type: 'treelistbox', entries },
      {
        id: 'view',
        type: 'treelistbox',
        headers: [{ text: 'What?' }],
        entries: [{ row: 0, selected: true, columns: [{ text: 'Undo' }] }],
      },
      { id: 'icons', type: 'iconview', entries: [{ row: 0, text: 'Heading' }] },
      { id: 'set', type: 'valueset', entries: [{ id: '1', image: 'a/none.png' }] },
      { id: 'area', type: 'drawingarea', text: 'Preview', image: 'data:image/svg+xml,<svg/>' },
      { type: 'toolbox', children: [icon, { ...icon, command: '.vyn:Spacing', dropdown: true }] },
      { id: 'panel', type: 'panel', text: 'Panel', command: '.vyn:FontDialog', children: [text('tools')] },
      { id: 'menu', type: 'menubutton', text: 'More' },
      { id: 'format:FormatMenu', type: 'menubutton', text: 'Format' },
      { id: 'ok', type: 'pushbutton', text: 'OK' },
      { type: 'submenu', text: 'Insert', children: [{ type: 'menuitem', text: 'Image' }] },
      { id: 'busy', type: 'spinnerimg' },
    ],
    { setTabs: (strip) => document.body.prepend(strip) },
  );
  // Both rules judge whole pages, with their landmarks and main heading. Loose widgets in a bare
  // body would break them whatever their own markup is like.
  const rules = { region: { enabled: false }, 'page-has-heading-one': { enabled: false } };
  const { violations } = await axe.run(document.body, { rules });
  // Keeps the rule, the element and the reason of each violation, so that a failing comparison
  // shows what is wrong and where.
  expect(
    violations.map(({ id, nodes }) => [id, nodes.map(({ html, failureSummary }) => html + failureSummary)]),
  ).toEqual([]);
});
