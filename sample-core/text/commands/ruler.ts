/*
 * Tells the page what its ruler shows and carries out what one drags there. Each change reads the
 * paragraph at the caret, limits the new length so that text keeps some room, and hands it to the
 * session or to setParagraphs. Pages send margins and indents as parts of the page width and get
 * lengths back in 1/100 mm, while everything between is in twips.
 */
import type { OfficeCommand } from '../../protocol/office-command';
import { page, textWidthOf } from '../layout/page-size';
import type { Paragraph } from '../layout/paragraph';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';
import { setParagraphs } from './paragraph-commands';
import type { CommandEntry, TextCommand } from './text-command';

/** What pages show on their ruler, and what one does there: margins, indents and tab stops. */
export const rulerCommands: CommandEntry[] = [
  ['.vyn:RulerChangeState', answeringRuler(changeMargins)],
  ['.vyn:ParagraphChangeState', answeringRuler(changeIndents)],
  ['.vyn:ChangeTabStop', answeringRuler(changeTabStop)],
];

export function tellRuler(session: TextSession, view: TextView): void {
  const { margins } = session.layout;
  const { look, indent } = paragraphAt(session, view);
  // margin2 is the width of the text, counted from leftOffset and not from the edge of the page. A
  // width of 9360 twips goes out as 16510.
  const ruler = {
    margin1: '0',
    margin2: writeLength(textWidthOf(margins)),
    leftOffset: writeLength(margins.left),
    pageWidth: writeLength(page.width),
  };
  view.tell('ruler', `rulerupdate: ${JSON.stringify(ruler)}`);
  const tabstops = look.tabs.map((tab) => ({ position: writeLength(tab), type: '0' }));
  view.tell(
    'tab stops',
    `tabstoplistupdate: ${JSON.stringify({ tabstops: tabstops.length > 0 ? tabstops : '' })}`,
  );
  const state = {
    left: writeLength(indent),
    right: writeLength(look.rightIndent),
    firstline: writeLength(look.firstLine),
    unit: 'mm100',
  };
  const message = { commandName: '.vyn:LeftRightParaMargin', state };
  view.tell('indents', `statechanged: ${JSON.stringify(message)}`);
}

/** The page shows what was dragged where it was dropped, so it hears also when nothing has come of it. */
function answeringRuler(run: TextCommand['run']): TextCommand {
  return {
    run: (session, view, command) => {
      // These are the names that tellRuler tells under. A further message there needs its name
      // here too, or the page would not hear it again when its content is the same.
      view.forget('ruler', 'tab stops', 'indents');
      run(session, view, command);
    },
  };
}

/**
 * The width that margins and indents have to leave for the text.
 */
const narrowestText = 1440;

function changeMargins(session: TextSession, view: TextView, command: OfficeCommand): void {
  const { margins } = session.layout;
  const grow = (margin: number, name: string, other: number): number =>
    limit(margin + partOfPage(command, name), 0, page.width - other - narrowestText);
  const left = grow(margins.left, 'Margin1', margins.right);
  // Measured against the new left margin, so that the two together cannot take the room of the
  // text when both change in one message.
  const right = grow(margins.right, 'Margin2', left);
  // A drag that ends where it began makes no edit.
  if (left !== margins.left || right !== margins.right) session.setMargins(view, { left, right });
}

function changeIndents(session: TextSession, view: TextView, command: OfficeCommand): void {
  const { paragraph, look, indent } = paragraphAt(session, view);
  const room = textWidthOf(paragraph.margins) - narrowestText;
  if (command.has('LeftParaIndent')) {
    // The page sends the whole indent, with what a list adds. The limit applies to that whole, and
    // the part of the list is taken off before storing: 1224 with 420 from the list leaves 804.
    const left = limit(partOfPage(command, 'LeftParaIndent'), 0, room - look.rightIndent);
    // What a list adds by itself is not said again.
    setParagraphs(session, view, { indent: left - (indent - look.indent) });
  } else if (command.has('RightParaIndent'))
    setParagraphs(session, view, {
      rightIndent: limit(partOfPage(command, 'RightParaIndent'), 0, room - indent),
    });
  else if (command.has('FirstLineIndent'))
    setParagraphs(session, view, {
      firstLine: limit(partOfPage(command, 'FirstLineIndent'), -indent, room - indent - look.rightIndent),
    });
}

function changeTabStop(session: TextSession, view: TextView, command: OfficeCommand): void {
  // The index counts the stops of the paragraph at the caret. The change then removes that
  // position from each selected paragraph that has it, whatever its index there.
  const old = paragraphAt(session, view).look.tabs[command.numberOf('Index')];
  // Moving a stop is removing the old position and adding the new one, so deleting just adds
  // nothing.
  const added =
    command.valueOf('Remove') === true ? [] : [limit(command.numberOf('Position'), 0, page.width)];
  setParagraphs(session, view, ({ tabs }) => {
    // The set merges a stop that is dropped onto another one.
    const changed = new Set([...tabs.filter((tab) => tab !== old), ...added]);
    // No stops are given as undefined, since setParagraphs would store an empty array as a value
    // of its own.
    return { tabs: changed.size > 0 ? [...changed].sort((one, other) => one - other) : undefined };
  });
}

/** The ruler shows the paragraph at the caret. */
function paragraphAt(
  { layout }: TextSession,
  { caret }: TextView,
): { paragraph: Paragraph; look: Paragraph['look']; indent: number } {
  const paragraph = layout.paragraphs[layout.paragraphIndexOf(caret.offset)]!;
  return { paragraph, look: paragraph.look, indent: paragraph.indentOf(1) };
}

/** Pages tell lengths as parts of the page's width. */
function partOfPage(command: OfficeCommand, name: string): number {
  return command.numberOf(name) * page.width;
}

function limit(length: number, lowest: number, highest: number): number {
  // The lowest bound wins when the bounds cross: with 0 and -100 the result is 0, so an indent
  // does not turn negative where the room is used up.
  return Math.round(Math.max(lowest, Math.min(length, highest)));
}

/** In 1/100 mm. */
function writeLength(twips: number): string {
  return String(Math.round((twips * 2540) / 1440));
}
