/*
 * Sets indents, spacing, alignment and page flow of the selected paragraphs. The widgets start
 * from SelectedLooks, and onOk builds a ParagraphFormat from the answers found in values, leaving
 * out what has none, so that setParagraphs gets only the answered fields. The keys of lengths
 * serve as widget ids, as fields of the look and as fields of the format at once, so a new length
 * needs an entry there and a place in describe.
 */
import { Dialog } from '../../shared/dialogs/dialog';
import { readLength, writeLength } from '../../shared/dialogs/lengths';
import {
  checkBox,
  column,
  grid,
  group,
  label,
  radioButtons,
  tabs,
  type Widget,
} from '../../shared/dialogs/widgets';
import type { ParagraphFormat } from '../../shared/format';
import { setParagraphs } from '../commands/paragraph-commands';
import { SelectedLooks } from '../commands/selected-looks';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';

/** The fields with lengths, by the fields of the format. */
const lengths = {
  indent: 'Before text',
  rightIndent: 'After text',
  firstLine: 'First line',
  above: 'Above paragraph',
  below: 'Below paragraph',
} as const;

const sides = { left: '~Left', center: '~Center', right: '~Right', justify: '~Justified' };

export class ParagraphDialog extends Dialog<TextSession, TextView> {
  override readonly title = 'Paragraph';
  private readonly looks = new SelectedLooks(this.session, this.view);

  protected override describe(): Widget {
    const { looks } = this;
    return tabs({
      'Indents & Spacing': column(
        group('Indent', grid(...this.describeLengths('indent', 'rightIndent', 'firstLine'))),
        group('Spacing', grid(...this.describeLengths('above', 'below'), this.describeLineSpacing())),
      ),
      Alignment: column(...radioButtons('align', sides, looks.ofParagraphs('align'))),
      'Text Flow': column(
        checkBox('startsPage', '~Begins a page', looks.ofParagraphs('startsPage') === true),
      ),
    });
  }

  protected override onOk(): void {
    const format: ParagraphFormat = {};
    for (const key of Object.keys(lengths) as (keyof typeof lengths)[]) {
      if (this.values.has(key)) format[key] = readLength(this.textOf(key));
    }
    const percent = this.numberOf('lineSpacing');
    // The format stores a factor, the field a percentage. 150 becomes 1.5, while 20 is raised to
    // 50 and gives 0.5, and 900 is cut to 500 and gives 5.
    if (percent !== undefined) format.lineSpacing = Math.max(50, Math.min(percent, 500)) / 100;
    if (this.textOf('align')) format.align = this.textOf('align') as ParagraphFormat['align'];
    // Asks has first, because an unticked box is an answer too and must be told from no answer.
    if (this.values.has('startsPage')) format.startsPage = this.isOn('startsPage');
    if (Object.keys(format).length > 0) setParagraphs(this.session, this.view, format);
  }

  private describeLengths(...keys: (keyof typeof lengths)[]): Widget[][] {
    return keys.map((key) => {
      const value = writeLength(this.looks.ofParagraphs(key));
      return [
        label(lengths[key]),
        { type: 'metricfield', id: key, value, unit: 'cm', min: 0, max: 15, step: 0.1 },
      ];
    });
  }

  private describeLineSpacing(): Widget[] {
    const spacing = this.looks.ofParagraphs('lineSpacing');
    // Rounding is needed as 1.15 * 100 gives 114.99999999999999. When the look has no spacing, the
    // field starts empty.
    const value = spacing === undefined ? '' : Math.round(spacing * 100);
    const limits = { min: 50, max: 500, step: 5 };
    return [
      label('Line spacing'),
      { type: 'formattedfield', id: 'lineSpacing', value, unit: 'percent', ...limits },
    ];
  }
}
