/*
 * Builds the menu of the current sheet's tab and carries out what the user picks. Each build takes
 * the entries that fit the sheets and the device, and remembers which sheet it was made for. A
 * picked entry runs only through the `ifStillAt` check with that sheet, because the callbacks read
 * the current part number anew. Removing and renaming wait for a dialog, so they check a second
 * time when the answer comes.
 */
import type { MenuMap } from '../../dialogs/menu-tree';
import { askToConfirm } from '../../kit/confirm';
import { openLastingDialog } from '../../map/lasting-dialog';
import type { DocumentMap } from '../../map/map';
import type { Part, WayToPart } from '../../pages/way-to-part';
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
    // Hidden sheets do not count, so the last visible one can be neither removed nor hidden.
    const hasOthers = map.getNumberOfVisibleParts() > 1;
    const isPhone = mode.isMobile();
    // Two entries share this command. Off phones exactly one of them shows: `.vyn:Move` with other
    // visible sheets, `.vyn:CopyTab` without.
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
    const { way, sheet } = this;
    // An entry without a fourth value is shown.
    const shown = entries.filter(([, , , isShown = true]) => isShown);
    const run = (act: () => void): void => {
      // Who came by keyboard goes on in the sheet. The tab may be that of another one now.
      if (document.activeElement?.matches('.spreadsheet-tab')) map.focus();
      way.ifStillAt(sheet, act);
    };
    return Object.fromEntries(shown.map(([key, name, act]) => [key, { name, callback: () => run(act) }]));
  }

  private get part(): number {
    return this.map.getCurrentPartNumber();
  }

  private get name(): string {
    return this.map.docLayer!.sheets!.sheetNames[this.part]!;
  }

  private get way(): WayToPart {
    return this.map.docLayer!.sheets!.way;
  }

  private get sheet(): Part {
    return this.way.partAt(this.part);
  }

  private remove(): void {
    const { map, name, way, sheet } = this;
    // A function as replacement puts the name in as it is. As a plain string, a sheet named `A$&B`
    // would appear as `A%sheet%B`.
    const question = _('Are you sure you want to delete sheet, %sheet%?').replace('%sheet%', () => name);
    askToConfirm(question, () => way.ifStillAt(sheet, () => map.deletePage()));
  }

  rename(): void {
    const { map, name: value, way, sheet } = this;
    // A double click on a tab comes here without passing `open`, so the permission is checked
    // again.
    if (!map.isPermissionEdit()) return;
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
        // An unchanged name sends nothing. The part number is read only now, as the sheet may have
        // a new one since the dialog opened.
        if (answer === 'ok' && name !== value) way.ifStillAt(sheet, () => map.renamePage(name, this.part));
      },
    });
  }

  /** Past the next sheet that one sees, and the hidden ones before it. */
  private move(step: 1 | -1): void {
    const { map } = this;
    let next = this.part + step;
    while (map.isHiddenPart(next)) next += step;
    // The target counts from 1. With sheet 1 hidden, sheet 2 going left finds `next` 0 and passes
    // 1; sheet 0 going right finds 2 and passes 4, behind it. At either end nothing happens.
    if (next >= 0 && next < map.getNumberOfParts()) moveSheetBefore(map, step < 0 ? next + 1 : next + 2);
  }
}

function labelOf(command: string): string {
  return _VYN(command, 'spreadsheet', true);
}
