import { fontNames } from '../shared/fonts';
import { languages } from './languages';
import { styles } from './styles';

/** What pages offer for texts, by the commands that take it. */
export const textChoices = {
  // With each font comes a size, which pages don't read.
  '.vyn:CharFontName': Object.fromEntries(fontNames.map((name) => [name, ['12']])),
  '.vyn:StyleApply': {
    Commands: [{ id: '.vyn:StyleApply?Style:string=Standard', text: 'Clear formatting' }],
    ParagraphStyles: [...styles.keys()],
    CellStyles: [],
    HeaderFooter: [],
  },
  '.vyn:LanguageStatus': Object.entries(languages).map(([code, name]) => `${name};${code}`),
};
