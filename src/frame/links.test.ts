/*
 * Fires link clicks at a test map and checks which way each one goes: to the pop-up in the
 * document, or on as a 'warn' event that leads to the question.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { buildErrorMessages } from '../base/error-messages';
import { openTestDocument } from '../document/test-document';
import { listenForLinks } from './links';

afterEach(() => vi.unstubAllGlobals());

test('a link in a cell shows where it leads; any other is asked about', () => {
  const { map } = openTestDocument('text');
  vi.stubGlobal('errorMessages', buildErrorMessages());
  listenForLinks(map);
  const asked: unknown[] = [];
  map.on('warn', ({ url }) => asked.push(url));
  map.fire('hyperlinkclicked', {
    url: 'https://bank.example@a.example/',
    coordinates: '0, 1500, 900, 300, 0, 0, 3000',
  });
  // What stands before the @ is a user name, so the pop-up has to show a.example alone.
  const link = document.getElementById('hyperlink-pop-up');
  expect([link?.textContent, asked]).toEqual(['https://a.example/', []]);
  map.fire('hyperlinkclicked', { url: 'https://b.example/', coordinates: '' });
  map.fire('hyperlinkclicked', { url: '', coordinates: '' });
  // The click without an address has added nothing.
  expect(asked).toEqual(['https://b.example/']);
});
