/*
 * Builds the table of shapes that insert commands can make, and finds a place for a new one on a
 * slide. Entries for the groups are derived once from the names of the icons; lines, connectors
 * and text boxes are written out. An entry holds only looks and size, which `placeNewShape` turns
 * into a whole shape in the middle of the page, and `moveFromOthers` then shifts it until its
 * position is free.
 */
import { shapes } from '../../../scripts/icons/shapes';
import { strongColours } from '../../shared/dialogs/colours';
import type { Size } from '../../shared/rectangle';
import type { Shape } from '../presentation';

/**
 * Command names keep this spelling, while the names of the icons have it in lower case.
 */
const groups = [
  'BasicShapes',
  'SymbolShapes',
  'ArrowShapes',
  'StarShapes',
  'CalloutShapes',
  'FlowchartShapes',
];
const fill = strongColours.Blue;
const height = 2700;

/** These have handles for more than their size. */
const ownKinds: Record<string, Partial<Shape>> = {
  'BasicShapes.rectangle': { kind: 'rectangle' },
  'BasicShapes.quadrat': { kind: 'rectangle' },
  'BasicShapes.round-rectangle': { kind: 'rectangle', corner: 375 },
  'BasicShapes.round-quadrat': { kind: 'rectangle', corner: 375 },
  'BasicShapes.ellipse': { kind: 'ellipse' },
  'BasicShapes.circle': { kind: 'ellipse' },
  'BasicShapes.isosceles-triangle': { kind: 'triangle' },
  'CalloutShapes.rectangular-callout': { kind: 'bubble' },
  'CalloutShapes.round-rectangular-callout': { kind: 'bubble', corner: 375 },
};

const line = { width: 4500, height: 2700, fill: strongColours.Slate, thickness: 45 } as const;
const arrow = { ...line, arrows: 'end' } as const;
const arrows = { ...line, arrows: 'both' } as const;

const textBox = { kind: 'text', width: 6000, height: 405 } as const;

/** What one can insert, by the names of the commands. */
export const newShapes = new Map<string, Partial<Shape>>([
  ...groups.flatMap((group) => {
    // With `basicshapes_` as the prefix, the icon `basicshapes_ellipse` gives the command
    // `BasicShapes.ellipse`.
    const prefix = `${group.toLowerCase()}_`;
    return Object.keys(shapes)
      .filter((figure) => figure.startsWith(prefix))
      .map((figure) => createEntry(`${group}.${figure.slice(prefix.length)}`, figure));
  }),
  ['Text', textBox],
  ['DrawText', textBox],
  ['Line', { kind: 'line', ...line }],
  ['Connector', { kind: 'connector', ...line }],
  ['ConnectorArrowEnd', { kind: 'connector', ...arrow }],
  ['ConnectorArrows', { kind: 'connector', ...arrows }],
  ['ConnectorLine', { kind: 'line', ...line }],
  ['ConnectorLineArrowEnd', { kind: 'line', ...arrow }],
  ['ConnectorLineArrows', { kind: 'line', ...arrows }],
  ['ConnectorCurve', { kind: 'connector', ...line }],
  ['ConnectorCurveArrowEnd', { kind: 'connector', ...arrow }],
  ['ConnectorCurvearrows', { kind: 'connector', ...arrows }],
  ['ConnectorLines', { kind: 'connector', ...line }],
  ['ConnectorLinesArrowEnd', { kind: 'connector', ...arrow }],
]);

function createEntry(name: string, figure: string): [string, Partial<Shape>] {
  // A name in `ownKinds` gets its kind from there and no `figure`; the others keep the icon's name
  // as their figure.
  const looks = { fill, color: '#ffffff', ...(ownKinds[name] ?? { kind: 'figure', figure }) };
  return [name, { width: height, height, ...looks }];
}

/** In the middle of the slide, and never exactly over another shape. */
export function placeNewShape(looks: Partial<Shape>, others: readonly Shape[], page: Size): Shape {
  const { width = height, height: shapeHeight = height } = looks;
  // The position comes after `looks` and wins over one in it. A text box 6000 wide on a page of
  // 28000 starts at x = 11000.
  const shape: Shape = {
    kind: 'rectangle',
    ...looks,
    x: Math.round((page.width - width) / 2),
    y: Math.round((page.height - shapeHeight) / 2),
    width,
    height: shapeHeight,
  };
  return moveFromOthers(shape, others);
}

/**
 * Only x and y are compared, so shapes may still overlap. With others at (1000, 1000) and (1300,
 * 1300), a shape meant for the first place ends at (1600, 1600). Each step raises both numbers, so
 * no place is tried twice and the recursion ends.
 */
export function moveFromOthers(shape: Shape, others: readonly Shape[]): Shape {
  const isTaken = others.some(({ x, y }) => x === shape.x && y === shape.y);
  return isTaken ? moveFromOthers({ ...shape, x: shape.x + 300, y: shape.y + 300 }, others) : shape;
}
