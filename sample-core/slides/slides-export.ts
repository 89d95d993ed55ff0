import { entryOf } from '../shared/checks';
import { createCanvas, PDFDocument, type SKRSContext2D, SvgExportFlag } from '@napi-rs/canvas';
import { escapeMarkup } from '../protocol/html';
import type { Size, Slide } from './presentation';
import { drawSlide } from './slide-painter';
import { player, styles } from './slideshow-player';

interface ExportedSlides {
  title: string;
  slides: readonly Slide[];
  size: Size;
}

/** Slides as a file of another format; undefined for those that we can't write. */
export function exportSlides(exported: ExportedSlides, format: string): Buffer | undefined {
  return entryOf(writers, format)?.(exported);
}

const writers: Record<string, (exported: ExportedSlides) => Buffer> = { pdf: writePdf, svg: writeSlideshow };

function writePdf({ title, slides, size }: ExportedSlides): Buffer {
  const pdf = new PDFDocument({ title });
  for (const slide of slides) {
    // A point is 20 twips. The context is declared as a browser's one, which it is not.
    const context = pdf.beginPage(size.width / 20, size.height / 20) as unknown as SKRSContext2D;
    context.scale(1 / 20, 1 / 20);
    drawSlide(context, slide, { size });
    pdf.endPage();
  }
  return pdf.close();
}

/** A file that plays by itself. Each slide is an image in it, and nothing in an image can run or load anything. */
function writeSlideshow({ title, slides, size }: ExportedSlides): Buffer {
  const { width, height } = size;
  const images = slides.map((slide) => {
    const drawing = Buffer.from(drawSvg(slide, size)).toString('base64');
    return `<image width="${width}" height="${height}" display="none" href="data:image/svg+xml;base64,${drawing}"/>`;
  });
  return Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}">
<title>${escapeMarkup(title)}</title>
<style>${styles}</style>
${images.join('\n')}
<script>${player}</script>
</svg>
`);
}

function drawSvg(slide: Slide, size: Size): Buffer {
  const canvas = createCanvas(size.width, size.height, SvgExportFlag.ConvertTextToPaths);
  drawSlide(canvas.getContext('2d'), slide, { size });
  return canvas.getContent();
}
