// Our own drawings, for what the icon set has no glyph for.
import { chosen, faint, glyph, line, mirror, solid, turn, write } from './pen';

/**
 * A rounded square from 3 to 21 both ways. It is bare path data and closed, so further strokes can
 * follow it inside one `line`, as long as they begin with M.
 */
const box = 'M5 3h14a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2z';
/**
 * Lines across the page such as M5 9h14 run exactly from edge to edge, so they depend on its sides
 * at x 5 and 19.
 */
const page = 'M7 3h10a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2z';
/**
 * Lines at 9 and 15 make nine cells of 6 by 6 units, and the selections laid over them use the
 * same numbers: M9 9h6v6H9z is the middle cell. This is finished markup, to be joined with + and
 * not put into `line`.
 */
const grid = faint(`${box}M3 9h18M3 15h18M9 3v18M15 3v18`);
/** The same with room for a sign at its lower right corner. */
const openGrid = faint(
  'M21 10V5a2 2 0 0 0-2-2H5a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h5M3 9h18M3 15h8M9 3v18M15 3v8',
);
/**
 * Columns appended to these axes have their foot at y 17, four units above the lower axis.
 */
const chart = 'M3 3v16a2 2 0 0 0 2 2h16';
const chartColumns = 'M8 17v-4M13 17V9M18 17v-6';
/**
 * The outline stays open between (12, 17) and (21, 14), which leaves the corner free for the cross
 * of `comments-delete`.
 */
const note = 'M21 14v-9a2 2 0 0 0-2-2H5a2 2 0 0 0-2 2v16l4-4h5';

/**
 * Full lines of text above and below an object. `wrap-off` uses them alone; other drawings add
 * shorter lines between them.
 */
const wrapped = 'M3 4h18M3 20h18';
const middleBox = 'M8.5 8.5h7v7h-7z';
/**
 * Against the right edge, so that text fits from x 3 to 10. `wrap-right` mirrors box and text
 * together, which puts the box at 3 to 10 and the text at 14 to 21.
 */
const rightBox = 'M14 8.5h7v7h-7z';

/**
 * The upper part of a page ends at y 8 and the lower begins at y 16, with dashes between. A
 * quarter turn makes the dashes upright for `column-break`.
 */
const pageBreak =
  line('M5 8V5a2 2 0 0 1 2-2h10a2 2 0 0 1 2 2v3M5 16v3a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2v-3') +
  line('M3 12h2M9 12h2M13 12h2M19 12h2');
/**
 * The cross sits in the upper row around (12, 8.5). Turned by -90 degrees that point comes to
 * (8.5, 12), so `column-delete` strikes out the left column; 90 would strike out the right one.
 */
const deletedRow = line(`${box}M3 14h18M10 6.5l4 4M14 6.5l-4 4`);
/**
 * Three entries share this: `wider-apart` and `row-height` as it is, and `column-width` turned by
 * 90 degrees. A change for one shows in all three.
 */
const rowHeight = line('M3 4h18M3 20h18M12 8v8M9.5 10.5 12 8l2.5 2.5M9.5 13.5 12 16l2.5-2.5');
/**
 * The arrow down is made by mirroring this and then turning it by 180 degrees, which together swap
 * just top and bottom: the tip goes from (5, 5) to (19, 5) and on to (5, 19), so the arrow stays
 * left of the text.
 */
const movedItem = line('M12 5h9M12 12h9M12 19h9M5 19V5M2 8l3-3 3 3');
/**
 * The two lower lines start at x 15 instead of 12, an indent that sets items with others below
 * them apart from a single item.
 */
const movedSubItems = line('M12 5h9M15 12h6M15 19h6M5 19V5M2 8l3-3 3 3');
/**
 * `item-promote` repeats these strokes with the arrowhead at the other end. Mirroring would not
 * do, as it would also carry the arrow to the right of the text.
 */
const shiftedItem = line('M3 5h18M3 19h18M14 12h7M3 12h7M7.5 9.5 10 12l-2.5 2.5');
/**
 * The arrow lies at y 15.5, halfway between the two indented lines at 12 and 19, as both move.
 * `items-promote` repeats the strokes and must follow a change here.
 */
const shiftedSubItems = line('M3 5h18M14 12h7M14 19h7M3 15.5h7M7.5 13 10 15.5 7.5 18');
const errorBars = line('M7 5h4M7 19h4M9 5v14M15 9h4M15 21h4M17 9v12');

/**
 * `what` is finished markup that should keep to the upper left. The anchor starts at 10.5 and is
 * 24 * 0.56 = 13.44 units wide, so it ends at 23.94, just within the square.
 */
const anchored = (what: string): string => what + glyph('anchor', 10.5, 10.5, 0.56);
/**
 * The sides of the page stop at y 10 to leave the lower part to the letters. Three letters are 7
 * units high; four get 6, because EPUB is 20.4 units wide at that size and would take 23.8 at the
 * larger one.
 */
const fileOf = (type: string): string =>
  line('M4 10V4a2 2 0 0 1 2-2h8l6 6v2M14 2v5a1 1 0 0 0 1 1h5') +
  write(type, 12, 14, type.length > 3 ? 20 : 21);

/**
 * An entry gives both the name and the lettering: `odt` becomes `file-odt` with ODT on it. Every
 * letter used must be in the character table of the pen, otherwise `write` throws while this
 * module loads.
 */
const fileTypes = ['pdf', 'odt', 'doc', 'rtf', 'epub', 'ods', 'xls', 'csv', 'odp', 'ppt', 'odg'];

/**
 * All of this is built when the module loads, and `glyph` reads its file then, so a glyph name
 * without a file stops the import. Parts joined with + are painted in that order, so what must lie
 * on top comes last. Glyphs shrunk to 0.76 for a colour bar take 18.24 units: the shift of 2.9
 * centres them and nearly 6 units stay free below.
 */
export const drawings: Record<string, string> = {
  ...Object.fromEntries(fileTypes.map((type) => [`file-${type}`, fileOf(type.toUpperCase())])),

  // Characters. Those with a colour leave room for a bar of it along their lower edge.
  'text-colour': line('M6 17.5 12 3.5l6 14M8 13h8'),
  'marker-colour': glyph('highlighter', 2.9, 0, 0.76),
  'fill-colour': glyph('paint-bucket', 2.9, 0, 0.76),
  'line-colour': glyph('pencil', 2.9, 0, 0.76),
  'underline-double': line('M6 3v5a6 6 0 0 0 12 0V3M4 17.5h16M4 21h16'),
  overline: line('M4 3h16M5.5 21 12 7l6.5 14M7.8 16h8.4'),
  'text-shadow': line('M3 17 9 3l6 14M5.2 12h7.6') + faint('M8 21l1-2.4M19.5 21 14 8M13 16.5h4.5'),
  'small-caps': write('A', 7, 5, 19) + write('A', 17.5, 11, 19),
  'sentence-case': write('A', 7, 7, 17) + line('M15 17h.01M18.5 17h.01M22 17h.01'),
  'toggle-case': mirror(glyph('case-sensitive')),
  'symbol-formula': line('M4 13h2l3 6 4-14h8M14 11l5 6M19 11l-5 6'),

  // Lists and paragraphs
  'item-up': movedItem,
  'item-down': turn(mirror(movedItem), 180),
  'items-up': movedSubItems,
  'items-down': turn(mirror(movedSubItems), 180),
  'item-demote': shiftedItem,
  'item-promote': line('M3 5h18M3 19h18M14 12h7M3 12h7M5.5 9.5 3 12l2.5 2.5'),
  'items-demote': shiftedSubItems,
  'items-promote': line('M3 5h18M14 12h7M14 19h7M3 15.5h7M5.5 13 3 15.5 5.5 18'),
  'item-unnumbered': write('1', 4.5, 2, 8) + line('M9 5h12M9 12h12M9 19h12') + write('2', 4.5, 16, 22),
  'numbering-continued':
    write('2', 5, 2, 8) + write('3', 5, 16, 22) + line('M11 5h10M11 19h10') + faint('M5 12h.01M11 12h10'),
  'line-spacing-1': write('1', 5, 7, 17) + line('M11 8h10M11 12h10M11 16h10'),
  'line-spacing-1.5': write('1.5', 7, 8.4, 15.6) + line('M16 6h5M16 12h5M16 18h5'),
  'line-spacing-2': write('2', 5, 7, 17) + line('M11 4h10M11 12h10M11 20h10'),
  'line-spacing': line('M11 5h10M11 12h10M11 19h10M5 5v14M2.5 7.5 5 5l2.5 2.5M2.5 16.5 5 19l2.5-2.5'),
  'wider-apart': rowHeight,
  'closer-together': line('M3 10h18M3 14h18M12 2v4.5M9.5 4.5 12 7l2.5-2.5M12 22v-4.5M9.5 19.5 12 17l2.5 2.5'),
  'line-numbers':
    faint('M9 3v18') + write('1', 4.5, 3, 9) + write('2', 4.5, 15, 21) + line('M13 6h8M13 12h8M13 18h8'),
  'text-columns': line('M3 5h7M3 10h7M3 15h7M3 20h7M14 5h7M14 10h7M14 15h7M14 20h7'),
  hyphenation: write('A', 5, 8, 16) + line('M10.5 12h3') + write('B', 19, 8, 16),

  // Pages
  'page-header': line(`${page}M5 9h14M9 6h6`),
  'page-footer': line(`${page}M5 15h14M9 18h6`),
  'page-header-footer': line(`${page}M5 8h14M5 16h14`),
  'page-title': line(`${page}M8.5 9h7M10.5 13h3`),
  'page-number': line(page) + glyph('hash', 7, 7, 0.42),
  'page-count':
    line('M17 3H9a2 2 0 0 0-2 2v12a2 2 0 0 0 2 2h8a2 2 0 0 0 2-2V5a2 2 0 0 0-2-2M3.5 8v12a2 2 0 0 0 2 2H14') +
    glyph('hash', 8.2, 6.2, 0.4),
  'page-watermark': faint(page) + line('M8 16.5 16 7.5M8 12l4-4.5M12 16.5l4-4.5'),
  'page-break': pageBreak,
  'column-break': turn(pageBreak, 90),
  'page-plus': line('M19 12V5a2 2 0 0 0-2-2H7a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h5M18 15v6M15 18h6'),
  'page-delete': line(
    'M19 12V5a2 2 0 0 0-2-2H7a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h5M15.5 15.5l5 5M20.5 15.5l-5 5',
  ),
  'slide-change':
    faint('M8 4H4a1 1 0 0 0-1 1v8a1 1 0 0 0 1 1h4') +
    line(
      'M12 4h8a1 1 0 0 1 1 1v8a1 1 0 0 1-1 1h-8a1 1 0 0 1-1-1V5a1 1 0 0 1 1-1zM17 19H5M7.5 16.5 5 19l2.5 2.5',
    ),
  'text-section': faint('M4 3h16M4 21h16') + line('M4 7h16v10H4zM8 12h8'),

  // References
  footnote: line('M3 4h11M3 9h11M3 14h6M8 20h13') + write('1', 19, 2, 8) + write('1', 4, 17, 22),
  endnote: line('M3 4h11M3 9h8M3 16h18M3 20h13M18.5 5.5v3.5M18.5 2.5h.01'),
  'footnote-settings': line('M3 4h11M3 9h11M3 14h6M5 20h.01M12 20h.01M19 20h.01') + write('1', 19, 2, 8),
  'index-mark': line('M4 5h16M4 19h16M4 12h3M17 12h3') + line('M10 9.5h4v5h-4z'),
  'cross-reference': line('M3 5h10M3 10h6M3 19h18M13 14h8M18 11l3 3-3 3'),
  caption: line('M5 3h14a2 2 0 0 1 2 2v7a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2zM5 19h14'),

  // Special characters
  'no-break-space': write('A', 4, 5, 13) + write('B', 20, 5, 13) + line('M9 9.5V13h6V9.5M4 17v3h16v-3'),
  'hard-hyphen': line('M8 10h8M4 15v3h16v-3'),
  'soft-hyphen':
    write('A', 4, 7, 15) + write('B', 20, 7, 15) + line('M9.5 11h.5M14 11h.5M12 17v4M10 19l2-2 2 2'),
  'no-width-break': line('M12 4v16M3 12h5M5.5 9.5 8 12l-2.5 2.5M21 12h-5M18.5 9.5 16 12l2.5 2.5'),
  'no-width-no-break': line('M12 4v10M3 9h5M5.5 6.5 8 9l-2.5 2.5M21 9h-5M18.5 6.5 16 9l2.5 2.5M4 17v3h16v-3'),
  'left-to-right-mark': line('M7 21V5h9M13 8l3-3-3-3'),
  'right-to-left-mark': mirror(line('M7 21V5h9M13 8l3-3-3-3')),

  // What stands in the text
  'text-box': line(`${box}M8 9V8h8v1M12 8v8M10.5 16h3`),
  'text-box-vertical': line(`${box}M9 8H8v8h1M8 12h8M16 10.5v3`),
  'text-art': line('M5 14 9.5 3 14 14M6.6 10h5.8M2 20c4-4 7 3 11 0s5-3 9-1'),
  line: line('M4 20 20 4'),
  'paste-clipboard': line(
    'M9 2.5h5a1 1 0 0 1 1 1V5a1 1 0 0 1-1 1H9a1 1 0 0 1-1-1V3.5a1 1 0 0 1 1-1zM8 4H6a2 2 0 0 0-2 2v13a2 2 0 0 0 2 2h2M15 4h2a2 2 0 0 1 2 2v1M13.5 10.5h5a2 2 0 0 1 2 2v7a2 2 0 0 1-2 2h-5a2 2 0 0 1-2-2v-7a2 2 0 0 1 2-2z',
  ),
  'paste-special': line(
    'M9 2.5h5a1 1 0 0 1 1 1V5a1 1 0 0 1-1 1H9a1 1 0 0 1-1-1V3.5a1 1 0 0 1 1-1zM8 4H6a2 2 0 0 0-2 2v13a2 2 0 0 0 2 2h3M15 4h2a2 2 0 0 1 2 2v4M13 17h.01M17 17h.01M21 17h.01',
  ),
  'save-modified':
    line(
      'M11 3H5a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h14a2 2 0 0 0 2-2v-7M17 21v-7a1 1 0 0 0-1-1H8a1 1 0 0 0-1 1v7M7 3v4a1 1 0 0 0 1 1h3',
    ) + solid('M18.5 2a3.5 3.5 0 1 1 0 7 3.5 3.5 0 0 1 0-7z'),
  'globe-image':
    line('M21 10V5a2 2 0 0 0-2-2H5a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h5M3 17l6-6 2 2M15 8h.01') +
    glyph('globe', 11.5, 11.5, 0.5),
  'zoom-one': glyph('search') + write('1', 10.5, 7.5, 14.5),

  // Text around an object
  'wrap-off': line(middleBox) + line(wrapped),
  'wrap-both': line(middleBox) + line(`${wrapped}M3 9.5h2M3 14.5h2M19 9.5h2M19 14.5h2`),
  'wrap-ideal':
    line('M5 8.5h7v7H5z') + line(`${wrapped}M15.5 9.5H21M15.5 14.5H21`) + faint('M2 9.5h.01M2 14.5h.01'),
  'wrap-left': line(rightBox) + line(`${wrapped}M3 9.5h7M3 14.5h7`),
  'wrap-right': mirror(line(rightBox) + line(`${wrapped}M3 9.5h7M3 14.5h7`)),
  'wrap-through': faint('M7 7h10v10H7z') + line(`${wrapped}M3 9.5h18M3 14.5h18`),
  'wrap-background': chosen('M7 7h10v10H7z') + faint(`${wrapped}M3 9.5h18M3 14.5h18`),
  'wrap-contour':
    line('M12 7.5a4.5 4.5 0 1 1 0 9 4.5 4.5 0 0 1 0-9z') +
    line(`${wrapped}M3 8.5h4M3 12h1.5M3 15.5h4M17 8.5h4M19.5 12H21M17 15.5h4`),
  'wrap-first-paragraph': line('M3 4h7v7H3z') + line('M14 4h7M14 10h4') + faint('M3 15h18M3 20h18'),

  // Anchors
  'anchor-page': anchored(line('M11 13H5a1 1 0 0 1-1-1V3a1 1 0 0 1 1-1h7a1 1 0 0 1 1 1v6')),
  'anchor-paragraph': anchored(glyph('pilcrow', 0, 0, 0.56)),
  'anchor-character': anchored(write('A', 6, 3, 12)),
  'anchor-as-character': anchored(write('A', 4.5, 5, 12) + line('M10 5h6v4')),
  'anchor-frame': anchored(line('M9 13H3V3h12v6')),
  'anchor-cell': anchored(line('M9 13H3V3h13v6M3 8h13M9.5 3v10')),
  'anchor-cell-resize': anchored(line('M3 7V3h4M3 3l8 8M11 7v4H7')),

  // Tables and cells
  'row-delete': deletedRow,
  'column-delete': turn(deletedRow, -90),
  'cell-delete': openGrid + line('M15 15l6 6M21 15l-6 6'),
  'cell-insert': openGrid + line('M18 14v8M14 18h8'),
  'row-select': grid + chosen('M3 9h18v6H3z'),
  'column-select': grid + chosen('M9 3h6v18H9z'),
  'cell-select': grid + chosen('M9 9h6v6H9z'),
  'table-select': grid + chosen(box),
  'row-height': rowHeight,
  'column-width': turn(rowHeight, 90),
  'row-height-optimal': line('M3 3h18M3 21h18') + write('A', 12, 7, 17),
  'column-width-optimal': line('M3 3v18M21 3v18') + write('A', 12, 7, 17),
  'panes-freeze': grid + chosen('M3 3h18v6H9v12H3z'),
  'panes-freeze-row': grid + chosen('M3 3h18v6H3z'),
  'panes-freeze-column': grid + chosen('M3 3h6v18H3z'),
  'cell-colours': grid + chosen('M3 9h6v6H3z') + solid('M9 3h6v6H9zM15 15h6v6h-6z'),
  'cell-bars': faint(box) + solid('M6 6h12v3H6zM6 10.5h5v3H6zM6 15h9v3H6z'),
  'table-delete': line(
    'M21 11V5a2 2 0 0 0-2-2H5a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h6M3 9h18M9 3v18M15.5 15.5l5 5M20.5 15.5l-5 5',
  ),
  'filter-hidden': faint('M3 4h18l-7 9v7l-4-2v-5z') + line('M4 21 20 3'),
  'brackets-off': faint('M16 3h3v18h-3M8 21H5V3h3') + line('M9.5 9.5l5 5M14.5 9.5l-5 5'),
  'icon-set': line(
    'M6 3.5a3 3 0 1 1 0 6 3 3 0 0 1 0-6zM18 3.5l3 5.5h-6zM3.5 15l5 5M8.5 15l-5 5M15 17.5l2 2 4-4.5',
  ),
  'cell-dates': openGrid + glyph('calendar', 12, 12, 0.5),

  // Numbers
  'number-general': write('123', 12, 8, 16),
  'number-decimal': write('0.0', 12, 7, 17),
  'number-thousands': write('1,000', 12, 9, 14.5),
  'number-scientific': write('10', 8, 9, 19) + write('X', 19, 4, 9),

  'object-shadow': faint('M8 21h13V8') + line('M3 3h13v13H3z'),

  // Charts
  'chart-title': line(`${chart}M8 17v-3M13 17v-6M18 17v-4M8 4h10`),
  'chart-axes': line(`${chart}M7 17h.01`) + line('M3 8h3M3 13h3M11 21v-3M16 21v-3'),
  'chart-legend': line('M3 4h4v4H3zM3 14h4v4H3zM11 6h10M11 16h10'),
  'chart-data': grid + line('M9 9h12v12H9z'),
  'chart-label': line(`${chart}M13 17v-5M18 17v-3M8 17v-4`) + write('5', 13, 3, 8),
  'chart-mean': line(chart) + faint(chartColumns) + line('M6 10h2M11 10h2M16 10h2M21 10h.01'),
  'error-bars-y': errorBars,
  'error-bars-x': turn(errorBars, 90),

  // Tracked changes and comments
  'change-next': line('M3 5h18M3 10h9M3 15h5M12 17h9M18 14l3 3-3 3'),
  'change-previous': line('M3 5h18M3 10h9M3 15h5M21 17h-9M15 14l-3 3 3 3'),
  'change-accept': line('M3 5h18M3 10h12M3 15h6M12 17l3 3 6-7'),
  'change-reject': line('M3 5h18M3 10h12M3 15h7M14 14l6 6M20 14l-6 6'),
  'changes-accept': line('M3 4h18M3 9h10M3 17l3.5 3.5L14 13M11.5 18.5l2 2L21 13'),
  'changes-reject': line('M3 4h18M3 9h10M3 14l6 6M9 14l-6 6M14 14l6 6M20 14l-6 6'),
  'comments-delete': line(`${note}M16 16l5 5M21 16l-5 5`),

  // Who has no picture of their own
  avatar:
    '<circle fill="#dce1e8" stroke="none" cx="12" cy="12" r="12"/>' +
    '<path fill="#5a6675" stroke="none" d="M12 5.5a4 4 0 1 1 0 8 4 4 0 0 1 0-8zM12 15.5c4.2 0 6.9 2.1 7.4 5.9a12 12 0 0 1-14.8 0c.5-3.8 3.2-5.9 7.4-5.9z"/>',

  // Languages
  'language-none': glyph('languages', 0, 0, 0.8) + line('M16 17l5 5M21 17l-5 5'),
};
