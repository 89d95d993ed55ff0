import { DocumentTitle } from '../frame/document-title';
import type { FrameParts } from '../frame/frame-parts';
import { StatusLine } from '../frame/status-line';

/** The bars and panels around the document, each made where the frame needs it. */
export const frameParts: FrameParts = {
  setupToolbar: (map) => map.on('hyperlinkclicked', ({ url }) => map.fire('warn', { url, cmd: 'openlink' })),
  statusBar: () => new StatusLine(),
  documentNameInput: () => new DocumentTitle(),
};
