import type { Control } from '../frame/frame-parts';
import { closeAllDialogs, openDialog } from '../kit/dialog';
import type { MapEvents } from '../map/events';
import type { Map as DocumentMap } from '../map/map';

interface Language {
  translated: string;
  neutral: string;
  iso: string;
}

const command = '.vyn:LanguageStatus';

/** In which language the spelling is checked, if in any. */
export class LanguageDialog implements Control {
  private map!: DocumentMap;
  private _languages: Language[] = [];

  onAdd(map: DocumentMap): void {
    this.map = map;
    map.on('commandvalues', (event) => this._onCommandValues(event));
    map.on('languagedialog', () => this._onLanguageDialog());
  }

  private _onCommandValues({ commandName, commandValues }: MapEvents['commandvalues']): void {
    if (commandName !== command || !Array.isArray(commandValues)) return;
    this._languages = commandValues
      .map((value) => {
        const [neutral = '', iso = ''] = String(value).split(';');
        return { translated: _(neutral), neutral, iso };
      })
      .sort((a, b) => (a.translated < b.translated ? -1 : Number(a.translated > b.translated)));
  }

  private _getSelectedLanguageCode(): string {
    const [, code] = String(this.map.stateChangeHandler.getItemValue(command) ?? '').split(';');
    if (code) return code;
    app.console.error('Language code not found');
    return '-';
  }

  private _onLanguageDialog(): void {
    const code = this._getSelectedLanguageCode();
    const table = document.createElement('table');
    table.className = 'qo-menu';
    const addRow = (text: string, name: string, neutral: string, isCurrent: boolean): void => {
      const row = table.insertRow();
      row.classList.toggle('highlighted', isCurrent);
      const button = document.createElement('button');
      button.type = 'button';
      button.textContent = text;
      button.title = name;
      button.addEventListener('click', () => this._onItemSelected(neutral));
      row.insertCell().append(button);
    };
    const none = _('None (Do not check spelling)');
    addRow(none, none, 'LANGUAGE_NONE', code === '-');
    for (const { iso, translated, neutral } of this._languages)
      addRow(iso || translated, translated, neutral, code !== '-' && iso.includes(code));
    openDialog({
      content: table,
      contentClass: 'language-dialog',
      buttons: [{ label: _('Cancel'), answer: 'cancel' }],
    });
  }

  private _onItemSelected(neutral: string): void {
    this.map.sendVynCommand(`${command}?Language:string=${encodeURIComponent(`Default_${neutral}`)}`);
    closeAllDialogs();
  }
}
