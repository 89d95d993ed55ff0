/*
 * Sends the early handshake through a bridge transport whose outgoing messages land in an array,
 * and compares them in order: greeting first, then the load request. The page's globals are
 * stubbed for each case.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { BridgeTransport } from './bridge-transport';
import { sendEarlyHandshake } from './handshake';

afterEach(() => {
  vi.unstubAllGlobals();
  // Otherwise the stored spelling choice would outlive its case.
  localStorage.clear();
});

// An empty language is dropped in the browser but sent as "lang=" by the phone app, which also
// ignores the timestamp. "pt BR" must be encoded exactly once, to "pt%20BR".
test.each([
  [
    'browser',
    { lang: 'pt BR', timestamp: '1 2' },
    'load url=a%20b timestamp=1%202 lang=pt%20BR deviceFormFactor=tablet spellOnline=true',
  ],
  ['browser', {}, 'load url=a%20b deviceFormFactor=tablet spellOnline=true'],
  ['phone app', { timestamp: '1' }, 'load url=a%20b lang= deviceFormFactor=tablet spellOnline=true'],
])(
  'an early transport of the %s asks for the document',
  (setting, parameters: Record<string, string>, load) => {
    const sent: string[] = [];
    vi.stubGlobal('ThisIsAMobileApp', setting === 'phone app');
    vi.stubGlobal('getParameterByName', (name: string) => parameters[name] ?? '');
    vi.stubGlobal('postMobileMessage', (message: string) => sent.push(message));
    vi.stubGlobal('docURL', 'a b');
    vi.stubGlobal('deviceFormFactor', 'tablet');
    localStorage.setItem('SpellOnline', 'true');
    sendEarlyHandshake(new BridgeTransport());
    // The greeting ends in two clock readings, so just its beginning can be compared.
    expect(sent).toEqual([expect.stringMatching(/^mivoclient 0\.1 /), load]);
  },
);
