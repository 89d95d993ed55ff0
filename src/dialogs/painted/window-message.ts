import { limitNumber, limitSize } from '../../base/core-numbers';
import { readRectangles } from '../../base/geometry';
import type { MapEvents } from '../../map/events';

export interface Area {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** What the core tells of one of the windows that it paints. Sizes and places are CSS pixels if nothing else is said. */
export interface WindowMessage {
  id: number;
  type: string | undefined;
  action: string | undefined;
  width: number;
  height: number;
  /** For dialogs and drop-down lists in twips of the document. */
  place: { x: number; y: number } | undefined;
  title: string | undefined;
  /** Lines of text in the formula's window. */
  lineCount: number;
  parentId: number;
  /** What is to be painted anew, or the caret. */
  area: Area | undefined;
  /** The selected text. */
  areas: Area[];
  hasStartHandle: boolean;
  hasEndHandle: boolean;
  isCursorVisible: boolean;
}

/** No window is wider or higher. A larger canvas would take all memory. */
const largestPixels = 16_384;

/** Undefined for kinds of windows that nobody knows. */
export function readWindowMessage(event: MapEvents['window']): WindowMessage | undefined {
  const { winType: type, action } = event;
  if (type && !windowTypes.has(type)) return undefined;
  const textOf = (field: string): string | undefined =>
    event[field] === undefined || event[field] === null ? undefined : String(event[field]);
  const [width = 0, height = 0] = readNumbers(textOf('size'));
  const [x, y] = readNumbers(textOf('position'));
  const isTrue = (field: string): boolean => textOf(field) === 'true';
  return {
    id: toWindowId(event.id),
    type,
    action,
    width: limitSize(width || 0, largestPixels),
    height: limitSize(height || 0, largestPixels),
    place: x === undefined || y === undefined || Number.isNaN(x + y) ? undefined : { x, y },
    title: withProductName(textOf('title')),
    lineCount: toWindowId(textOf('lines')) || 1,
    parentId: toWindowId(textOf('parentId')),
    area: readArea(textOf('rectangle')),
    areas: readAreas(textOf('rectangles') ?? ''),
    hasStartHandle: isTrue('startHandleVisible'),
    hasEndHandle: isTrue('endHandleVisible'),
    isCursorVisible: isTrue('visible'),
  };
}

const windowTypes = new Set(['dialog', 'tabulo-input-win', 'child', 'deck', 'tooltip', 'dropdown']);

export function toWindowId(id: unknown): number {
  return Number.parseInt(String(id), 10);
}

/** "x,y,width,height". A part that is no number stays so. */
export function readArea(text: string | undefined): Area | undefined {
  if (!text) return undefined;
  const [x = NaN, y = NaN, width = NaN, height = NaN] = readNumbers(text);
  return { x, y, width, height };
}

function readNumbers(text = ''): number[] {
  return text === '' ? [] : text.split(',').map((part) => limitNumber(Number.parseInt(part, 10)));
}

/** Four numbers for each; whatever stands between them says nothing. */
function readAreas(text: string): Area[] {
  return readRectangles(text).map(([x, y, width, height]) => ({ x, y, width, height }));
}

/** The core calls itself by its own name. */
function withProductName(title: string | undefined): string | undefined {
  const { brandProductName } = globalThis;
  return brandProductName ? title?.replace('Vorede', () => brandProductName) : title;
}
