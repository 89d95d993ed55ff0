import type { Rectangle } from './geometry';

/** One dark colour for each view, in the order of their ids; the tenth view starts over. */
const viewColors = [
  0xc69200, 0x0646a2, 0x579d1c, 0x692b9d, 0xc5000b, 0x008080, 0x8c8400, 0x35556b, 0xd17600,
] as const;

const commandWithoutIcon = ['InsertPageHeader', 'InsertPageFooter', 'None'];

const languageCommandsWithIcon = [
  'LanguageStatus?Language:string=Current_LANGUAGE_NONE',
  'LanguageStatus?Language:string=Current_RESET_LANGUAGES',
  'LanguageStatus?Language:string=Paragraph_LANGUAGE_NONE',
  'LanguageStatus?Language:string=Paragraph_RESET_LANGUAGES',
];

/** Small helpers of the office front end that need no state. */
export const QOUtil = {
  /** View ids start at -1. */
  getViewIdColor(viewId: number): number {
    return viewColors[(viewId + 1) % viewColors.length]!;
  },

  rgbToHex(color: number): string {
    return `#${color.toString(16).padStart(6, '0').slice(-6)}`;
  },

  /** What two rectangles share. Those that only touch share nothing. */
  intersectionOf([x1, y1, w1, h1]: Rectangle, [x2, y2, w2, h2]: Rectangle): Rectangle | null {
    const x = Math.max(x1, x2);
    const y = Math.max(y1, y2);
    const width = Math.min(x1 + w1, x2 + w2) - x;
    const height = Math.min(y1 + h1, y2 + h2) - y;
    return width > 0 && height > 0 ? [x, y, width, height] : null;
  },

  /** The address of one of our own resources. */
  getURL(path: string): string {
    // The phone app has no server: its resources lie beside the page.
    if (!path || (!host && !serviceRoot)) return path;
    return makeHttpUrl(`/browser/${versionPath}${path.startsWith('/') ? '' : '/'}${path}`);
  },

  getImageURL(name: string): string {
    return QOUtil.getURL(`images/${name}`);
  },

  /** "Report.odt" becomes "Report_new.odt"; a name without a dot gets the suffix at its end. */
  generateNewFileName(oldFileName: string, suffix: string): string {
    const dot = oldFileName.lastIndexOf('.');
    const end = dot < 0 ? oldFileName.length : dot;
    return oldFileName.slice(0, end) + suffix + oldFileName.slice(end);
  },

  existsIconForCommand(command: string, docType: string): boolean {
    const name = command.replace(/^\.vyn:/, '');
    if (!name.includes('?')) return !commandWithoutIcon.some((listed) => listed.startsWith(name));
    if (name.includes('SpellCheckIgnore')) return true;
    const hasLanguageIcons = docType === 'spreadsheet' || docType === 'presentation';
    return (hasLanguageIcons && name.includes('LanguageStatus')) || languageCommandsWithIcon.includes(name);
  },

  /** The first node of a widget tree, depth first from `node` itself, whose member `name` is `value`. */
  findItemWithAttributeRecursive<Node extends { children?: Node[] }>(
    node: Node,
    name: keyof Node,
    value: unknown,
  ): Node | null {
    if (node[name] === value) return node;
    for (const child of node.children ?? []) {
      const found = QOUtil.findItemWithAttributeRecursive(child, name, value);
      if (found) return found;
    }
    return null;
  },
};
