// Checks types and lint, builds, runs every test and ends with one line that counts them all.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { installPackages, needChromium } from './set-up.mjs';

installPackages();
process.env.CHROMIUM_PATH = needChromium();

for (const script of ['types', 'lint', 'build'])
  if (!step('npm', ['run', '--silent', script])) process.exit(1);

const unitReport = 'test-results/unit.json';
const pageReport = 'test-results/page.json';
for (const report of [unitReport, pageReport]) rmSync(report, { force: true });

const areGreen = [
  step('npx', ['vitest', 'run', '--reporter=default', '--reporter=json', `--outputFile.json=${unitReport}`]),
  step('npx', ['playwright', 'test', '--reporter=list,json'], { PLAYWRIGHT_JSON_OUTPUT_NAME: pageReport }),
].every(Boolean);

const unit = read(unitReport);
const page = read(pageReport).stats;
const passed = (unit.numPassedTests ?? 0) + (page?.expected ?? 0);
const failed = (unit.numFailedTests ?? 0) + (page?.unexpected ?? 0) + (page?.flaky ?? 0);
// A runner that dies without counting a failed test has failed all the same.
console.log(`${passed} passed, ${areGreen ? failed : Math.max(failed, 1)} failed`);
process.exitCode = areGreen && failed === 0 ? 0 : 1;

function step(command, parameters, environment = {}) {
  return (
    spawnSync(command, parameters, { stdio: 'inherit', env: { ...process.env, ...environment } }).status === 0
  );
}

function read(path) {
  return existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : {};
}
