// What the commands that run tests have in common.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { resolve } from 'node:path';

export function step(command, parameters, environment = {}) {
  return (
    spawnSync(command, parameters, { stdio: 'inherit', env: { ...process.env, ...environment } }).status === 0
  );
}

/** Each runner empties the folder of results first, so a report is read before the next one starts. */
export function runTests(name, runner) {
  const path = `test-results/${name}.json`;
  rmSync(path, { force: true });
  const isGreen = runner(path);
  return { isGreen, report: existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : {} };
}

export function runVitest(name, ...parameters) {
  const reporters = ['--reporter=default', '--reporter=json'];
  return runTests(name, (report) =>
    step('npx', ['vitest', 'run', ...parameters, ...reporters, `--outputFile.json=${resolve(report)}`]),
  );
}

/** Ends the command with one line that counts all tests. */
export function tell({ passed, failed, isGreen }) {
  const areGreen = isGreen && failed === 0;
  // A runner that dies without counting a failed test has failed all the same.
  console.log(`${passed} passed, ${areGreen ? 0 : Math.max(failed, 1)} failed`);
  process.exitCode = areGreen ? 0 : 1;
}
