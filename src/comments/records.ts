import { readRectangles, type Rectangle } from '../base/geometry';

/** As the core tells it: positions are texts such as "1500, 3000, 1200, 300", and ids may be numbers. */
export type CoreRecord = Readonly<Record<string, unknown>>;

/** A comment, or a tracked change, which can be commented on, accepted and rejected. Places are in twips. */
export interface CommentRecord {
  readonly id: string;
  /** The comment that this one answers; "0" for the first of a thread. */
  parent: string;
  author: string;
  dateTime: string;
  text: string;
  resolved: boolean;
  anchorPos: Rectangle;
  /** The text that the comment is about. */
  rectanglesOriginal: Rectangle[];
  /** On slides, the marker's place, and what the core calls the slide. */
  rectangle?: Rectangle;
  parthash?: string;
  /** In sheets. */
  cellPos?: Rectangle;
  tab?: number;
  /** Only tracked changes have one. */
  change?: { readonly index: unknown; readonly description: string };
}

/** The id of a comment that its user has yet to save. */
export const unsavedId = 'new';

export function readComment(core: CoreRecord): CommentRecord {
  const { tab, parthash } = core;
  const marked = rectanglesOf(core.textRange);
  const anchor = rectanglesOf(core.anchorPos);
  const marker = rectanglesOf(core.rectangle);
  const cell = rectanglesOf(core.cellPos);
  const rectanglesOriginal = [marked, anchor, marker, cell].find(({ length }) => length > 0) ?? [];
  const rectangle = marker[0];
  const cellPos = cell[0];
  const comment: CommentRecord = {
    id: String(core.id),
    parent: core.parent ? textOf(core.parent) : '0',
    author: textOf(core.author),
    dateTime: textOf(core.dateTime),
    text: textOf(core.text),
    resolved: String(core.resolved) === 'true',
    anchorPos: anchor[0] ?? rectangle ?? cellPos ?? marked[0] ?? [0, 0, 0, 0],
    rectanglesOriginal,
  };
  if (rectangle) comment.rectangle = rectangle;
  if (cellPos) comment.cellPos = cellPos;
  if (parthash !== undefined) comment.parthash = textOf(parthash);
  if (tab !== undefined) comment.tab = Number(tab);
  return comment;
}

/** Undefined when the core does not tell where the change is. */
export function readChange(core: CoreRecord): CommentRecord | undefined {
  const rectanglesOriginal = rectanglesOf(core.textRange);
  const [anchorPos] = rectanglesOriginal;
  if (!anchorPos) return undefined;
  return {
    id: changeId(core.index),
    parent: '0',
    author: textOf(core.author),
    dateTime: textOf(core.dateTime),
    text: textOf(core.comment),
    resolved: false,
    anchorPos,
    rectanglesOriginal,
    change: { index: core.index, description: textOf(core.description) },
  };
}

/** What somebody has said in a cell stays when another one adds to it. */
export function addBelow(text: string, added: string): string {
  return [text, added].filter(Boolean).join('\n');
}

export function changeId(index: unknown): string {
  return `change-${textOf(index)}`;
}

function rectanglesOf(text: unknown): Rectangle[] {
  return typeof text === 'string' ? readRectangles(text) : [];
}

function textOf(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value) : '';
}
