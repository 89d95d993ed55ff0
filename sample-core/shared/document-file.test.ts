/*
 * Runs DocumentFile against real files, with a new temporary folder for each test, so that no test
 * sees what another one left.
 */
import { mkdtemp, readdir, readFile, rm, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { DocumentFile, FileConflict } from './document-file';

let folder: string;
let path: string;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'document-file-'));
  path = join(folder, 'a.txt');
});

afterEach(() => rm(folder, { recursive: true }));

test('line ends and the byte order mark stay as they were, and nothing is left beside the file', async () => {
  await writeFile(path, '\ufeffone\r\ntwo');
  const file = new DocumentFile(path);
  // Reading comes first: it remembers the line end and the time of change that the write below
  // relies on.
  const text = await file.read();
  expect(text).toBe('\ufeffone\ntwo');
  await file.write(`${text}\nthree`, false);
  expect(await readFile(path, 'utf8')).toBe('\ufeffone\r\ntwo\r\nthree');
  expect(await readdir(folder)).toEqual(['a.txt']);
});

test('what someone else wrote is overwritten only on demand', async () => {
  await writeFile(path, 'one');
  const file = new DocumentFile(path);
  await file.read();
  await file.write('ours', false);
  await writeFile(path, 'theirs');
  // Conflicts are noticed by the time of change alone, and two quick writes could share one. One
  // second after 1970 surely differs.
  await utimes(path, 1, 1);
  await expect(file.write('ours', false)).rejects.toThrow(FileConflict);
  expect(await readFile(path, 'utf8')).toBe('theirs');
  await file.write('ours', true);
  expect(await readFile(path, 'utf8')).toBe('ours');
});

test('a file that is not UTF-8 is refused', async () => {
  // In UTF-8, 0xe9 begins a sequence of three bytes, but here the file ends after it.
  await writeFile(path, Buffer.from([0x61, 0xe9]));
  await expect(new DocumentFile(path).read()).rejects.toThrow();
});
