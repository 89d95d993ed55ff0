import { extname } from 'node:path';
import type { Disturbances } from './control-client';
import type { DocumentFile } from './shared/document-file';
import type { DocumentSession } from './shared/document-session';
import { describeSheets } from './sheets/model/sheet-file';
import { SheetSession } from './sheets/sheet-session';
import { readPresentation, titleOfSlide } from './slides/presentation';
import { SlideSession } from './slides/slide-session';
import { formattedFile, plainFile } from './text/text-file';
import { TextSession } from './text/text-session';

interface DocumentKind {
  /** The end of its files' names. */
  extension: string;
  /** As a heading on the start page. */
  title: string;
  /** What users see of the page's interface until they choose. */
  uiDefaults?: Record<string, Record<string, boolean>>;
  open(file: DocumentFile, content: string, disturbances: Disturbances): DocumentSession;
  /** Tells on the start page what is in a document. */
  describe(content: string, documentTitle: string): string;
}

export const documentKinds: DocumentKind[] = [
  {
    extension: '.text',
    title: 'Texts',
    open: (...parameters) => new TextSession(...parameters, formattedFile),
    describe: (json, title) => withoutTitle(formattedFile.read(json).text.slice(1), title),
  },
  {
    extension: '.txt',
    title: 'Plain texts',
    // Their files keep nothing of what one could do on it.
    uiDefaults: { text: { ShowRuler: false } },
    open: (...parameters) => new TextSession(...parameters, plainFile),
    describe: withoutTitle,
  },
  {
    extension: '.slides',
    title: 'Presentations',
    open: (...parameters) => new SlideSession(...parameters),
    describe: describeSlides,
  },
  {
    extension: '.drawing',
    title: 'Drawings',
    open: (...parameters) => new SlideSession(...parameters),
    describe: describeSlides,
  },
  {
    extension: '.sheet',
    title: 'Spreadsheets',
    open: (...parameters) => new SheetSession(...parameters),
    describe: describeSheets,
  },
];

function describeSlides(json: string, documentTitle: string): string {
  return readPresentation(json)
    .slides.map(titleOfSlide)
    .filter((title) => title && title !== documentTitle)
    .join('\n');
}

/** Most texts begin with their title, which the name tells already. */
function withoutTitle(text: string, title: string): string {
  return (text.startsWith(`${title}\n`) ? text.slice(title.length) : text).trim();
}

export function kindOf(documentName: string): DocumentKind | undefined {
  const extension = extname(documentName).toLowerCase();
  return documentKinds.find((kind) => kind.extension === extension);
}

export function titleOf(documentName: string): string {
  return documentName.slice(0, -extname(documentName).length);
}
