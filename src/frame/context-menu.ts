import { hasGoneOn } from '../dialogs/gone-on';
import type { MenuMap, MenuMapEntry } from '../dialogs/menu-tree';
import { getMenuStructureForMobileWizard } from '../dialogs/menu-tree';
import type { WidgetNode } from '../dialogs/nodes';
import { openMenu, type Menu, type MenuCommand, type MenuEntry, type MenuOptions } from '../kit/menu';
import type { Place } from '../kit/place';
import { isAtSmallSlides } from '../map/control-focus';
import type { DocumentMap } from '../map/map';
import { isOffered } from './context-menu-commands';
import { placeOfUser } from '../overlay/place-of-user';
import type { Control } from './frame-parts';

/** An item of a menu as the core describes it. */
interface CoreItem {
  type?: string;
  text?: string;
  command?: string;
  enabled?: string;
  checktype?: string;
  checked?: string;
  menu?: CoreItem[];
}

/** Below a finger are the word that it selected and the handles of that, which one may want next. */
const fingerRoomPixels = 64;

/** What one can do where one clicked in the document. The core says what there is, and we show what we can do. */
export class ContextMenu implements Control {
  private map!: DocumentMap;
  private menu: Menu | undefined;
  /** Where a menu opens, by the last press on the document, in client pixels. None after a key. */
  private pressPlace: { x: number; y: number } | undefined;

  onAdd(map: DocumentMap): void {
    this.map = map;
    map.contextMenu = this;
    map.on('qocontextmenu', (menu) => this.onContextMenu(menu));
    map.on('openmenu', ({ menu, at }) => this.open(menu, at));
    map.on('mousedown', (event) => this.onPress(event));
    const forgetPress = (): void => (this.pressPlace = undefined);
    window.addEventListener('keydown', forgetPress, { capture: true, passive: true });
    map.on('closepopups', () => this.menu?.close());
  }

  /** Also called for touches, which the map does not tell as presses. */
  onPress({ originalEvent }: { originalEvent: MouseEvent }): void {
    const { clientX, clientY } = originalEvent;
    this.pressPlace = { x: clientX, y: clientY + (mode.isDesktop() ? 0 : fingerRoomPixels) };
    this.menu?.close();
  }

  onContextMenu({ menu }: WidgetNode): void {
    const { map } = this;
    if (!map.isPermissionEdit() || !Array.isArray(menu) || hasGoneOn()) return;
    const structure = this.createStructure(this.addDelete(menu));
    const isAboutSpelling = Object.keys(structure).some((key) => key.includes('.vyn:SpellCheckIgnore'));
    const run = ({ id = '' }: MenuCommand): void => this.run(id, isAboutSpelling);
    if (this.pressPlace) this.open(structure, this.pressPlace, run);
    else this.open(structure, placeOfKeyboard(map), run, { startsAt: 'first' });
  }

  private open(
    structure: MenuMap,
    at: Place,
    onSelect?: (entry: MenuCommand) => void,
    options?: MenuOptions,
  ): void {
    const { map } = this;
    this.menu?.close();
    if (Object.keys(structure).length === 0) return;
    if (map.uiManager.phonePanel) {
      map.fire('mobilewizard', { data: getMenuStructureForMobileWizard(structure) });
      return;
    }
    this.menu = openMenu(at, toMenuEntries(structure), onSelect, options);
  }

  private run(command: string, isAboutSpelling: boolean): void {
    const { map } = this;
    if (map.clipboard?.filterExecCopyPaste(command)) return;
    map.sendVynCommand(command);
    // The word was selected only to show what is meant.
    if (isAboutSpelling) map.docLayer?.textSelections.clear();
    map.focus(map.canAcceptKeyboardInput());
  }

  /** A selected shape can be deleted, too. */
  addDelete(menu: CoreItem[]): CoreItem[] {
    const paste = menu.findLastIndex(({ command }) => command === '.vyn:Paste');
    if (paste < 0 || !this.map.docLayer?.graphicSelection.isAny) return menu;
    return menu.toSpliced(paste + 1, 0, { type: 'command', command: '.vyn:Delete', text: _('Delete') });
  }

  /** By command, in the order of the core's items. What we can't do is left out, and so are lines between nothing. */
  createStructure(menu: CoreItem[]): MenuMap {
    const structure: MenuMap = {};
    let separators = 0;
    let submenus = 0;
    let pendingSeparator = false;
    const add = (key: string, entry: MenuMapEntry): void => {
      // The same command again takes the place of the first.
      if (pendingSeparator && !(key in structure)) {
        structure[`sep${(separators += 1)}`] = '---------';
        pendingSeparator = false;
      }
      structure[key] = entry;
    };
    for (const item of menu.map(mergePasteSpecial)) {
      const { type, text = '', command = '' } = item;
      if (item.enabled === 'false') continue;
      if (type === 'separator') pendingSeparator = Object.keys(structure).length > 0;
      else if (type === 'command' && this.isOffered(command)) {
        const name = this.labelOf(item);
        const icon = item.checked === 'true' && iconOf[item.checktype ?? ''];
        add(command, { name, isHtmlName: true, ...(icon && { icon }) });
      } else if (type === 'menu') {
        const items = this.createStructure(item.menu ?? []);
        if (Object.keys(items).length === 0) continue;
        add(`submenu${(submenus += 1)}`, { name: removeAccessKey(_(text)), command, items });
      }
    }
    return structure;
  }

  private isOffered(command: string): boolean {
    // With arguments, it is about the font of a word that the spelling marks.
    if (command === '.vyn:FontDialog') return false;
    return isOffered(nameOf(command), this.map.docLayer?.docType ?? 'text');
  }

  private labelOf({ text = '', command = '' }: CoreItem): string {
    // Words of the document are no words of ours.
    if (nameOf(command) === 'SpellCheckApplySuggestion') return text.replace(' ', '\u00a0');
    const hasOwnText =
      command.includes('?') || ['None', 'FontDialogForParagraph', 'Delete'].includes(nameOf(command));
    if (hasOwnText) return _(removeAccessKey(text)).replace(' ', '\u00a0');
    // Some commands have a label for texts only.
    const labels = [this.map.docLayer?.docType, 'text'].map((kind) => _VYN(command, kind, true));
    return labels.find((label) => label !== nameOf(command)) ?? labels[0]!;
  }
}

const iconOf: Record<string, string | undefined> = { checkmark: 'qo-checkmark', radio: 'radio' };

function nameOf(command: string): string {
  return command.slice('.vyn:'.length).replace(/\?.*/s, '');
}

/** The core has a submenu of formats for it, and we ask for the format ourselves. */
function mergePasteSpecial(item: CoreItem): CoreItem {
  const first = item.menu?.[0];
  if (item.type !== 'menu' || !first || removeAccessKey(item.text ?? '') !== 'Paste Special') return item;
  return {
    ...item,
    type: first.type,
    text: _('Paste Special'),
    command: '.vyn:PasteSpecial',
    menu: undefined,
  };
}

function toMenuEntries(structure: MenuMap): MenuEntry[] {
  return Object.entries(structure).map(([id, entry]): MenuEntry => {
    if (typeof entry === 'string') return { type: 'separator' };
    const { name = '', icon, items, callback: onSelect } = entry;
    if (items) return { text: name, items: toMenuEntries(items) };
    return { id, text: name, onSelect, checked: Boolean(icon), ...(icon === 'radio' && { type: 'radio' }) };
  });
}

/**
 * Below what one writes in or has selected, in client pixels. Like a pointer, it stays within the document, or it is at the
 * small slide that has the keyboard.
 */
function placeOfKeyboard(map: DocumentMap): Place {
  const { activeElement } = document;
  if (activeElement && isAtSmallSlides()) return activeElement;
  const { x, y, width, height } = map.getContainer().getBoundingClientRect();
  const corner = map.latLngToContainerPoint(placeOfUser(map).getSouthWest());
  return {
    x: x + Math.max(0, Math.min(corner.x, width)),
    y: y + Math.max(0, Math.min(corner.y, height)),
  };
}
