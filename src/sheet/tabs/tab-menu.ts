import type { MenuMap } from '../../dialogs/menu-tree';
import { tellMoved } from '../../channel/outage';
import { askToConfirm } from '../../kit/confirm';
import { openLastingDialog } from '../../map/lasting-dialog';
import type { DocumentMap } from '../../map/map';
import { moveSheetBefore } from './move-sheet';

/** A sheet as it was when the user pointed at it. */
export interface PointedSheet {
  part: number;
  name: string;
}

type Entry = [key: string, name: string, callback: () => void, isShown?: boolean];

/** What one can do with a sheet. Others may move or remove sheets meanwhile, so all goes by the sheet's name. */
export class TabMenu {
  constructor(private readonly map: DocumentMap) {}

  /** At the tab, or in the panel of phones. */
  open(tab: HTMLElement, sheet: PointedSheet): void {
    const { map } = this;
    if (map.isPermissionEdit()) map.fire('openmenu', { menu: this.entriesFor(sheet), at: tab });
  }

  private entriesFor(sheet: PointedSheet): MenuMap {
    const { map } = this;
    const hasOthers = map.getNumberOfVisibleParts() > 1;
    const isPhone = mode.isMobile();
    const moveOrCopy = (): void => this.withPart(sheet, () => map.sendVynCommand('.vyn:Move'), true);
    const removal: Entry = ['.vyn:Remove', labelOf('.vyn:Remove'), () => this.remove(sheet), hasOthers];
    const entries: Entry[] = [
      ['insertsheetbefore', _('Insert sheet before this'), () => this.insert(sheet, 0)],
      ['insertsheetafter', _('Insert sheet after this'), () => this.insert(sheet, 1)],
      ...(isPhone ? [] : [removal]),
      ['.vyn:Name', labelOf('.vyn:RenameTable'), () => this.rename(sheet)],
      ['.vyn:Show', labelOf('.vyn:Show'), () => map.showPage(), map.hasAnyHiddenPart()],
      ...(isPhone ? [removal] : []),
      [
        '.vyn:Hide',
        labelOf('.vyn:Hide'),
        () => this.withPart(sheet, (part) => map.hidePage(part)),
        hasOthers,
      ],
      ['movesheetleft', _('Move Sheet Left'), () => this.move(sheet, -1), hasOthers],
      ['movesheetright', _('Move Sheet Right'), () => this.move(sheet, 1), hasOthers],
      ['.vyn:Move', labelOf('.vyn:Move'), moveOrCopy, hasOthers && !isPhone],
      ['.vyn:CopyTab', _('Copy Sheet...'), moveOrCopy, !hasOthers && !isPhone],
    ];
    const shown = entries.filter(([, , , isShown = true]) => isShown);
    return Object.fromEntries(shown.map(([key, name, callback]) => [key, { name, callback }]));
  }

  /** Nothing happens to a sheet that is gone, or is no longer the one that the core would take. */
  private withPart({ name }: PointedSheet, act: (part: number) => void, isForShown = false): void {
    const { map } = this;
    const part = map.docLayer?.sheets?.sheetNames.indexOf(name) ?? -1;
    if (part < 0 || (isForShown && part !== map.getCurrentPartNumber())) tellMoved(map);
    else act(part);
  }

  private insert(sheet: PointedSheet, offset: 0 | 1): void {
    this.withPart(sheet, (part) => this.map.insertPage(part + offset));
  }

  private remove(sheet: PointedSheet): void {
    const question = _('Are you sure you want to delete sheet, %sheet%?').replace(
      '%sheet%',
      () => sheet.name,
    );
    askToConfirm(question, () => this.withPart(sheet, (part) => this.map.deletePage(part)));
  }

  rename(sheet: PointedSheet): void {
    if (!this.map.isPermissionEdit()) return;
    openLastingDialog(this.map, {
      field: {
        id: 'rename-tabulo-sheet-modal',
        name: 'sheetname',
        type: 'text',
        label: _('Enter new sheet name'),
        required: true,
        value: sheet.name,
      },
      buttons: [
        { label: _('Cancel'), answer: 'cancel' },
        { label: _('OK'), answer: 'ok', kind: 'primary' },
      ],
      onAnswer: (answer, name) => {
        if (answer === 'ok' && name !== sheet.name)
          this.withPart(sheet, (part) => this.map.renamePage(name, part));
      },
    });
  }

  /** Past the next sheet that one sees, and the hidden ones before it. */
  private move(sheet: PointedSheet, step: 1 | -1): void {
    const { map } = this;
    const moveOn = (part: number): void => {
      let next = part + step;
      while (map.isHiddenPart(next)) next += step;
      if (next >= 0 && next < map.getNumberOfParts()) moveSheetBefore(map, step < 0 ? next + 1 : next + 2);
    };
    this.withPart(sheet, moveOn, true);
  }
}

function labelOf(command: string): string {
  return _VYN(command, 'spreadsheet', true);
}
