// What the drawings of our own are made of: markup for a square of 24 units, drawn like the icon set we use.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

const iconSet = join(import.meta.dirname, '../../node_modules/lucide-static/icons');

export const strokeWidth = 1.75;

export const line = (path: string): string => `<path d="${path}"/>`;

/** What only gives context, so that the part the command changes stands out. */
export const faint = (path: string): string => `<path opacity=".45" d="${path}"/>`;

export const solid = (path: string): string => `<path fill="currentColor" stroke="none" d="${path}"/>`;

/** What a command acts on. */
export const chosen = (path: string): string => `<path fill="currentColor" fill-opacity=".3" d="${path}"/>`;

export const turn = (drawing: string, degrees: number): string =>
  `<g transform="rotate(${degrees} 12 12)">${drawing}</g>`;

export const mirror = (drawing: string): string => `<g transform="matrix(-1 0 0 1 24 0)">${drawing}</g>`;

/** A drawing of the icon set. Made smaller, it keeps its stroke. */
export function glyph(name: string, x = 0, y = 0, scale = 1): string {
  const file = readFileSync(join(iconSet, `${name}.svg`), 'utf8');
  const content = file.slice(file.indexOf('>', file.indexOf('<svg')) + 1, file.indexOf('</svg>'));
  const shapes = content.replace(/\s*\n\s*/g, '').replaceAll(' />', '/>');
  return scale === 1 && !x && !y ? shapes : place(shapes, x, y, scale);
}

function place(shapes: string, x: number, y: number, scale: number): string {
  const width = +(strokeWidth / scale).toFixed(2);
  return `<g transform="translate(${x} ${y}) scale(${scale})" stroke-width="${width}">${shapes}</g>`;
}

/** Characters of 6 units height: their width and their path. */
const characters: Record<string, [width: number, path: string]> = {
  '0': [4, 'M2 0a2 2 0 0 1 2 2v2a2 2 0 0 1-4 0V2a2 2 0 0 1 2-2z'],
  '1': [2, 'M0 1.4 2 0v6'],
  '2': [4, 'M.1 1.5A2 1.7 0 0 1 4 1.8C4 3.4 0 4.4 0 6h4'],
  '3': [4, 'M.2 0H4L1.9 2.4A1.8 1.8 0 1 1 0 5'],
  '5': [4, 'M3.8 0H.6L.3 2.8a2 1.8 0 1 1-.3 2.4'],
  '.': [0, 'M0 6h.01'],
  ',': [0.6, 'M.6 5.6 0 7.2'],
  A: [4, 'M0 6 2 0l2 6M.8 4h2.4'],
  B: [3.6, 'M0 0h1.9a1.5 1.5 0 0 1 0 3H0zM0 3h2.1a1.5 1.5 0 0 1 0 3H0z'],
  C: [4, 'M4 1.3A2 2 0 0 0 0 2v2a2 2 0 0 0 4 .7'],
  D: [4, 'M0 0v6h1.2a2.8 3 0 0 0 0-6z'],
  E: [3.4, 'M3.4 0H0v6h3.4M0 3h2.8'],
  F: [3.4, 'M3.4 0H0v6M0 3h2.8'],
  G: [4, 'M4 1.3A2 2 0 0 0 0 2v2a2 2 0 0 0 4 0V3.4H2.4'],
  L: [3.2, 'M0 0v6h3.2'],
  N: [3.8, 'M0 6V0l3.8 6V0'],
  O: [4, 'M2 0a2 2 0 0 1 2 2v2a2 2 0 0 1-4 0V2a2 2 0 0 1 2-2z'],
  P: [3.6, 'M0 6V0h1.9a1.7 1.7 0 0 1 0 3.4H0'],
  R: [3.6, 'M0 6V0h1.9a1.7 1.7 0 0 1 0 3.4H0M1.9 3.4 3.6 6'],
  S: [3.6, 'M3.4 1A1.7 1.5 0 1 0 1.8 3a1.7 1.5 0 1 1-1.7 2'],
  T: [4, 'M0 0h4M2 0v6'],
  U: [3.8, 'M0 0v4.1a1.9 1.9 0 0 0 3.8 0V0'],
  V: [4, 'M0 0l2 6 2-6'],
  X: [3.8, 'M0 0l3.8 6M3.8 0 0 6'],
};

/** Writes `text` with its middle at `x`, from `top` to `bottom`. */
export function write(text: string, x: number, top: number, bottom: number): string {
  const gap = 2;
  const scale = (bottom - top) / 6;
  let width = -gap;
  let shapes = '';
  for (const character of text) {
    const [characterWidth, path] = characters[character]!;
    shapes += `<path transform="translate(${+(width + gap).toFixed(2)} 0)" d="${path}"/>`;
    width += gap + characterWidth;
  }
  return place(shapes, +(x - (width * scale) / 2).toFixed(2), top, +scale.toFixed(2));
}

/** Numbers in the names of icons have two digits. */
export const twoDigits = (number: number): string => String(number).padStart(2, '0');
