/*
 * Checks the generated icons against the code that asks for them by name. The two sets are built
 * once, when the module loads, and the tests only read them.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { commandLabelTable } from '../src/base/command-label-table';
import { makeIconDrawings, makeIconImages } from './make-icons';

const images = new Set(makeIconImages().map(([path]) => path));
/**
 * The first item of each entry is the drawing itself, so it is skipped.
 */
const names = new Set(makeIconDrawings().flatMap(([, ...names]) => names));

/** Icons that the page's sources name, each with the first file that does. */
function findIconsInUse(): [name: string, file: string][] {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' });
  const sources = files.filter((file) => /(?<!\.test)\.ts$/.test(file));
  const uses = sources.flatMap((file) => {
    // Finds only names written as literals in single quotes right after the key; a computed name
    // goes unchecked.
    const uses = readFileSync(join('src', file), 'utf8').matchAll(/\b(?:img|icon): '([\w-]+)'/g);
    return Array.from(uses, ([, name]) => [name!, file] as const);
  });
  // A Map keeps the last value set for a key, so reversing leaves each name with its first file.
  return [...new Map(uses.reverse())];
}

test('every icon that bars and menus name has a drawing', () => {
  expect(findIconsInUse().filter(([name]) => !names.has(name.toLowerCase()))).toEqual([]);
});

test('every command that has a label has an image', () => {
  const commands = Object.keys(commandLabelTable);
  expect(commands.filter((command) => !images.has(`images/lc_${command.toLowerCase()}.svg`))).toEqual([]);
});

test('a name belongs to one drawing', () => {
  // Made anew as a list, because the set above would swallow the duplicates.
  const paths = makeIconImages().map(([path]) => path);
  expect(paths.filter((path, index) => paths.indexOf(path) !== index)).toEqual([]);
});

test('a command with arguments finds its image where the widgets look for it', () => {
  // Encoding turns "?" into %3F, ":" into %3A and a space into %20; then the percent signs go and
  // the rest is lower-cased, so "Heading 1&" ends up as "heading20126".
  expect(images).toContain(
    'images/lc_styleapply3fstyle3astring3dheading20126familyname3astring3dcellstyles.svg',
  );
});
