import type { MenuMap } from '../../dialogs/menu-tree';
import { askToConfirm } from '../../kit/confirm';
import { openLastingDialog } from '../../map/lasting-dialog';
import type { DocumentMap } from '../../map/map';
import { moveSheetBefore } from './move-sheet';

type Entry = [key: string, name: string, callback: () => void, isShown?: boolean];

/** What one can do with the sheet in sight. */
export class TabMenu {
  constructor(private readonly map: DocumentMap) {}

  /** At the tab, or in the panel of phones. */
  open(tab: HTMLElement): void {
    const { map } = this;
    if (map.isPermissionEdit()) map.fire('openmenu', { menu: this.createMenu(), at: tab });
  }

  private createMenu(): MenuMap {
    const { map } = this;
    const hasOthers = map.getNumberOfVisibleParts() > 1;
    const isPhone = mode.isMobile();
    const moveOrCopy = (): void => void map.sendVynCommand('.vyn:Move');
    const removal: Entry = ['.vyn:Remove', labelOf('.vyn:Remove'), () => this.remove(), hasOthers];
    const entries: Entry[] = [
      ['insertsheetbefore', _('Insert sheet before this'), () => map.insertPage(this.part)],
      ['insertsheetafter', _('Insert sheet after this'), () => map.insertPage(this.part + 1)],
      ...(isPhone ? [] : [removal]),
      ['.vyn:Name', labelOf('.vyn:RenameTable'), () => this.rename()],
      ['.vyn:Show', labelOf('.vyn:Show'), () => map.showPage(), map.hasAnyHiddenPart()],
      ...(isPhone ? [removal] : []),
      ['.vyn:Hide', labelOf('.vyn:Hide'), () => map.hidePage(this.part), hasOthers],
      ['movesheetleft', _('Move Sheet Left'), () => this.move(-1), hasOthers],
      ['movesheetright', _('Move Sheet Right'), () => this.move(1), hasOthers],
      ['.vyn:Move', labelOf('.vyn:Move'), moveOrCopy, hasOthers && !isPhone],
      ['.vyn:CopyTab', _('Copy Sheet...'), moveOrCopy, !hasOthers && !isPhone],
    ];
    const ifStillThere = this.stay();
    const shown = entries.filter(([, , , isShown = true]) => isShown);
    return Object.fromEntries(
      shown.map(([key, name, act]) => [key, { name, callback: () => ifStillThere(act) }]),
    );
  }

  private get part(): number {
    return this.map.getCurrentPartNumber();
  }

  private get name(): string {
    return this.map.docLayer!.sheets!.sheetNames[this.part]!;
  }

  private stay(): (act: () => void) => void {
    return this.map.docLayer!.sheets!.way.stay();
  }

  private remove(): void {
    const { map, name } = this;
    const question = _('Are you sure you want to delete sheet, %sheet%?').replace('%sheet%', () => name);
    const ifStillThere = this.stay();
    askToConfirm(question, () => ifStillThere(() => map.deletePage()));
  }

  rename(): void {
    const { map, name: value } = this;
    if (!map.isPermissionEdit()) return;
    const ifStillThere = this.stay();
    openLastingDialog(map, {
      field: {
        id: 'rename-tabulo-sheet-modal',
        name: 'sheetname',
        type: 'text',
        label: _('Enter new sheet name'),
        required: true,
        value,
      },
      buttons: [
        { label: _('Cancel'), answer: 'cancel' },
        { label: _('OK'), answer: 'ok', kind: 'primary' },
      ],
      onAnswer: (answer, name) => {
        if (answer === 'ok' && name !== value) ifStillThere(() => map.renamePage(name, this.part));
      },
    });
  }

  /** Past the next sheet that one sees, and the hidden ones before it. */
  private move(step: 1 | -1): void {
    const { map } = this;
    let next = this.part + step;
    while (map.isHiddenPart(next)) next += step;
    if (next >= 0 && next < map.getNumberOfParts()) moveSheetBefore(map, step < 0 ? next + 1 : next + 2);
  }
}

function labelOf(command: string): string {
  return _VYN(command, 'spreadsheet', true);
}
