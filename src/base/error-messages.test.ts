/*
 * Checks that the texts follow the globals `_` and `ThisIsAMobileApp` as they stand at each call,
 * which is why stubs are set before building.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { buildErrorMessages } from './error-messages';

// A stub left in place would leak the phone variant into the next test.
afterEach(() => vi.unstubAllGlobals());

test('the phone app names no storage server and has no text for a failed export', () => {
  expect(buildErrorMessages().storage['saveasfailed']).toContain('storage server');
  vi.stubGlobal('ThisIsAMobileApp', true);
  const { storage } = buildErrorMessages();
  expect(Object.values(storage)).toHaveLength(5);
  expect(JSON.stringify(storage)).not.toContain('%storageserver');
  // An ordinary object would hand back its inherited `constructor` function here.
  expect([storage['saveasfailed'], storage['constructor']]).toEqual([undefined, undefined]);
});

test('the texts are built in the language of the moment', () => {
  vi.stubGlobal('_', (text: string) => `[${text}]`);
  const { invalidLink, uploadfile } = buildErrorMessages();
  expect(invalidLink).toBe("[Invalid link: '%url']");
  expect(uploadfile.toolarge).toBe('[Uploading file to server failed, the file is too large.]');
});
