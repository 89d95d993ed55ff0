// Checks types and lint, builds, runs every test and ends with one line that counts them all.
import { installPackages, needChromium } from './install.mjs';
import { runTests, runVitest, step, tell } from './test-steps.mjs';

installPackages();
process.env.CHROMIUM_PATH = needChromium();

for (const script of ['types', 'lint', 'build'])
  if (!step('npm', ['run', '--silent', script])) process.exit(1);

const unit = runVitest('unit');
const page = runTests('page', (report) =>
  step('npx', ['playwright', 'test', '--reporter=list,json'], { PLAYWRIGHT_JSON_OUTPUT_NAME: report }),
);

tell({
  passed:
    (unit.report.numPassedTests ?? 0) + (page.report.stats?.expected ?? 0) + (page.report.stats?.flaky ?? 0),
  failed: (unit.report.numFailedTests ?? 0) + (page.report.stats?.unexpected ?? 0),
  isGreen: unit.isGreen && page.isGreen,
});
