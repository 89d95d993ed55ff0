// Installs what is missing. It runs before anything is installed, so it uses Node.js alone.
import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { findChromium } from './find-chromium.mjs';

const stampPath = 'node_modules/.installed';

/** Installs the packages of the lock file, unless the same ones are there already. */
export function installPackages() {
  const stamp = createHash('sha256')
    .update(readFileSync('package-lock.json'))
    .update(process.version)
    .digest('hex');
  if (existsSync(stampPath) && readFileSync(stampPath, 'utf8') === stamp) return;
  console.log('Installing packages …');
  run('npm', ['ci', '--no-audit', '--no-fund']);
  writeFileSync(stampPath, stamp);
}

/** Returns the path of a Chromium, installing Debian's package when there is none and we may. */
export function needChromium() {
  const found = findChromium();
  if (found) return found;
  const mayInstall = process.getuid?.() === 0 && existsSync('/usr/bin/apt-get');
  if (mayInstall) {
    console.log('Installing Chromium …');
    const options = { env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } };
    run('apt-get', ['update', '-qq'], options);
    run('apt-get', ['install', '-y', '-qq', 'chromium'], options);
  }
  const installed = findChromium();
  if (installed) return installed;
  console.error(
    'The tests need Chromium. Install it (on Debian: "apt-get install chromium") or name it in CHROMIUM_PATH.',
  );
  process.exit(1);
}

export function run(command, parameters, options = {}) {
  execFileSync(command, parameters, { stdio: 'inherit', ...options });
}
