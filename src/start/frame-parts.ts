import type { FrameParts } from '../frame/frame-parts';
import { DocumentNameInput } from '../host/document-name';
import { SigningBar } from '../host/signing/signing-bar';
import { Folibar } from '../menus/folibar/folibar';
import { Menubar } from '../menus/menubar';

/** The bars that the frame makes where it needs them, but may not import. */
export const frameParts: FrameParts = {
  menubar: (hiddenItems) => new Menubar(hiddenItems),
  folibar: (docType) => new Folibar(docType),
  signingBar: () => new SigningBar(),
  documentNameInput: () => new DocumentNameInput(),
};
