// Installs what is missing. It runs before anything is installed, so it uses Node.js alone. As a script, before types are
// checked and the page is built, it installs packages that someone may have added since.
import { execFileSync, spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { findChromium, findOnPath } from './find-programs.mjs';

/** Installs the packages of the lock file, unless the same ones are there already. */
export function installPackages() {
  if (areInstalled()) return;
  if (!canReachRegistry()) giveUp('Packages are missing, and there is no network to install them from.');
  console.log('Installing packages …');
  try {
    run('npm', ['ci', '--no-audit', '--no-fund']);
  } catch {
    giveUp('The packages can’t be installed. The lines above tell why.');
  }
}

function areInstalled() {
  // npm writes it at the end of each installation, whoever began that.
  const listPath = 'node_modules/.package-lock.json';
  if (!existsSync(listPath)) return false;
  const [wanted, installed] = ['package-lock.json', listPath].map(
    (path) => JSON.parse(readFileSync(path, 'utf8')).packages,
  );
  // The first entry is the project itself. Optional packages are for other systems.
  return Object.entries(wanted).every(
    ([path, { version, optional }]) => !path || optional || installed[path]?.version === version,
  );
}

/** Without a network, the installation itself would go on trying for more than a minute. */
function canReachRegistry() {
  const options = { encoding: 'utf8', timeout: 30_000 };
  const { status, stderr } = spawnSync('npm', ['ping', '--fetch-retries=0'], options);
  // One that answers with an error, such as E404, is there all the same.
  return status === 0 || /code E\d/.test(stderr);
}

export function giveUp(reason) {
  console.error(reason);
  process.exit(1);
}

/** Returns the path of a Chromium, installing Debian's package when there is none and we may. */
export function needChromium() {
  const found = findChromium();
  if (found) return found;
  installFromDebian('chromium');
  const installed = findChromium();
  if (installed) return installed;
  return giveUp(
    'The tests need Chromium. Install it (on Debian: "apt-get install chromium") or name it in CHROMIUM_PATH.',
  );
}

const otherBrowsers = {
  'firefox-esr': 'firefox-esr',
  WebKitWebDriver: 'webkit2gtk-driver',
  'xvfb-run': 'xvfb',
  xauth: 'xauth',
};

/** Sees to it that there are Firefox, WebKit, and a screen for the one that needs it. */
export function needOtherBrowsers() {
  const missing = () => Object.keys(otherBrowsers).filter((program) => !findOnPath(program));
  const packages = missing().map((program) => otherBrowsers[program]);
  if (packages.length === 0) return;
  installFromDebian(...packages);
  if (missing().length === 0) return;
  giveUp(`The tests need ${missing().join(', ')}. On Debian: "apt-get install ${packages.join(' ')}".`);
}

/** Does nothing where we may not. Whoever calls this looks for the programs afterwards, and tells what to do. */
function installFromDebian(...packages) {
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) return;
  console.log(`Installing ${packages.join(', ')} …`);
  const options = { env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } };
  for (const parameters of [['update'], ['install', '-y', ...packages]])
    try {
      // Somebody else may be installing something right now.
      run('apt-get', ['-qq', '-o', 'DPkg::Lock::Timeout=300', ...parameters], options);
    } catch {
      // It has told why. A source that can't be reached may be one that we don't need.
    }
}

export function run(command, parameters, options = {}) {
  execFileSync(command, parameters, { stdio: 'inherit', ...options });
}

if (process.argv[1] === fileURLToPath(import.meta.url)) installPackages();
