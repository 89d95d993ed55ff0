// Builds, and tries the most important things in Firefox and WebKit. The other tests run in Chromium.
import { installPackages, needOtherBrowsers } from './install.mjs';
import { runVitest, step, tell } from './test-steps.mjs';

installPackages();
needOtherBrowsers();
if (!step('npm', ['run', '--silent', 'build'])) process.exit(1);

const { report, isGreen } = runVitest('browsers', '--config=browsers/vitest.config.ts');
tell({ passed: report.numPassedTests ?? 0, failed: report.numFailedTests ?? 0, isGreen });
