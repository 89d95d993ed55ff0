// The sets of small signs with which a spreadsheet marks its cells, in the order of their numbers. Unlike all other
// icons they have colours of their own.
import { turn } from './pen';

const good = '#2b7a4b';
const fair = '#d28a00';
const poor = '#b3261e';
const grey = '#6b7684';
const pink = '#dd918b';
const dark = '#1d2530';
const empty = '#d5dae1';

const fill = (colour: string, path: string): string => `<path fill="${colour}" stroke="none" d="${path}"/>`;
const white = (path: string): string => `<path stroke="#fff" d="${path}"/>`;

/**
 * Points up at 0 and turns clockwise: 45 is up to the right, 90 right, 180 down.
 */
const arrow = (colour: string, degrees: number): string =>
  turn(fill(colour, 'M12 3l9 9h-5v9H8v-9H3z'), degrees);
const discPath = 'M12 3a9 9 0 1 1 0 18 9 9 0 0 1 0-18z';
const disc = (colour: string): string => fill(colour, discPath);
const flag = (colour: string): string => fill(colour, 'M6 3l14 5-12 6v7H6z');
const light = (colour: string): string =>
  fill(dark, 'M3 3h18v18H3z') + fill(colour, 'M12 5a7 7 0 1 1 0 14 7 7 0 0 1 0-14z');
const diamond = (colour: string): string => fill(colour, 'M12 2l10 10-10 10L2 12z');
const triangle = (colour: string): string => fill(colour, 'M12 3l10 18H2z');
const dash = fill(fair, 'M3 9h18v6H3z');

/**
 * Bare strokes, as they serve twice: white on a disc, and thicker in a colour of their own.
 */
const tick = 'M7.5 12.5l3 3 6-7';
const mark = 'M12 7v6M12 16.5h.01';
const crossed = 'M8.5 8.5l7 7M15.5 8.5l-7 7';

/**
 * `mouth` is path data starting with M, since it continues the path of the eyes.
 */
const face = (colour: string, mouth: string): string =>
  disc(colour) + white(`M8.5 9.5h.01M15.5 9.5h.01${mouth}`);
const faces = (happy: string, calm: string, sad: string): string[] => [
  face(happy, 'M8 14q4 4 8 0'),
  face(calm, 'M8 15h8'),
  face(sad, 'M8 16.5q4-4 8 0'),
];

const starPath = 'M12 2l3 6.5 7 .9-5.2 4.9L18.2 21 12 17.6 5.8 21l1.4-6.7L2 9.4l7-.9z';
/**
 * The left half of `starPath` with the same corners, closed down the middle at x 12. Both must
 * change together, or the half no longer fits the empty star behind it.
 */
const halfStarPath = 'M12 2v15.6L5.8 21l1.4-6.7L2 9.4l7-.9z';
/**
 * The index is the number of quarters filled, clockwise from the top: the sector at 1 ends at (21,
 * 12), the one at 3 at (3, 12).
 */
const quarters = [
  '',
  'M12 12V3a9 9 0 0 1 9 9z',
  'M12 3a9 9 0 0 1 0 18z',
  'M12 12V3a9 9 0 1 1-9 9z',
  discPath,
];
/**
 * `count` must be a whole number from 0 to 4; beyond that the `!` hides an undefined path.
 */
const pie = (count: number): string => disc(empty) + fill(dark, quarters[count]!);
/**
 * Each bar is 5 units higher than the one before: bar 0 runs from y 17 to 21, bar 3 from 2 to 21.
 * With a count of 2, bars 0 and 1 are dark.
 */
const bars = (count: number): string =>
  [0, 1, 2, 3]
    .map((bar) => fill(bar < count ? dark : empty, `M${2 + bar * 5} ${17 - bar * 5}h4V21H${2 + bar * 5}z`))
    .join('');
/**
 * Filled from left to right, the lower row before the upper one.
 */
const boxes = (count: number): string =>
  ['M3 13h8v8H3z', 'M13 13h8v8h-8z', 'M3 3h8v8H3z', 'M13 3h8v8h-8z']
    .map((box, index) => fill(index < count ? dark : empty, box))
    .join('');

/**
 * The position in this list is the number of the set, so a new set in the middle would renumber
 * those after it. Counted from 0, sets 0 to 11 have three signs, 12 to 16 four and 17 to 21 five.
 */
export const iconSets: string[][] = [
  [arrow(good, 0), arrow(fair, 90), arrow(poor, 180)],
  [arrow(grey, 0), arrow(grey, 90), arrow(grey, 180)],
  [flag(good), flag(fair), flag(poor)],
  [disc(good), disc(fair), disc(poor)],
  [light(good), light(fair), light(poor)],
  [disc(good), triangle(fair), diamond(poor)],
  [disc(good) + white(tick), disc(fair) + white(mark), disc(poor) + white(crossed)],
  [
    `<path stroke="${good}" stroke-width="3" d="${tick}"/>`,
    `<path stroke="${fair}" stroke-width="3" d="${mark}"/>`,
    `<path stroke="${poor}" stroke-width="3" d="${crossed}"/>`,
  ],
  faces(good, fair, poor),
  faces(grey, grey, grey),
  [fill(fair, starPath), fill(empty, starPath) + fill(fair, halfStarPath), fill(empty, starPath)],
  [triangle(good), dash, turn(triangle(poor), 180)],
  [arrow(good, 0), arrow(fair, 45), arrow(fair, 135), arrow(poor, 180)],
  [arrow(grey, 0), arrow(grey, 45), arrow(grey, 135), arrow(grey, 180)],
  [disc(poor), disc(pink), disc(grey), disc(dark)],
  [bars(4), bars(3), bars(2), bars(1)],
  [disc(good), disc(fair), disc(poor), disc(dark)],
  [arrow(good, 0), arrow(fair, 45), arrow(fair, 90), arrow(fair, 135), arrow(poor, 180)],
  [arrow(grey, 0), arrow(grey, 45), arrow(grey, 90), arrow(grey, 135), arrow(grey, 180)],
  [bars(4), bars(3), bars(2), bars(1), bars(0)],
  [pie(4), pie(3), pie(2), pie(1), pie(0)],
  [boxes(4), boxes(3), boxes(2), boxes(1), boxes(0)],
];
