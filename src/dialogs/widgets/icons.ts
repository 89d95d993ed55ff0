import { imageAddress } from '../../base/resource-address';
import type { DocumentMap } from '../../map/map';

const paragraphIcons: Record<string, string> = {
  AlignLeft: 'LeftPara',
  AlignRight: 'RightPara',
  AlignHorizontalCenter: 'CenterPara',
  AlignBlock: 'JustifyPara',
};

/** The address of the icon for a command, with its arguments if it has any, or for an id. */
export function iconAddress(name: string | undefined): string {
  return name ? imageAddress(`lc_${iconName(name)}.svg`) : '';
}

export function iconName(command: string): string {
  const encoded = encodeURIComponent(command.replace(/^\.vyn:/, '')).replaceAll('%', '');
  const icon = Object.hasOwn(paragraphIcons, encoded) ? paragraphIcons[encoded]! : encoded;
  return icon.toLowerCase();
}

const languageIcons: Record<string, string> = {
  'LanguageStatus?Language:string=Current_LANGUAGE_NONE': 'selectionlanugagenone',
  'LanguageStatus?Language:string=Current_RESET_LANGUAGES': 'selectionlanugagedefault',
  'LanguageStatus?Language:string=Paragraph_LANGUAGE_NONE': 'paragraphlanugagenone',
  'LanguageStatus?Language:string=Paragraph_RESET_LANGUAGES': 'paragraphlanugagedefault',
};

/** The name of a menu entry's icon. Commands that carry a word or a language share theirs. */
export function menuIconName(command: string, docType: string): string {
  if (command.includes('?')) {
    if (command.includes('SpellCheckIgnoreAll')) return 'spellcheckignoreall';
    if (command.includes('SpellCheckIgnore')) return 'spellcheckignore';
    if (Object.hasOwn(languageIcons, command)) return languageIcons[command]!;
    if (docType === 'spreadsheet' || docType === 'presentation') {
      if (command.includes('LanguageStatus?Language:string=Paragraph_')) return 'paragraphlanugagesuggestion';
      if (command.includes('LanguageStatus?Language:string=Current_')) return 'selectionlanugagesuggestion';
    }
  }
  return command.toLowerCase();
}

const commandWithoutIcon = ['InsertPageHeader', 'InsertPageFooter', 'None'];

export function hasIcon(command: string, docType: string): boolean {
  const name = command.replace(/^\.vyn:/, '');
  if (!name.includes('?')) return !commandWithoutIcon.some((listed) => listed.startsWith(name));
  if (name.includes('SpellCheckIgnore')) return true;
  const hasLanguageIcons = docType === 'spreadsheet' || docType === 'presentation';
  return (hasLanguageIcons && name.includes('LanguageStatus')) || Object.hasOwn(languageIcons, name);
}

/** The icon before a menu entry; nothing for commands that have none in this kind of document. */
export function createMenuIcon(command: string | undefined, map: DocumentMap): HTMLElement | undefined {
  const docType = docTypeOf(map);
  if (!command || !hasIcon(command, docType)) return undefined;
  const name = menuIconName(command, docType);
  const icon = document.createElement('span');
  icon.className = `menu-entry-icon ${name}`;
  icon.append(createEntryImage(imageAddress(`lc_${encodeURIComponent(name)}.svg`)));
  return icon;
}

/** An image beside a text that says it all, so nobody misses one that can't be loaded. */
export function createEntryImage(address: string): HTMLImageElement {
  const image = document.createElement('img');
  image.alt = '';
  image.src = address;
  image.addEventListener('error', () => (image.hidden = true));
  return image;
}

export function docTypeOf(map: DocumentMap): string {
  return map.docLayer?.docType ?? '';
}
