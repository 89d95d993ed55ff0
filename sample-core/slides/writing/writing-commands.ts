import { OfficeCommand } from '../../protocol/office-command';
import { runCommand, statesOf } from '../../text/text-commands';
import type { SlideView } from '../slide-view';

/** What changes how a text looks. With a shape selected, it is about all that is written in it. */
const formatCommands = new Set(
  [
    'Bold Italic Underline UnderlineDouble Strikeout Overline SuperScript SubScript Grow Shrink',
    'CharFontName FontHeight FontColor Color BackColor CharBackColor',
    'LeftPara CenterPara RightPara JustifyPara',
    'CommonAlignLeft CommonAlignHorizontalCenter CommonAlignRight CommonAlignJustified',
    'SpacePara1 SpacePara15 SpacePara2 LineSpacing ParaspaceIncrease ParaspaceDecrease',
    'IncrementIndent DecrementIndent IncrementLevel DecrementLevel',
    'DefaultBullet DefaultNumbering RemoveBullets ResetAttributes FontDialog ParagraphDialog',
    'ChangeCaseToUpper ChangeCaseToLower ChangeCaseToTitleCase ChangeCaseToSentenceCase ChangeCaseToToggleCase',
  ].flatMap((names) => names.split(' ')),
);

/** What needs a caret. */
const caretCommands = new Set(
  [
    'Copy Cut Paste PasteSpecial SelectAll InsertSymbol FormatPaintbrush',
    'InsertRowsBefore InsertRowsAfter InsertColumnsBefore InsertColumnsAfter DeleteRows DeleteColumns',
    'SelectTable EntireRow',
  ].flatMap((names) => names.split(' ')),
);

/** False for a command that is not about text, or not now. */
export function runInText(view: SlideView, name: string, command: OfficeCommand): boolean {
  // Bars for slides know it by this name.
  if (name === 'SetDefault')
    return runInText(view, 'ResetAttributes', new OfficeCommand('.vyn:ResetAttributes'));
  const { writing } = view;
  const isMeant = formatCommands.has(name) || (writing?.isOpen && caretCommands.has(name));
  if (!writing || !isMeant) return false;
  writing.actAsOwner((writer) => runCommand(writing, writer, command));
  // The page may show what was asked for already.
  view.forget(name);
  return true;
}

/** What the buttons show of the text that one writes in or has selected with its shape. */
export function textStatesOf({ writing }: SlideView): Record<string, unknown> {
  const names = [...formatCommands, ...caretCommands];
  const states = writing && statesOf(writing, writing.writer);
  const shown = Object.fromEntries(
    names
      .filter((name) => !caretCommands.has(name) || writing?.isOpen || !otherwiseUsed.has(name))
      .map((name) => [
        name,
        states && (writing?.isOpen || formatCommands.has(name)) ? states[name] : 'disabled',
      ]),
  );
  return { ...shown, SetDefault: shown.ResetAttributes };
}

/** These are about the shape while nobody writes in it. */
const otherwiseUsed = new Set(['Copy', 'Cut', 'Paste', 'PasteSpecial', 'SelectAll']);
