// Builds the page and serves the sample documents until it is stopped: `npm start [folder of documents]`.
// With --watch, what has changed in the sources is there a moment later.
import { once } from 'node:events';
import { statSync } from 'node:fs';
import { createServer } from 'node:net';
import { giveUp, installPackages } from './install.mjs';

const parameters = process.argv.slice(2);
const chosenFolder = parameters.find((parameter) => !parameter.startsWith('--'));
if (chosenFolder && !statSync(chosenFolder, { throwIfNoEntry: false })?.isDirectory())
  giveUp(`There is no folder ${chosenFolder}.`);

const { PORT } = process.env;
const reserved = await reservePort(Number(PORT || 9980)).catch((error) => {
  if (!PORT && error.code === 'EADDRINUSE') return reservePort(0);
  return giveUp(
    `Port ${PORT || 9980} is ${error.code === 'EADDRINUSE' ? 'taken' : 'not to be had'}. Set PORT to another one.`,
  );
});

installPackages();
const { tsImport } = await import('tsx/esm/api');
const { buildPage, buildAndTell, redoOnChange } = await tsImport('./build.ts', import.meta.url);
const loadCore = () => tsImport('../sample-core/main.ts', import.meta.url);
const { startSampleCore } = await loadCore();

await buildPage();
const { port } = reserved.address();
reserved.close();
const options = { port, documentsFolder: chosenFolder ?? 'documents', hasSamples: !chosenFolder };
let core = await startSampleCore(options);
console.log(`The ${chosenFolder ? '' : 'sample '}documents are at ${core.address}`);
if (parameters.includes('--watch')) {
  redoOnChange(['src', 'page', 'l10n'], buildAndTell);
  redoOnChange(['sample-core'], restartCore);
}

// Closing saves what is still unsaved.
for (const signal of ['SIGINT', 'SIGTERM'])
  process.once(signal, () => core.close().then(() => process.exit()));

/** The pages that are open come back by themselves. */
async function restartCore() {
  const next = await loadCore();
  await core.close();
  core = await next.startSampleCore(options);
  console.log('The sample core has started anew.');
}

/** Holds the port while packages are installed and the page is built, which nobody should await in vain. */
async function reservePort(port) {
  const server = createServer((socket) => socket.destroy()).listen(port, '127.0.0.1');
  await once(server, 'listening');
  return server;
}
