/*
 * Binds the paragraph commands to changes of format and to the states that bars show for them.
 * Styles, alignment, spacing and indents go through setParagraphs, which keeps just what differs
 * from the style. Clearing talks to the session directly, and list commands go to the list
 * helpers. States come from the looks of the selection, where a value that differs between
 * paragraphs is undefined, so no button of its group is lit.
 */
import type { OfficeCommand } from '../../protocol/office-command';
import { type Format, letterLooksOf, type ParagraphFormat } from '../../shared/format';
import { enabledIf } from '../../shared/news';
import { emptied } from '../../shared/records';
import { type Look, paragraphLookOf } from '../layout/looks';
import { defaultStyle, styles } from '../layout/styles';
import { deepestLevel } from '../text-file';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';
import { setLetters } from './letter-commands';
import { changeLevel, removeList, toggleList } from './lists';
import { aboutFormats, type CommandEntry, type TextCommand } from './text-command';

/** How paragraphs stand: their style, list, alignment, indents and the room around them. */
export const paragraphCommands: CommandEntry[] = aboutFormats([
  [
    '.vyn:StyleApply',
    { run: applyStyle, hasValue: true, state: (looks) => looks.ofParagraphs('style') ?? '' },
  ],
  ['.vyn:ResetAttributes', { run: clearFormats }],
  // Bars know it by this name, and their menu for the space between lines by the other one.
  ['.vyn:Reset', { run: clearFormats }],
  ['.vyn:LineSpacing', { run: () => {} }],

  ['.vyn:LeftPara', align('left')],
  ['.vyn:CenterPara', align('center')],
  ['.vyn:RightPara', align('right')],
  ['.vyn:JustifyPara', align('justify')],
  ['.vyn:CommonAlignLeft', align('left')],
  ['.vyn:CommonAlignHorizontalCenter', align('center')],
  ['.vyn:CommonAlignRight', align('right')],
  ['.vyn:CommonAlignJustified', align('justify')],

  ['.vyn:SpacePara1', spaceLines(1)],
  ['.vyn:SpacePara15', spaceLines(1.5)],
  ['.vyn:SpacePara2', spaceLines(2)],
  ['.vyn:ParaspaceIncrease', { run: (session, view) => spaceParagraphs(session, view, 1) }],
  ['.vyn:ParaspaceDecrease', { run: (session, view) => spaceParagraphs(session, view, -1) }],
  ['.vyn:IncrementIndent', { run: (session, view) => indent(session, view, 1) }],
  [
    '.vyn:DecrementIndent',
    {
      run: (session, view) => indent(session, view, -1),
      // One paragraph that can still go back is enough. For the others the step ends at 0, so they
      // stay as they are.
      state: (looks) => enabledIf(looks.paragraphs.some((look) => look.indent > 0 || look.level > 0)),
    },
  ],

  ['.vyn:DefaultBullet', list('bullet')],
  ['.vyn:DefaultNumbering', list('number')],
  ['.vyn:RemoveBullets', { run: removeList, state: (looks) => enabledIf(looks.paragraphs.some(isListed)) }],
  [
    '.vyn:IncrementLevel',
    {
      run: (session, view) => changeLevel(session, view, 1),
      // Paragraphs outside a list do not count here, and neither do items that are at the deepest
      // level already.
      state: (looks) =>
        enabledIf(looks.paragraphs.some((look) => isListed(look) && look.level < deepestLevel)),
    },
  ],
  [
    '.vyn:DecrementLevel',
    {
      run: (session, view) => changeLevel(session, view, -1),
      state: (looks) => enabledIf(looks.paragraphs.some((look) => isListed(look) && look.level > 0)),
    },
  ],
]);

/** Changes the selected paragraphs. What their style says already is not said again. */
export function setParagraphs(
  session: TextSession,
  view: TextView,
  change: ParagraphFormat | ((look: Look) => ParagraphFormat),
): void {
  session.formatParagraphs(view, session.selectedParagraphs(view), (format) => {
    const fields = typeof change === 'function' ? change(paragraphLookOf(format)) : change;
    // The look that the style gives by itself. A style in the same change counts before the
    // present one, so the other fields are measured against the style that the paragraph is about
    // to get.
    const usual: Format = paragraphLookOf({ style: fields.style ?? format.style });
    const entries = Object.entries(fields) as [keyof ParagraphFormat, unknown][];
    return Object.fromEntries(
      entries.map(([key, value]) => {
        // A field set to undefined is taken off the paragraph. Where the style is left-aligned,
        // aligning left therefore gives { align: undefined }, and the paragraph follows its style
        // again. Values are compared by identity, so a newly made array never counts as usual.
        const isUsual = key === 'style' ? value === defaultStyle : value === usual[key];
        return [key, isUsual ? undefined : value];
      }),
    );
  });
}

function applyStyle(session: TextSession, view: TextView, command: OfficeCommand): void {
  const style = command.textOf('Style');
  // The entry "Clear formatting" asks for this one.
  if (style === 'Standard') {
    setParagraphs(session, view, { style: defaultStyle });
    // This leaves the style alone, which is why the line before has to set it back first.
    clearFormats(session, view);
  } else if (styles.has(style)) setParagraphs(session, view, { style });
}

/** Leaves the style of the paragraphs, their lists and their links. */
function clearFormats(session: TextSession, view: TextView): void {
  session.inOneGo(view, () => {
    setLetters(session, view, (letters) => emptied(letterLooksOf(letters)));
    // The fields named here are kept out of the change, so they stay as they are. A new field that
    // ties a paragraph to a table or list has to join them, or clearing would wipe it.
    session.formatParagraphs(view, session.selectedParagraphs(view), (format) => {
      const {
        style: _style,
        list: _list,
        level: _level,
        columns: _columns,
        begins: _begins,
        tableLeft: _tableLeft,
        cellWidth: _cellWidth,
        rowHeight: _rowHeight,
        ...own
      } = format;
      return emptied(own);
    });
  });
}

function align(side: Look['align']): TextCommand {
  return {
    run: (session, view) => setParagraphs(session, view, { align: side }),
    state: (looks) => looks.ofParagraphs('align') === side,
  };
}

function spaceLines(lineSpacing: number): TextCommand {
  return {
    run: (session, view) => setParagraphs(session, view, { lineSpacing }),
    state: (looks) => looks.ofParagraphs('lineSpacing') === lineSpacing,
  };
}

/** In twips, like all lengths here. */
const spaceStep = 100;
const indentStep = 567;

function spaceParagraphs(session: TextSession, view: TextView, direction: -1 | 1): void {
  // Keeps the space between 0 and 2000: 50 less one step gives 0, and 1950 plus one step gives
  // 2000.
  const step = (space: number): number => Math.max(0, Math.min(space + direction * spaceStep, 2000));
  // As a function, since each paragraph steps from its own spacing, and a mixed selection keeps
  // its differences.
  setParagraphs(session, view, ({ above, below }) => ({ above: step(above), below: step(below) }));
}

function indent(session: TextSession, view: TextView, direction: -1 | 1): void {
  setParagraphs(session, view, (look) => {
    // List items change their level first. An item at level 1 goes back to level 0, and only the
    // next step back takes from its indent. Going forward, an item at the deepest level stays
    // there and gets no indent instead.
    if (isListed(look) && (direction > 0 || look.level > 0))
      return { level: Math.max(0, Math.min(look.level + direction, deepestLevel)) };
    return { indent: Math.max(0, Math.min(look.indent + direction * indentStep, 6000)) };
  });
}

function list(kind: 'bullet' | 'number'): TextCommand {
  return {
    run: (session, view) => toggleList(session, view, kind),
    state: (looks) => looks.ofParagraphs('list') === kind,
  };
}

function isListed({ list }: Look): boolean {
  return list !== 'none';
}
