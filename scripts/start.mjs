// Builds the page and serves the sample documents until it is stopped: `npm start [folder of documents]`.
// With --watch it builds again whenever a source of the page changes.
import { installPackages } from './set-up.mjs';

installPackages();
const { tsImport } = await import('tsx/esm/api');
const { buildPage, watchPage } = await tsImport('./build.ts', import.meta.url);
const { startSampleCore } = await tsImport('../sample-core/main.ts', import.meta.url);

const parameters = process.argv.slice(2);
const documentsFolder = parameters.find((parameter) => !parameter.startsWith('--')) ?? 'documents';

await buildPage();
const core = await startSampleCore({ port: Number(process.env.PORT ?? 9980), documentsFolder });
console.log(`The sample documents are at ${core.address}`);
if (parameters.includes('--watch')) watchPage();
