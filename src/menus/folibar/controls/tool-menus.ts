/*
 * Each function opens a menu at a tool and decides what becomes of the id of the chosen entry.
 * Spacings send it as a command, pasting hands it to the clipboard, and pictures run it as an
 * action, so an id that works in one menu need not work in another.
 */
import { listSpacings } from '../../../frame/bars/top-toolbar-items';
import type { MenuEntry } from '../../../kit/menu';
import { openToolMenu } from '../../../dialogs/widgets/tool-menu';
import type { DocumentMap } from '../../../map/map';
import { runAction } from '../../../frame/page-actions';
import { shortcuts } from '../../menu-shortcuts';

// What the tools with an arrow offer. The id of an entry is the command that it sends, unless it says otherwise.

export function openCharacterSpacings(at: HTMLElement, map: DocumentMap): void {
  // The number goes into the command as it is: Tight becomes `.vyn:Spacing?Spacing:short=-30`.
  const entries = [
    { points: -60, text: _('Very Tight') },
    { points: -30, text: _('Tight') },
    { points: 0, text: _('Normal') },
    { points: 60, text: _('Loose') },
    { points: 120, text: _('Very Loose') },
  ].map(({ points, text }) => ({ id: `.vyn:Spacing?Spacing:short=${points}`, text }));
  openToolMenu(map, at, entries, (id) => map.sendVynCommand(id));
}

export function openLineSpacings(at: HTMLElement, map: DocumentMap): void {
  const entries = listSpacings().map(({ type, vyn, img, text = '' }): MenuEntry => {
    if (type === 'break') return { type: 'separator' };
    const id = String(vyn);
    // A state may be held as text or as a boolean. Both forms of true give a tick, and an unknown
    // state gives none.
    const checked = ['true', true].includes(map.stateChangeHandler.getItemValue(id) as string);
    return { id, icon: img, text, checked };
  });
  openToolMenu(map, at, entries, (id) => map.sendVynCommand(id));
}

export function openPasteMenu(at: HTMLElement, map: DocumentMap): void {
  const entries = [
    { id: '.vyn:Paste', hint: shortcuts.PASTE },
    { id: '.vyn:PasteSpecial', hint: shortcuts.PASTE_SPECIAL },
  ].map(({ id, hint }) => ({ id, hint, text: _VYN(id, 'text') }));
  // Without a clipboard a choice does nothing, so this menu is of use only where there is one.
  openToolMenu(map, at, entries, (id) => void map.clipboard?.filterExecCopyPaste(id));
}

export function openPictureSources(at: HTMLElement, map: DocumentMap): void {
  const entries = [
    { id: 'insertgraphic', text: _('Insert Local Image') },
    { id: 'insertgraphicremote', text: _VYN('.vyn:InsertGraphic', '', true) },
  ];
  openToolMenu(map, at, entries, (id) => runAction(map, { id }));
}
