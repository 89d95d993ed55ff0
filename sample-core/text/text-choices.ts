import { fontChoices } from '../shared/fonts';
import { languages } from './commands/languages';
import { styles } from './layout/styles';

/** What pages offer for texts, by the commands that take it. */
export const textChoices = {
  '.vyn:CharFontName': fontChoices,
  '.vyn:StyleApply': {
    Commands: [{ id: '.vyn:StyleApply?Style:string=Standard', text: 'Clear formatting' }],
    ParagraphStyles: [...styles.keys()],
    CellStyles: [],
    HeaderFooter: [],
  },
  '.vyn:LanguageStatus': Object.entries(languages).map(([code, name]) => `${name};${code}`),
};
