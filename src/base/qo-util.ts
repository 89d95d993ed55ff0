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

  /** Rectangles that only touch don't intersect. */
  _doRectanglesIntersect([x1, y1, w1, h1]: Rectangle, [x2, y2, w2, h2]: Rectangle): boolean {
    return (
      Math.abs(x1 + w1 / 2 - (x2 + w2 / 2)) < (w1 + w2) / 2 &&
      Math.abs(y1 + h1 / 2 - (y2 + h2 / 2)) < (h1 + h2) / 2
    );
  },

  _getIntersectionRectangle(r1: Rectangle, r2: Rectangle): Rectangle | null {
    if (!QOUtil._doRectanglesIntersect(r1, r2)) return null;
    const x = Math.max(r1[0], r2[0]);
    const y = Math.max(r1[1], r2[1]);
    return [x, y, Math.min(r1[0] + r1[2], r2[0] + r2[2]) - x, Math.min(r1[1] + r1[3], r2[1] + r2[3]) - y];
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
