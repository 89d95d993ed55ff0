/// <reference types="vite/client" />
import { expect, test } from 'vitest';
import '../../page/styles/menus.css';
import { placeNote } from './place-note';

const anchorBox = { left: 200, top: 100, right: 230, bottom: 130 };
/**
 * Widened to 200 px by the rules in the test, it spans x 150 to 350 and y 140 to 170, in the way
 * of a note that begins at 130 + 4 = 134.
 */
const below = '<button style="left: 150px; top: 140px"></button>';
/**
 * Ends at y 90, so 90 to 140 stays free for a note beside, centred at 115.
 */
const above = '<button style="left: 150px; top: 60px"></button>';

test.each<[name: string, others: string, side: string, owner: { tag?: string; left?: number }]>([
  ['below its element', '', 'below', {}],
  ['above it, where a control is below', below, 'above', {}],
  ['beside it, where both would be covered', below + above, 'beside', {}],
  ['beside the panel that the element belongs to', below + above, 'beside', { tag: 'aside', left: 180 }],
  ['below a tool of a dialog, whatever is there', below, 'below', { tag: 'dialog open', left: 0 }],
])('a note stands %s', (_, others, side, { tag = 'div', left = anchorBox.left }) => {
  // `dialog open` carries an attribute, so only its first word goes into the closing tag.
  document.body.innerHTML = `
    <style>
      button { position: fixed; width: 30px; height: 30px; padding: 0 }
      aside, dialog { position: fixed; inset: 0 auto auto ${left}px; width: 300px; height: 300px }
      #others > button { width: 200px }
    </style>
    <${tag}><button id="anchor" style="left: 200px; top: 100px"></button></${tag.split(' ')[0]}>
    <div id="others">${others}</div><div class="note" id="note">Ben has left</div>`;
  const note = document.getElementById('note')!;
  placeNote(note, document.getElementById('anchor')!);
  const box = note.getBoundingClientRect();
  // For the panel, `left` is 180: a note that merely ends before the anchor's 200 does not count
  // as beside.
  const sides = {
    below: box.top > anchorBox.bottom,
    above: box.bottom < anchorBox.top,
    beside: box.right < left && box.top < anchorBox.bottom && box.bottom > anchorBox.top,
  };
  // A note at none of these sides gives an empty list, and fails too.
  expect(Object.entries(sides).flatMap(([name, isThere]) => (isThere ? [name] : []))).toEqual([side]);
});
