// Checks types and lint, builds, runs every test and ends with one line that counts them all.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { installPackages, needChromium } from './set-up.mjs';

installPackages();
process.env.CHROMIUM_PATH = needChromium();

for (const script of ['types', 'lint', 'build'])
  if (!step('npm', ['run', '--silent', script])) process.exit(1);

const unit = runTests('unit', (report) =>
  step('npx', ['vitest', 'run', '--reporter=default', '--reporter=json', `--outputFile.json=${report}`]),
);
const page = runTests('page', (report) =>
  step('npx', ['playwright', 'test', '--reporter=list,json'], { PLAYWRIGHT_JSON_OUTPUT_NAME: report }),
);

const passed = (unit.report.numPassedTests ?? 0) + (page.report.stats?.expected ?? 0);
const failed =
  (unit.report.numFailedTests ?? 0) + (page.report.stats?.unexpected ?? 0) + (page.report.stats?.flaky ?? 0);
const areGreen = unit.isGreen && page.isGreen && failed === 0;
// A runner that dies without counting a failed test has failed all the same.
console.log(`${passed} passed, ${areGreen ? 0 : Math.max(failed, 1)} failed`);
process.exitCode = areGreen ? 0 : 1;

/** Each runner empties the folder of results first, so a report is read before the next one starts. */
function runTests(name, runner) {
  const path = `test-results/${name}.json`;
  rmSync(path, { force: true });
  const isGreen = runner(path);
  return { isGreen, report: existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : {} };
}

function step(command, parameters, environment = {}) {
  return (
    spawnSync(command, parameters, { stdio: 'inherit', env: { ...process.env, ...environment } }).status === 0
  );
}
