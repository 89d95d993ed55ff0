/*
 * Lets the user set the font and effects of the selected letters on two tabs. SelectedLooks
 * supplies what the selection looks like now, from which the widgets get their first state; a look
 * that is undefined leaves a box unticked. The answers gather in values under the ids of the
 * widgets, and OK reads them back into one LetterFormat for setLetters. An id therefore has to
 * read the same in the describing methods and in readLetters.
 */
import { entryOf } from '../../shared/entry-of';
import { colourChoice } from '../../shared/dialogs/colours';
import { Dialog } from '../../shared/dialogs/dialog';
import { writeNumber } from '../../shared/dialogs/translation';
import {
  checkBox,
  column,
  grid,
  group,
  label,
  listBox,
  radioButtons,
  row,
  tabs,
  type Widget,
} from '../../shared/dialogs/widgets';
import { fontSizes, readSize } from '../../shared/font-sizes';
import { fontNames } from '../../shared/fonts';
import type { LetterFormat } from '../../shared/format';
import { withoutGaps } from '../../shared/records';
import { languages } from '../commands/languages';
import { setLetters } from '../commands/letter-commands';
import { SelectedLooks } from '../commands/selected-looks';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';

/**
 * The keys are values of the format: they are handed over beside the current look and come back
 * through a cast in readLetters, so the compiler would not notice a wrong one.
 */
const lines = { none: '~None', single: '~Single', double: '~Double' };
const scripts = { none: 'N~ormal', super: 'Su~perscript', sub: 'Su~bscript' };

export class FontDialog extends Dialog<TextSession, TextView> {
  override readonly title = 'Character';
  /**
   * Field initialisers run right after the constructor of Dialog, which must have set session and
   * view by then.
   */
  private readonly looks = new SelectedLooks(this.session, this.view);

  protected override describe(): Widget {
    return tabs({ Font: this.describeFont(), 'Font Effects': this.describeEffects() });
  }

  protected override onChange(id: string): void {
    if (id === 'color') this.replace(colourChoice('color', this.textOf('color')));
  }

  protected override onOk(): void {
    const letters = this.readLetters();
    // An empty format runs no command, so OK leaves the text alone.
    if (Object.keys(letters).length > 0) setLetters(this.session, this.view, letters);
  }

  private describeFont(): Widget {
    const { looks } = this;
    // The look holds a code and the list shows names, so the code is turned into its name here and
    // readLetters turns it back.
    const language = entryOf(languages, looks.ofLetters('language') ?? '');
    return column(
      grid(
        [label('Font'), label('Size'), label('Language')],
        [
          listBox('font', fontNames, looks.ofLetters('font')),
          listBox('size', fontSizes, writeNumber(this.view.language, looks.ofLetters('size'))),
          listBox('language', Object.values(languages), language),
        ],
      ),
      row(
        checkBox('bold', '~Bold', looks.ofLetters('bold') === true),
        checkBox('italic', '~Italic', looks.ofLetters('italic') === true),
      ),
    );
  }

  private describeEffects(): Widget {
    const { looks } = this;
    return column(
      group('Color', colourChoice('color', looks.ofLetters('color'))),
      row(
        group('Underlining', ...radioButtons('underline', lines, looks.ofLetters('underline'))),
        group('Position', ...radioButtons('script', scripts, looks.ofLetters('script'))),
        group(
          'Lines',
          checkBox('strikeout', 'S~trikethrough', looks.ofLetters('strikeout') === true),
          checkBox('overline', '~Overline', looks.ofLetters('overline') === true),
        ),
      ),
    );
  }

  /** What the user has chosen. The rest stays as it is. */
  private readLetters(): LetterFormat {
    const { values } = this;
    // The first code with the chosen name wins, and no match gives undefined.
    const language = Object.keys(languages).find((code) => languages[code] === values.get('language'));
    return withoutGaps({
      font: values.get('font'),
      size: readSize(this.textOf('size')),
      bold: this.isOn('bold'),
      italic: this.isOn('italic'),
      language,
      color: values.get('color'),
      underline: values.get('underline') as LetterFormat['underline'],
      script: values.get('script') as LetterFormat['script'],
      strikeout: this.isOn('strikeout'),
      overline: this.isOn('overline'),
    });
  }
}
