// Builds, and lets people work at full speed in all kinds of documents, with outages and without a break.
import { availableParallelism } from 'node:os';
import { parseArgs } from 'node:util';
import { installPackages, needChromium } from './install.mjs';
import { step } from './test-steps.mjs';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    seeds: { type: 'string', default: '1' },
    rounds: { type: 'string', default: '10' },
    users: { type: 'string', default: '' },
    stories: { type: 'string', default: '200' },
  },
});

installPackages();
process.env.CHROMIUM_PATH = needChromium();
const first = Number(positionals[0] ?? Date.now() % 100_000);
const seeds = Array.from({ length: Number(values.seeds) }, (_, index) => first + index);
console.log(`Seeds: ${seeds.join(', ')}`);
// As many days at a time as there is room for pages: two for each processor. The seed chooses the users as in `day.spec.ts`.
const mostUsers = Number(values.users) || Math.max(...seeds.map((seed) => 1 + (seed % 8)));
const daysAtOnce = Math.max(1, Math.floor((2 * availableParallelism()) / mostUsers));

// Days are worth it also when a story went wrong.
const results = [
  step('npx', ['vitest', 'run', '--retry=0', 'endure'], {
    FIRST: String(first),
    COUNT: String(values.stories * seeds.length),
  }),
  step('npm', ['run', '--silent', 'build']) &&
    step('npx', ['playwright', 'test', 'endure', `--workers=${daysAtOnce}`, '--retries=0'], {
      ENDURE_SEEDS: seeds.join(),
      ENDURE_ROUNDS: values.rounds,
      ENDURE_USERS: values.users,
    }),
];
process.exitCode = results.every(Boolean) ? 0 : 1;
