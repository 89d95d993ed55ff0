/*
 * Draws the waiting sign as inline SVG: a box, its shadow and a sheet of paper. The markup is put
 * together once, when the module loads, and `spinnerimg` writes the same string into each new
 * element. Apart from the white underlays, the shapes carry ids but no colours, which are left to
 * styles.
 */
import type { BuildWidget } from '../builder';
import { docTypeOf } from './icons';

/**
 * The corner lists must stand above `drawing`, which reads them while the module loads; the
 * functions below it are hoisted. The two inner halves meet at x = 149.
 */
const innerLeft = '79,82 149,52 149,112';
const innerRight = '149,52 219,82 149,112';
const frontLeft = '79,82 149,112 149,162 79,132';
const frontRight = '149,112 219,82 219,132 149,162';
/**
 * The sheet reaches down to y = 104, but at its sides, x = 121 and x = 177, the clip path ends
 * near y = 100, so the lower corners already lie behind the box's front rim.
 */
const paper = '121,24 162,24 177,39 177,104 121,104';
const fold = '162,24 162,39 177,39';

/** An open box into which a sheet of paper sinks. The sheet's colours are translucent, so white lies under them. */
const drawing = `
<svg viewBox="0 0 298 192" width="298" height="192" aria-hidden="true">
  <defs>
    ${gradient('shadow-bottom', 0, 0, 0, 1)}
    ${gradient('shadow-top', 0, 0, 1, 0)}
    ${gradient('paper', 0, 0, 0, 1)}
    ${gradient('paper-fold', 0, 1, 1, 0)}
    ${gradient('inner-left', 0, 0, 1, 1)}
    <clipPath id="spinner-opening"><path d="M0 0H298V48L149 112 0 48z"/></clipPath>
  </defs>
  <g id="spinner-box-g">
    <g id="spinner-shadow-g">
      <polygon id="spinner-shadow-bottom" points="49,138 149,95 249,138 149,181"/>
      <polygon id="spinner-shadow-top" points="65,136 149,100 233,136 149,172"/>
    </g>
    <polygon id="spinner-box-back" points="79,82 149,52 219,82 149,112"/>
    ${solid('inner-right', innerRight)}
    ${solid('inner-left', innerLeft)}
    <polygon id="spinner-box-f-left" points="${frontLeft}"/>
    ${solid('box-f-right', frontRight)}
    <path id="spinner-handle" d="M172 125.5 196 115.2"/>
  </g>
  <g clip-path="url(#spinner-opening)">
    <g id="spinner-paper-g">
      ${solid('paper', paper)}
      ${solid('paper-fold', fold)}
    </g>
  </g>
</svg>`;

function solid(name: string, points: string): string {
  return (
    `<polygon id="spinner-${name}-bg" fill="#ffffff" points="${points}"/>` +
    `<polygon id="spinner-${name}" points="${points}"/>`
  );
}

/**
 * Coordinates run from 0 to 1 across the filled shape, so 0, 0, 0, 1 goes from top to bottom.
 */
function gradient(name: string, x1: number, y1: number, x2: number, y2: number): string {
  return (
    `<linearGradient id="spinner-${name}-linearGradient" x1="${x1}" y1="${y1}" x2="${x2}" y2="${y2}">` +
    `<stop offset="0"/><stop offset="1"/></linearGradient>`
  );
}

/** Tells that something goes on, in the colour of the kind of document. */
export const spinnerimg: BuildWidget = (parent, { id }, builder) => {
  const element = builder.append(parent, 'div', `spinner-img ${docTypeOf(builder.map)}-doctype`);
  if (id) element.id = id;
  element.innerHTML = drawing;
  return false;
};
