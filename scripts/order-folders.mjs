// Writes the linter's rule about imports between the folders of `src`; `npm run lint` runs it first.
import { writeFileSync } from 'node:fs';

/** In the order of the table in README.md: a folder imports only from those before it. */
const folders = [
  'base',
  'kit',
  'channel',
  'map',
  'canvas',
  'overlay',
  'typing',
  'document',
  'pages',
  'sheet',
  'slides',
  'text',
  'comments',
  'dialogs',
  'frame',
  'menus',
  'host',
  'start',
];

function forbidImports(folder, further) {
  const pattern = {
    regex: `/(${further.join('|')})/`,
    allowTypeImports: true,
    message: 'Imports run upwards in the table of folders (README.md); import only types from here.',
  };
  return {
    files: [`src/${folder}/**`],
    rules: { 'no-restricted-imports': ['error', { patterns: [pattern] }] },
  };
}

const overrides = [
  ...folders.slice(0, -1).map((folder, index) => forbidImports(folder, folders.slice(index + 1))),
  // Tests open documents of any kind.
  { files: ['src/**/*.test.ts'], rules: { 'no-restricted-imports': 'off' } },
];
writeFileSync('.oxlintrc.folders.json', `${JSON.stringify({ overrides }, undefined, 2)}\n`);
