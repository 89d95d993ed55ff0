// Builds, and lets people work at full speed in all kinds of documents, with outages and without a break.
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

// Days are worth it also when a story went wrong.
const results = [
  step('npx', ['vitest', 'run', '--retry=0', 'endure'], {
    ENDURE_SEEDS: String(first),
    ENDURE_STORIES: String(values.stories * seeds.length),
  }),
  step('npm', ['run', '--silent', 'build']) &&
    step('npx', ['playwright', 'test', 'endure', '--workers=1', '--retries=0'], {
      ENDURE_SEEDS: seeds.join(),
      ENDURE_ROUNDS: values.rounds,
      ENDURE_USERS: values.users,
    }),
];
process.exitCode = results.every(Boolean) ? 0 : 1;
