/*
 * Turns the name of a menu into its entries. Each row of the table holds a document kind and one
 * string of commands, which is split at single spaces, so a joined piece must end in a space and
 * no two spaces may meet. A "|" becomes a separator; other words get the prefix ".vyn:" for their
 * id and a label for that kind. "MenuRowHeight", for example, gives two entries, ".vyn:RowHeight"
 * and ".vyn:SetOptimalRowHeight".
 */
import type { MenuEntry } from '../../kit/menu';

/** The document kind whose labels are used, and the commands; "|" is a separator. */
const menus: Record<string, [kind: string, commands: string]> = {
  'Menu Statistic': [
    'spreadsheet',
    'SamplingDialog DescriptiveStatisticsDialog AnalysisOfVarianceDialog CorrelationDialog CovarianceDialog ' +
      'ExponentialSmoothingDialog MovingAverageDialog RegressionDialog TTestDialog FTestDialog ZTestDialog ' +
      'ChiSquareTestDialog FourierAnalysisDialog',
  ],
  MenuPrintRanges: ['spreadsheet', 'DefinePrintArea AddPrintArea EditPrintArea DeletePrintArea'],
  MenuRowHeight: ['spreadsheet', 'RowHeight SetOptimalRowHeight'],
  MenuColumnWidth: ['spreadsheet', 'ColumnWidth SetOptimalColumnWidth'],
  FormattingMarkMenu: [
    'text',
    'InsertNonBreakingSpace InsertHardHyphen InsertSoftHyphen InsertZWSP InsertZWNBSP InsertLRM InsertRLM',
  ],
  FormatMenu: [
    'text',
    'Bold Italic Underline UnderlineDouble Strikeout Overline | SuperScript SubScript | Shadowed OutlineFont | ' +
      'Grow Shrink | ChangeCaseToUpper ChangeCaseToLower ChangeCaseRotateCase | ChangeCaseToSentenceCase ' +
      'ChangeCaseToTitleCase ChangeCaseToToggleCase | SmallCaps',
  ],
  FormatBulletsMenu: [
    'text',
    'DefaultBullet | DecrementLevel IncrementLevel DecrementSubLevels IncrementSubLevels | MoveDown MoveUp ' +
      'MoveDownSubItems MoveUpSubItems | InsertNeutralParagraph NumberingStart RemoveBullets | ' +
      'JumpDownThisLevel JumpUpThisLevel ContinueNumbering',
  ],
};

/** The menu that a menu button names behind the colon of its id. The id of each entry is its command. */
export function builtInMenu(name: string): MenuEntry[] | undefined {
  // A plain lookup would also find inherited members, such as "toString", and take them for menus.
  const menu = Object.hasOwn(menus, name) ? menus[name] : undefined;
  if (!menu) return undefined;
  const [kind, commands] = menu;
  return commands.split(' ').map((command) => {
    if (command === '|') return { type: 'separator' };
    const id = `.vyn:${command}`;
    return { id, text: _VYN(id, kind) };
  });
}
