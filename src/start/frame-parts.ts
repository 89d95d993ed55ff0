import { setupToolbar } from '../frame/bars/setup-toolbar';
import { StatusBar } from '../frame/bars/status-bar';
import { TopToolbar } from '../frame/bars/top-toolbar';
import { DocumentTitle } from '../frame/document-title';
import type { FrameParts } from '../frame/frame-parts';

/** The bars and panels around the document, each made where the frame needs it. */
export const frameParts: FrameParts = {
  setupToolbar,
  topToolbar: () => new TopToolbar(),
  statusBar: () => new StatusBar(),
  documentNameInput: () => new DocumentTitle(),
};
