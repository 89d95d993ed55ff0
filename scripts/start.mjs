// Builds the page and serves the sample documents until it is stopped: `npm start [folder of documents]`.
// With --watch it builds again whenever a source of the page changes.
import { installPackages } from './install.mjs';

installPackages();
const { tsImport } = await import('tsx/esm/api');
const { buildPage, watchPage } = await tsImport('./build.ts', import.meta.url);
const { startSampleCore } = await tsImport('../sample-core/main.ts', import.meta.url);

const parameters = process.argv.slice(2);
const documentsFolder = parameters.find((parameter) => !parameter.startsWith('--')) ?? 'documents';

const usualPort = 9980;

await buildPage();
const core = await serve();
console.log(`The sample documents are at ${core.address}`);
if (parameters.includes('--watch')) watchPage();

// Closing saves what is still unsaved.
for (const signal of ['SIGINT', 'SIGTERM'])
  process.once(signal, () => core.close().then(() => process.exit()));

function serve() {
  if (process.env.PORT) return startSampleCore({ port: Number(process.env.PORT), documentsFolder });
  return startSampleCore({ port: usualPort, documentsFolder }).catch((error) => {
    if (error.code !== 'EADDRINUSE') throw error;
    return startSampleCore({ port: 0, documentsFolder });
  });
}
