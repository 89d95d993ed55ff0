// Builds the page into dist/. Run it as a script, or call `buildPage` to build again and again.
import { createHash } from 'node:crypto';
import { existsSync, type FSWatcher, watch } from 'node:fs';
import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { basename, dirname, extname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { transform } from 'lightningcss';
import { build, type Rolldown } from 'vite';
import { fillPage, type PageVariables } from '../page/fill-page';
import { pictureLanguages } from '../src/base/picture-languages';
import { catalogueOrder, phoneCatalogues } from '../src/start/catalogue-order';
import { makeIconDrawings, makeIconImages } from './make-icons';

type Files = Map<string, string | Uint8Array>;

const scripts = { setting: 'setting', bootstrap: 'bootstrap', branding: 'branding', bundle: 'main' };

/** Returns the version folder under which the resources are served. */
export async function buildPage(): Promise<string> {
  const [scriptFiles, assets, developerPages, styles, translations, template] = await Promise.all([
    Promise.all(Object.entries(scripts).map(([name, entry]) => buildScript(name, entry))),
    readFolder('page', isAsset),
    readFolder('page/developer', isAsset),
    buildStyles(),
    readFolder('l10n', (path) => /^[^/]+\/.*\.json$/.test(path)),
    readFile('page/app.html', 'utf8'),
  ]);
  const resources: Files = new Map([
    ...scriptFiles.flat(),
    ...translatePictures(assets),
    ...assets,
    ...makeIconImages(),
    ...styles,
  ]);
  const served: Files = new Map([
    ...resources,
    // They look for the editor's page beside them.
    ...developerPages,
    ...within('l10n', translations),
    ...within('l10n', indexTranslations(translations)),
  ]);
  const version = hashOf(served);
  // The app's page can't fetch the help from a file, so it carries it.
  const HelpFile = String(assets.get('mivo-help.html'));
  await replaceFolder(
    'dist',
    new Map([
      ...within('browser', served),
      ...within('phone', resources),
      ...within('phone/l10n', writePhoneTables(translations)),
      ['phone/app.html', fillPage(template, { variables: { ...phoneVariables, HelpFile } })],
      ['phone/app-ios.html', fillPage(template, { variables: { ...iosVariables, HelpFile } })],
      ['app.html', template],
      ['version.txt', version],
    ]),
  );
  return version;
}

/** The phone app loads its scripts from files, where a browser refuses modules: each is a classic script. */
async function buildScript(name: string, entry: string): Promise<[string, string | Uint8Array][]> {
  const result = await build({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    define: {
      LOGS_STATE_CHANGES: String(process.env.LOG_STATE_CHANGES === '1'),
      ICON_DRAWINGS: JSON.stringify(makeIconDrawings()),
    },
    build: {
      write: false,
      sourcemap: true,
      modulePreload: false,
      reportCompressedSize: false,
      rolldownOptions: {
        input: `src/start/${entry}.ts`,
        output: { format: 'iife', entryFileNames: `${name}.js` },
        // On a busy machine, it would tell everybody that the worker takes some of the time.
        checks: { bundlerTimings: false },
      },
    },
  });
  const { output } = (Array.isArray(result) ? result[0] : result) as Rolldown.RolldownOutput;
  return output.map((file) => [file.fileName, file.type === 'chunk' ? file.code : file.source]);
}

const phoneVariables: Partial<PageVariables> = {
  ThisIsAMobileApp: true,
  ThisIsTheAndroidApp: true,
  MobileAppName: 'MIVO Office',
  mivoLogging: 'true',
  outOfFocusTimeoutSecs: 1_000_000,
  idleTimeoutSecs: 1_000_000,
};

const iosVariables = { ...phoneVariables, ThisIsTheAndroidApp: false, ThisIsTheiOSApp: true };

/** Sheets of their own; all others go into bundle.css. */
const ownSheet = /^(branding|device)/;

async function buildStyles(): Promise<Files> {
  const sheets = await readFolder('page/styles', (path) => path.endsWith('.css'));
  const styles: Files = new Map();
  const common: string[] = [];
  for (const [path, content] of sheets)
    if (ownSheet.test(path)) styles.set(path, addPrefixes(String(content)));
    else common.push(addPrefixes(String(content)));
  const code = Buffer.from(lightUpForPointers(common.join('\n')));
  return styles.set('bundle.css', transform({ filename: 'bundle.css', code, minify: true }).code);
}

/** Safari knows this property under its old name only. */
function addPrefixes(sheet: string): string {
  return sheet.replaceAll(/^( *)(user-select: .*)$/gm, '$1-webkit-$2\n$1$2');
}

/** Browsers take a finger for a pointer that stays where it has tapped, and buttons would keep the look of that. */
function lightUpForPointers(sheet: string): string {
  return sheet.replaceAll(':hover', ':hover:where(:not(.has-finger *))');
}

/** The page asks for each kind of translations by one address, which tells where each language is. */
function indexTranslations(translations: Files): Files {
  const kinds = [...catalogueOrder].map((kind) => {
    const paths = [...translations.keys()].filter((path) => basename(path) === kind);
    const index = Object.fromEntries(paths.map((path) => [dirname(path), path]));
    return [kind, JSON.stringify(index)] as const;
  });
  return new Map(kinds);
}

/** Those of the help say nothing in words, so one serves all languages that have none of their own. */
function translatePictures(assets: Files): Files {
  const english = [...assets].filter(([path]) => path.startsWith('images/help/en/'));
  return new Map(
    pictureLanguages.flatMap((language) =>
      english.map(([path, picture]) => [path.replace('/en/', `/${language}/`), picture] as const),
    ),
  );
}

/** The phone app's page can't fetch the catalogues from files. It runs the script of its language. */
function writePhoneTables(translations: Files): Files {
  const languages = new Set([...translations.keys()].map(dirname));
  return new Map(
    [...languages].map((language) => {
      const tables = phoneCatalogues.map((kind) => translations.get(`${language}/${kind}`) ?? '{}');
      const table: unknown = Object.assign({}, ...tables.map((text) => JSON.parse(String(text))));
      return [`${language}.js`, `LOCALIZATIONS = ${JSON.stringify(table)};\n`];
    }),
  );
}

/** What the page's folder holds besides its sources is served as it is. */
function isAsset(path: string): boolean {
  return (
    !/^(styles|developer)\//.test(path) && path !== 'app.html' && !['.ts', '.md'].includes(extname(path))
  );
}

async function readFolder(folder: string, isWanted: (path: string) => boolean): Promise<Files> {
  if (!existsSync(folder)) return new Map();
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const paths = entries
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name).slice(folder.length + 1))
    .filter(isWanted)
    .sort();
  return new Map(
    await Promise.all(paths.map(async (path) => [path, await readFile(join(folder, path))] as const)),
  );
}

function within(folder: string, files: Files): Files {
  return new Map([...files].map(([path, content]) => [`${folder}/${path}`, content]));
}

function hashOf(files: Files): string {
  const hash = createHash('sha256');
  for (const [path, content] of files) hash.update(path).update(content);
  return hash.digest('hex').slice(0, 10);
}

/** Never leaves the folder without its files: a server may be reading them, or another build writing them. */
async function replaceFolder(folder: string, files: Files): Promise<void> {
  const stale = await readFolder(folder, (path) => !files.has(path));
  await Promise.all([...files].map(([path, content]) => write(join(folder, path), content)));
  await Promise.all([...stale.keys()].map((path) => rm(join(folder, path), { force: true })));
}

async function write(path: string, content: string | Uint8Array): Promise<void> {
  await mkdir(dirname(path), { recursive: true });
  await writeFile(path, content);
}

/** Does it again whenever something in the folders changes. A mistake in a source is told, and what was there stays. */
export function redoOnChange(folders: string[], redo: () => Promise<void>): void {
  let pending: NodeJS.Timeout | undefined;
  let last = Promise.resolve();
  let watchers: FSWatcher[] = [];
  const watchFolders = (): void => {
    for (const watcher of watchers) watcher.close();
    watchers = folders.map((folder) => watch(folder, { recursive: true }, redoSoon));
  };
  const redoSoon = (): void => {
    clearTimeout(pending);
    // Editors write a file in several steps.
    pending = setTimeout(() => {
      // A file that an editor replaces gets lost to its watcher. What changes before the new ones stand is seen this time.
      watchFolders();
      last = last.then(redo).catch(tellFailure);
    }, 50);
  };
  watchFolders();
}

export async function buildAndTell(): Promise<void> {
  const startedMs = performance.now();
  const version = await buildPage();
  console.log(`Built ${version} in ${Math.round(performance.now() - startedMs)} ms.`);
}

function tellFailure(error: unknown): void {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await buildAndTell().catch(tellFailure);
