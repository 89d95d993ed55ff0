// Builds the page and serves the sample documents until it is stopped: `npm start [folder of documents]`.
// With --watch it builds again whenever a source of the page changes.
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
const { buildPage, watchPage } = await tsImport('./build.ts', import.meta.url);
const { startSampleCore } = await tsImport('../sample-core/main.ts', import.meta.url);

await buildPage();
const { port } = reserved.address();
reserved.close();
const core = await startSampleCore({
  port,
  documentsFolder: chosenFolder ?? 'documents',
  hasSamples: !chosenFolder,
});
console.log(`The ${chosenFolder ? '' : 'sample '}documents are at ${core.address}`);
if (parameters.includes('--watch')) watchPage();

// Closing saves what is still unsaved.
for (const signal of ['SIGINT', 'SIGTERM'])
  process.once(signal, () => core.close().then(() => process.exit()));

/** Holds the port while packages are installed and the page is built, which nobody should await in vain. */
async function reservePort(port) {
  const server = createServer((socket) => socket.destroy()).listen(port, '127.0.0.1');
  await once(server, 'listening');
  return server;
}
