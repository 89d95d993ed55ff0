// The drawings of what can be inserted or chosen by its form. Their names are those of the pickers' entries.
import { faint, glyph, line, mirror, turn, twoDigits } from './pen';

/**
 * An ellipse as path data, starting at its left end. It takes two half arcs, since an arc that
 * ends where it starts is not drawn. round(12, 12, 9) goes from (3, 12) by 18 to the right and
 * back by 18. Without `ry` it is a circle.
 */
const round = (x: number, y: number, rx: number, ry = rx): string =>
  `M${x - rx} ${y}a${rx} ${ry} 0 1 0 ${2 * rx} 0a${rx} ${ry} 0 1 0-${2 * rx} 0z`;

/** A star whose inner corners lie at `inner` of its radius. */
function star(points: number, inner: number, radius = 9.5): string {
  // Outer and inner corners alternate, so there are two for each point: star(4, 0.4) has 8, which
  // lie 45 degrees apart.
  const corners = Array.from({ length: 2 * points }, (_, index) => {
    const angle = (index / points) * Math.PI;
    const distance = index % 2 ? radius * inner : radius;
    // Sine for x and minus cosine for y measure the angle clockwise from the top, so corner 0 is a
    // tip at (12, 2.5). For star(4, 0.4) corner 1 lies 9.5 * 0.4 = 3.8 from the centre, at (14.69,
    // 9.31).
    const x = 12 + distance * Math.sin(angle);
    const y = 12 - distance * Math.cos(angle);
    // The unary plus drops trailing zeros after rounding, so 12.00 is written as 12.
    return `${+x.toFixed(2)} ${+y.toFixed(2)}`;
  });
  return `M${corners.join('L')}z`;
}

/**
 * Symmetrical about y 12, so that mirroring and turning by 90 or -90 degrees give the other three
 * directions. A change here shows in four entries.
 */
const rightArrow = line('M3 9h10V5l8 7-8 7v-4H3z');
const bentArrow = line('M4 20v-8a4 4 0 0 1 4-4h6V4l7 6-7 6v-4H9v8z');
const twoWayArrow = line('M2 12l5-5v3h10V7l5 5-5 5v-3H7v3z');
/**
 * A box from x 3 to 12 with an arrow out of its right side, ending at (21, 12). Like `rightArrow`
 * it serves all four directions.
 */
const arrowCallout = line('M3 5h9v5h4V7l5 5-5 5v-3h-4v5H3z');
const twoWayCallout = line('M8 6h8v4h2V8l4 4-4 4v-2h-2v4H8v-4H6v2l-4-4 4-4v2h2z');
/**
 * A left brace between x 4 and 10, as path data. Its counterpart is its mirror image between 14
 * and 20; standing alone, either one is shifted by 5 units so that its middle comes to x 12.
 */
const brace = 'M10 3C7 3 7 5 7 8s-1 4-3 4c2 0 3 1 3 4s0 5 3 5';
const rectangle = 'M3 6h18v12H3z';
/**
 * The lying scroll is mirrored first and turned after: the corner at (7, 6) goes to (17, 6) and
 * then to (18, 17).
 */
const scroll = line(
  'M7 6v13a2 2 0 0 1-4 0v-2h4M5 21h10a2 2 0 0 0 2-2V6M7 6a2 2 0 0 1 2-2h10a2 2 0 0 1 0 4h-2',
);

/**
 * The keys are the ends of the pickers' names; `shapes` puts `basicshapes_` before them. Where a
 * path joins on to `round`, the numbers have to agree: the top of `can` spans 12 - 7 to 12 + 7, so
 * its sides stand at x 5 and 19.
 */
const basic: Record<string, string> = {
  rectangle: line(rectangle),
  'round-rectangle': line('M6 6h12a3 3 0 0 1 3 3v6a3 3 0 0 1-3 3H6a3 3 0 0 1-3-3V9a3 3 0 0 1 3-3z'),
  quadrat: line('M4 4h16v16H4z'),
  'round-quadrat': line('M8 4h8a4 4 0 0 1 4 4v8a4 4 0 0 1-4 4H8a4 4 0 0 1-4-4V8a4 4 0 0 1 4-4z'),
  circle: line(round(12, 12, 9)),
  ellipse: line(round(12, 12, 10, 6.5)),
  'circle-pie': line('M12 12V3a9 9 0 1 0 9 9z'),
  'isosceles-triangle': line('M12 4l9 16H3z'),
  'right-triangle': line('M4 4v16h16z'),
  trapezoid: line('M7 6h10l4 12H3z'),
  diamond: line('M12 3l9 9-9 9-9-9z'),
  parallelogram: line('M8 6h13l-5 12H3z'),
  pentagon: line('M12 3l9 6.8-3.4 10.7H6.4L3 9.8z'),
  hexagon: line('M7.5 4.5h9L21 12l-4.5 7.5h-9L3 12z'),
  octagon: line('M8.3 3h7.4L21 8.3v7.4L15.7 21H8.3L3 15.7V8.3z'),
  cross: line('M9 3h6v6h6v6h-6v6H9v-6H3V9h6z'),
  ring: line(round(12, 12, 9) + round(12, 12, 4)),
  'block-arc': line('M3 17a9 9 0 0 1 18 0h-5a4 4 0 0 0-8 0z'),
  can: line(`${round(12, 6, 7, 3)}M5 6v12c0 4 14 4 14 0V6`),
  cube: line('M3 8h13v13H3zM3 8l5-5h13v13l-5 5M16 8l5-5'),
  paper: line('M4 4h16v11l-5 5H4zM20 15h-5v5'),
  frame: line('M3 4h18v16H3zM7.5 8.5h9v7h-9z'),
};

/**
 * `smiley` must stay, since `shapes` also uses it under the bare name `symbolshapes`, where the
 * `!` would hide that it is gone.
 */
const symbols: Record<string, string> = {
  smiley: glyph('smile'),
  sun: glyph('sun'),
  moon: glyph('moon'),
  lightning: glyph('zap'),
  heart: glyph('heart'),
  flower: glyph('flower'),
  cloud: glyph('cloud'),
  forbidden: glyph('ban'),
  puzzle: glyph('puzzle'),
  'bracket-pair': line('M8 4a3 3 0 0 0-3 3v10a3 3 0 0 0 3 3M16 4a3 3 0 0 1 3 3v10a3 3 0 0 1-3 3'),
  'left-bracket': line('M15 3a5 5 0 0 0-5 5v8a5 5 0 0 0 5 5'),
  'right-bracket': line('M9 3a5 5 0 0 1 5 5v8a5 5 0 0 1-5 5'),
  'brace-pair': line(brace) + mirror(line(brace)),
  'left-brace': `<g transform="translate(5 0)">${line(brace)}</g>`,
  'right-brace': `<g transform="translate(-5 0)">${mirror(line(brace))}</g>`,
  'quad-bevel': line('M3 3h18v18H3zM8 8h8v8H8zM3 3l5 5M21 3l-5 5M3 21l5-5M21 21l-5-5'),
  'octagon-bevel': line(
    'M8.3 3h7.4L21 8.3v7.4L15.7 21H8.3L3 15.7V8.3zM10 7.5h4l2.5 2.5v4L14 16.5h-4L7.5 14v-4z',
  ),
  'diamond-bevel': line('M12 2l10 10-10 10L2 12zM12 7.5l4.5 4.5-4.5 4.5L7.5 12z'),
};

/**
 * Turning is clockwise, so 90 points a right arrow down and -90 points it up.
 */
const arrows: Record<string, string> = {
  'left-arrow': mirror(rightArrow),
  'right-arrow': rightArrow,
  'up-arrow': turn(rightArrow, -90),
  'down-arrow': turn(rightArrow, 90),
  'left-right-arrow': twoWayArrow,
  'up-down-arrow': turn(twoWayArrow, 90),
  'up-right-arrow': line('M3 16h9V8H9l5-5 5 5h-3v12H3z'),
  'up-right-down-arrow': line('M10 2l4 4h-2v4h5V8l5 4-5 4v-2h-5v4h2l-4 4-4-4h2V6H6z'),
  'quad-arrow': line(
    'M12 2l3.5 3.5h-2v5h5v-2L22 12l-3.5 3.5v-2h-5v5h2L12 22l-3.5-3.5h2v-5h-5v2L2 12l3.5-3.5v2h5v-5h-2z',
  ),
  'corner-right-arrow': bentArrow,
  'split-arrow': line('M3 10h5l4.5-4.5-2-2H18V11l-2-2-3 3 3 3 2-2v7.5h-7.5l2-2L8 14H3z'),
  'striped-right-arrow': line('M3 9v6M6 9v6M9 9h5V5l7 7-7 7v-4H9z'),
  'notched-right-arrow': line('M3 9h10V5l8 7-8 7v-4H3l3-3z'),
  'pentagon-right': line('M3 6h12l6 6-6 6H3z'),
  chevron: line('M3 6h12l6 6-6 6H3l5-6z'),
  'right-arrow-callout': arrowCallout,
  'left-arrow-callout': mirror(arrowCallout),
  'up-arrow-callout': turn(arrowCallout, -90),
  'down-arrow-callout': turn(arrowCallout, 90),
  'left-right-arrow-callout': twoWayCallout,
  'up-down-arrow-callout': turn(twoWayCallout, 90),
  'up-right-arrow-callout': line('M3 10h4V7H5l4-5 4 5h-2v3h4v3h3v-2l4 4-4 4v-2h-3v3H3z'),
  'quad-arrow-callout': line(
    'M8 8h3V5H9l3-3 3 3h-2v3h3v3h3V9l3 3-3 3v-2h-3v3h-3v3h2l-3 3-3-3h2v-3H8v-3H5v2l-3-3 3-3v2h3z',
  ),
  'circular-arrow': line('M3 15a9 9 0 0 1 17-4h2l-4 6-5-6h2.5A5 5 0 0 0 7.5 15z'),
  'split-round-arrow': line(
    'M3 10h5c4 0 5-1 5-4V5h-3l5-4 5 4h-3v2c0 3-2 5-4 5 2 0 4 2 4 5v2h3l-5 4-5-4h3v-1c0-3-1-4-5-4H3z',
  ),
  's-sharped-arrow': line('M3 21c0-7 9-6 9-12H9l5-6 7 6h-4c0 9-8 7-8 12z'),
};

/**
 * The inner share grows with the number of points, from 0.4 for four to 0.84 for sixteen, which
 * keeps many points from becoming needles. `signet` has twelve points like `star12`, but notches
 * of 10 * 0.12 = 1.2 units instead of 9.5 * 0.24 = 2.28.
 */
const stars: Record<string, string> = {
  bang: line(
    'M12 7l3-5 .5 5L20 5l-2 4.5 4 1.5-4 2 3 5-5-1.5-1 5.5-3-4-3.5 4-.5-5L3 18l2.5-4.5L2 12l4-2L3 5.5 9 8z',
  ),
  star4: line(star(4, 0.4)),
  star5: glyph('star'),
  star6: line(star(6, 0.58)),
  star8: line(star(8, 0.7)),
  star12: line(star(12, 0.76)),
  star24: line(star(16, 0.84)),
  'concave-star6': line('M12 2q1.5 5 8.5 5-3.5 5 0 10-7 0-8.5 5-1.5-5-8.5-5 3.5-5 0-10 7 0 8.5-5z'),
  'vertical-scroll': scroll,
  'horizontal-scroll': turn(mirror(scroll), 90),
  signet: line(star(12, 0.88, 10)),
  doorplate: line('M6 5h12a3 3 0 0 0 3 3v8a3 3 0 0 0-3 3H6a3 3 0 0 0-3-3V8a3 3 0 0 0 3-3z'),
};

/**
 * The cloud is moved up by 3 units to make room for the two dots below it, at y 19 and 22.
 */
const callouts: Record<string, string> = {
  'rectangular-callout': line('M3 4h18v12h-9l-5 5v-5H3z'),
  'round-rectangular-callout': glyph('message-square'),
  'round-callout': line(
    'M7 20.5l.5-4.2C4.8 15 3 12.8 3 10.5 3 6.4 7 3 12 3s9 3.4 9 7.5-4 7.5-9 7.5c-.7 0-1.3 0-1.9-.2z',
  ),
  'cloud-callout': glyph('cloud', 0, -3) + line('M8 19h.5M4.5 22h.01'),
  'line-callout-1': line('M9 4h12v9H9zM9 8l-6 12'),
  'line-callout-2': line('M10 4h11v9H10zM10 8H6L3 20'),
  'line-callout-3': line('M11 4h10v9H11zM11 8H7v7H3v5'),
};

/**
 * `direct-access-storage` is an upright cylinder turned by 90 degrees, which brings its round top
 * from (12, 6) to (18, 12), on the right. `connector` also occurs among the connectors; the
 * prefixes keep the two apart.
 */
const flowchart: Record<string, string> = {
  process: line(rectangle),
  'alternate-process': line(
    'M5.5 6h13A2.5 2.5 0 0 1 21 8.5v7a2.5 2.5 0 0 1-2.5 2.5h-13A2.5 2.5 0 0 1 3 15.5v-7A2.5 2.5 0 0 1 5.5 6z',
  ),
  decision: line('M12 5l10 7-10 7-10-7z'),
  data: line('M7 6h14l-4 12H3z'),
  'predefined-process': line(`${rectangle}M6.5 6v12M17.5 6v12`),
  'internal-storage': line('M4 4h16v16H4zM8 4v16M4 8h16'),
  document: line('M3 5h18v12c-5-3-9 4-18 1.5z'),
  multidocument: line('M3 9h14v9c-4-2.5-7 3.5-14 1.5zM5.5 9V6h14v10H17M8 6V3h14v10h-2.5'),
  terminator: line('M8 7h8a5 5 0 0 1 0 10H8A5 5 0 0 1 8 7z'),
  preparation: line('M7 6h10l5 6-5 6H7l-5-6z'),
  'manual-input': line('M3 10l18-5v14H3z'),
  'manual-operation': line('M3 6h18l-4 12H7z'),
  connector: line(round(12, 12, 7)),
  'off-page-connector': line('M5 4h14v10l-7 6-7-6z'),
  card: line('M8 5h13v14H3V10z'),
  'punched-tape': line('M3 6c3 3 6 3 9 1s6-2 9 1v10c-3-3-6-3-9-1s-6 2-9-1z'),
  'summing-junction': line(`${round(12, 12, 9)}M5.6 5.6l12.8 12.8M18.4 5.6 5.6 18.4`),
  or: line(`${round(12, 12, 9)}M12 3v18M3 12h18`),
  collate: line('M5 3h14L5 21h14z'),
  sort: line('M12 2l8 10-8 10-8-10zM4 12h16'),
  extract: line('M12 5l9 14H3z'),
  merge: line('M3 5h18l-9 14z'),
  'stored-data': line('M7 5h14c-3 3-3 11 0 14H7c-5-3-5-11 0-14z'),
  delay: line('M4 5h9a7 7 0 0 1 0 14H4z'),
  'sequential-access': line('M12 21a9 9 0 1 1 6.5-2.8H21V21z'),
  'magnetic-disk': line(`${round(12, 6, 9, 3)}M3 6v12c0 4 18 4 18 0V6`),
  'direct-access-storage': turn(line(`${round(12, 6, 7, 3)}M5 6v13c0 3.5 14 3.5 14 0V6`), 90),
  display: line('M8 5h9c5 3 5 11 0 14H8l-6-7z'),
};

/**
 * The elbow, the curve and the bent line all run from (4, 5) to (20, 19) and are level at both
 * ends, so the same arrowheads fit all three.
 */
const elbow = 'M4 5h8v14h8';
const curve = 'M4 5c13 0 3 14 16 14';
const bent = 'M4 5h4l8 14h4';
/**
 * A diagonal, which the shared arrowheads would not fit; its entries bring their own.
 */
const straight = 'M4 20 20 4';
const arrowHead = 'M17 16l3 3-3 3';
/**
 * Adds a second tip at (4, 5), where the lines start, to the one at (20, 19), where they end.
 */
const arrowHeads = `${arrowHead}M7 2 4 5l3 3`;

const connectors: Record<string, string> = {
  connector: line(elbow),
  connectorarrows: line(elbow + arrowHeads),
  connectorarrowend: line(elbow + arrowHead),
  connectorline: line(straight),
  connectorlinearrowend: line(`${straight}M14 4h6v6`),
  connectorlinearrows: line(`${straight}M14 4h6v6M10 20H4v-6`),
  connectorcurve: line(curve),
  connectorcurvearrowend: line(curve + arrowHead),
  connectorcurvearrows: line(curve + arrowHeads),
  connectorlines: line(bent),
  connectorlinesarrowend: line(bent + arrowHead),
};

/** The outlines into which letters are bent. */
const letterForms: Record<string, string> = {
  'plain-text': 'M3 7h18v10H3z',
  wave: 'M3 7c6-4 12 4 18 0v10c-6 4-12-4-18 0z',
  inflate: 'M3 9c6-5 12-5 18 0v6c-6 5-12 5-18 0z',
  stop: 'M3 9l5-4h8l5 4v6l-5 4H8l-5-4z',
  'curve-up': 'M3 14C9 14 15 11 21 4v10c-6 5-12 6-18 6z',
  'curve-down': 'M3 4c6 7 12 10 18 10v6c-6 0-12-1-18-6z',
  'triangle-up': 'M3 11l9-7 9 7v8H3z',
  'triangle-down': 'M3 5h18v8l-9 7-9-7z',
  'fade-right': 'M3 5l18 4v6L3 19z',
  'fade-left': 'M21 5 3 9v6l18 4z',
  'fade-up': 'M8 6h8l5 12H3z',
  'fade-down': 'M3 6h18l-5 12H8z',
  'slant-up': 'M3 12l18-8v8L3 20z',
  'slant-down': 'M3 4l18 8v8L3 12z',
  'fade-up-and-right': 'M3 8l18-4v6L3 20z',
  'fade-up-and-left': 'M21 8 3 4v6l18 10z',
  'chevron-up': 'M3 12l9-8 9 8v8l-9-8-9 8z',
  'chevron-down': 'M3 4l9 8 9-8v8l-9 8-9-8z',
  'arch-up-curve': 'M3 17a9 9 0 0 1 18 0',
  'arch-down-curve': 'M3 7a9 9 0 0 0 18 0',
  'arch-left-curve': 'M17 3a9 9 0 0 0 0 18',
  'arch-right-curve': 'M7 3a9 9 0 0 1 0 18',
  'circle-curve': round(12, 12, 9),
  'open-circle-curve': 'M3.5 9a9 9 0 0 1 17 0M3.5 15a9 9 0 0 0 17 0M3 12h18',
  'arch-up-pour': 'M3 17a9 9 0 0 1 18 0h-5a4 4 0 0 0-8 0z',
  'arch-down-pour': 'M3 7a9 9 0 0 0 18 0h-5a4 4 0 0 1-8 0z',
  'arch-right-pour': 'M7 3a9 9 0 0 1 0 18v-5a4 4 0 0 0 0-8z',
  'circle-pour': round(12, 12, 9) + round(12, 12, 4),
  'open-circle-pour': 'M3 10a9 9 0 0 1 18 0h-5a4 4 0 0 0-8 0zM3 14a9 9 0 0 0 18 0h-5a4 4 0 0 1-8 0z',
};

/** Which lines of a cell range each border preset draws, and the button behind the presets. */
const left = 'M4 4v16';
const right = 'M20 4v16';
const top = 'M4 4h16';
const bottom = 'M4 20h16';
const across = 'M4 12h16';
const down = 'M12 4v16';
/**
 * Sides can be joined in any combination because each starts with its own M.
 */
const outer = left + right + top + bottom;
/**
 * The position gives the name: the first becomes `frame01` and `fr01`, the tenth `frame10` and
 * `fr010`. An entry put in between would rename all that follow. The full grid is drawn faintly
 * behind each, so that the lines a preset leaves out can still be seen.
 */
const borderPresets = [
  '',
  left,
  right,
  left + right,
  top,
  bottom,
  top + bottom,
  outer,
  top + bottom + across,
  outer + across,
  outer + down,
  outer + across + down,
].map((lines) => faint(outer + across + down) + line(lines));

/**
 * Gives pairs and not an object, so that `shapes` can spread several groups into one list: `can`
 * under `basicshapes_` becomes `basicshapes_can`.
 */
function prefixed(prefix: string, drawings: Record<string, string>): [string, string][] {
  return Object.entries(drawings).map(([name, drawing]) => [prefix + name, drawing]);
}

/**
 * With equal names the later pair wins, so the prefixes must keep the groups apart. The presets
 * fill `frame01` to `frame12`, and `frame13` is written by hand after them; a thirteenth preset
 * would be replaced by it.
 */
export const shapes: Record<string, string> = Object.fromEntries([
  ...prefixed('basicshapes_', basic),
  ...prefixed('symbolshapes_', symbols),
  ['symbolshapes', symbols.smiley!],
  ...prefixed('arrowshapes_', arrows),
  ...prefixed('starshapes_', stars),
  ...prefixed('calloutshapes_', callouts),
  ...prefixed('flowchartshapes_flowchart-', flowchart),
  ...prefixed('connectors_', connectors),
  ...borderPresets.map((drawing, index) => [`frame${twoDigits(index + 1)}`, drawing] as const),
  ['frame13', glyph('ellipsis')],
]);

/** These are only shown as images. */
export const imageShapes: Record<string, string> = Object.fromEntries([
  ...Object.entries(letterForms).map(
    ([name, path]) => [`lc_fontworkshapetype.fontwork-${name}`, line(path)] as const,
  ),
  ...borderPresets.map((drawing, index) => [`fr0${index + 1}`, drawing] as const),
]);
