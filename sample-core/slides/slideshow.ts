import { createCanvas, SvgExportFlag } from '@napi-rs/canvas';
import { escapeMarkup } from '../protocol/html';
import type { Size } from '../shared/rectangle';
import type { Slide } from './presentation';
import { drawSlide } from './slide-painter';
import { player, styles } from './slideshow-player';

/**
 * A file that plays by itself. Each slide is an image in it, and nothing in an image can run or load anything. The player
 * gives them their pictures: a browser that read all of a long talk at once would show a black screen meanwhile.
 */
export function writeSlideshow(title: string, slides: readonly Slide[], size: Size): Buffer {
  const { width, height } = size;
  const images = slides.map((slide) => {
    const drawing = Buffer.from(drawSvg(slide, size)).toString('base64');
    return `<image width="${width}" height="${height}" display="none" data-picture="data:image/svg+xml;base64,${drawing}"/>`;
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
