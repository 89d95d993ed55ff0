import { setImmediate as nextTurn } from 'node:timers/promises';
import { PDFDocument, type SKRSContext2D } from '@napi-rs/canvas';
import type { Size } from './rectangle';

/** A sheet of paper. Its size is in twips, and so is all that is painted on it. */
export interface PaperPage extends Size {
  paint(context: SKRSContext2D): void;
}

const twipsPerPoint = 20;

/** What is painted as letters stays letters, so one can search and copy them. */
export async function writePdf(title: string, pages: Iterable<PaperPage>): Promise<Buffer> {
  const pdf = new PDFDocument({ title });
  for (const { width, height, paint } of pages) {
    // The library gives it the type of a browser's context, though it is one of its own.
    const context = pdf.beginPage(width / twipsPerPoint, height / twipsPerPoint) as unknown as SKRSContext2D;
    context.scale(1 / twipsPerPoint, 1 / twipsPerPoint);
    paint(context);
    pdf.endPage();
    // A thousand pages take a while, and the others go on working.
    await nextTurn();
  }
  return pdf.close();
}
