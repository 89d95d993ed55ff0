/*
 * Checks that a resource stays a plain path when `host` and `serviceRoot` are both empty, and gets
 * a versioned server address through `makeHttpUrl` otherwise.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { imageAddress, resourceAddress } from './resource-address';

afterEach(() => vi.unstubAllGlobals());

test('finds our resources on the server, and beside the page in the phone app', () => {
  vi.stubGlobal('versionPath', 'v1');
  vi.stubGlobal('serviceRoot', '');
  vi.stubGlobal('makeHttpUrl', (path: string) => `http://server${path}`);
  vi.stubGlobal('host', '');
  expect(imageAddress('user.svg')).toBe('images/user.svg');
  vi.stubGlobal('host', 'ws://server');
  expect(imageAddress('user.svg')).toBe('http://server/browser/v1/images/user.svg');
  expect(resourceAddress('/welcome/welcome.html')).toBe('http://server/browser/v1/welcome/welcome.html');
  // An empty path stays empty even with a host set.
  expect(resourceAddress('')).toBe('');
});
