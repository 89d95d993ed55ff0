/*
 * Lets the user pick the language for spelling when the map fires "languagedialog". Each opening
 * reads the current code from the state of the language command, lists afresh what the core offers
 * and builds a table with one button per row. A click sends the choice with the scope "Default"
 * and closes the dialog.
 */
import type { Control } from '../frame/frame-parts';
import { openDialog } from '../kit/dialog';
import type { DocumentMap } from '../map/map';
import { languageCommand, listLanguages } from './languages';

const command = '.vyn:LanguageStatus';

/** In which language the spelling is checked, if in any. */
export class LanguageDialog implements Control {
  private map!: DocumentMap;

  onAdd(map: DocumentMap): void {
    this.map = map;
    map.on('languagedialog', () => this.open());
  }

  /**
   * The state reads "name;code", so "German;de-DE" gives "de-DE". Without a code, "-" stands for
   * no spelling and highlights the first row.
   */
  private currentCode(): string {
    const [, code] = String(this.map.stateChangeHandler.getItemValue(command) ?? '').split(';');
    if (code) return code;
    app.console.error('Language code not found');
    return '-';
  }

  private open(): void {
    const code = this.currentCode();
    const table = document.createElement('table');
    table.className = 'qo-menu';
    const addRow = (text: string, title: string, language: string, isCurrent: boolean): void => {
      const row = table.insertRow();
      row.classList.toggle('highlighted', isCurrent);
      const button = document.createElement('button');
      button.type = 'button';
      button.textContent = text;
      button.title = title;
      // The dialog is declared further down, which works because it is read only on a click, after
      // openDialog has returned.
      button.addEventListener('click', () => {
        this.map.sendVynCommand(languageCommand('Default', language));
        dialog.close();
      });
      row.insertCell().append(button);
    };
    const none = _('None (Do not check spelling)');
    addRow(none, none, 'LANGUAGE_NONE', code === '-');
    const languages = listLanguages(this.map.docLayer?.commandValues.languages ?? []);
    // "-" is kept out of the comparison because codes such as "en-US" contain it, and all their
    // rows would be highlighted.
    for (const { code: iso, label, name } of languages)
      addRow(iso || label, label, name, code !== '-' && iso.includes(code));
    const dialog = openDialog({
      content: table,
      changesDocument: true,
      contentClass: 'language-dialog',
      buttons: [{ label: _('Cancel'), answer: 'cancel' }],
    });
  }
}
