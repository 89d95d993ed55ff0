import { Ruler } from '../shared/fonts';
import type { StyledText } from '../shared/styled-text';

/** In twips. */
export const textStyle = { size: 230, lineHeight: 360, baseline: 255, colour: '#1f2328' };

export const fontName = 'DejaVu Serif Condensed';

/** One pixel of these fonts is one twip, so that measures hold at every zoom. */
export const fonts = {
  regular: `${textStyle.size}px "DejaVuSerifCondensed", "DejaVuSans"`,
  bold: `${textStyle.size}px "DejaVuSerifCondensed-Bold", "DejaVuSans-Bold"`,
};

const rulers = { regular: new Ruler(fonts.regular), bold: new Ruler(fonts.bold) };

export function measureText(text: StyledText): number {
  let width = 0;
  for (const run of text.runs) width += rulers[run.isBold ? 'bold' : 'regular'].measure(run.text);
  return width;
}
