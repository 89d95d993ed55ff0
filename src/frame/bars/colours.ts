import { colorPalettePopup } from '../../kit/colour-palette';
import type { Bar, BarItem } from '../../kit/toolbar';
import type { WidgetNode } from '../../map/events';
import type { DocumentMap } from '../../map/map';

/** Each kind of document knows its colours by other commands. */
const slideCommands = { fontcolor: 'Color', backcolor: 'CharBackColor' };
const commands: Record<string, Record<string, string>> = {
  text: { fontcolor: 'FontColor', backcolor: 'BackColor', backgroundcolor: 'BackgroundColor' },
  spreadsheet: { fontcolor: 'Color', backgroundcolor: 'BackgroundColor' },
  presentation: slideCommands,
  drawing: slideCommands,
};

/** What a colour that is picked there is sent as. Phones have one item for both backgrounds. */
export function colourCommandOf(map: DocumentMap, id: string): string | undefined {
  if (!isColourItem(id)) return undefined;
  const ofDocument = commands[map.docLayer?.docType ?? 'text'];
  return ofDocument?.[id] ?? ofDocument?.['backgroundcolor'];
}

export function isColourItem(id: string): boolean {
  return id === 'fontcolor' || id === 'backcolor' || id === 'backgroundcolor';
}

/** For the `onShow` of colour items. What is picked comes back as a click of the item. */
export function showColorPicker(item: BarItem, bar: Bar): void {
  const { id = '', color, transparent = true } = item;
  const element = bar.elementOf(id);
  if (!element) return;
  colorPalettePopup(element, { color, transparent }, (picked) => {
    if (picked !== undefined) bar.click(id, picked);
  });
}

/** `color` is six hexadecimal digits, or "" for none. */
export function applyColour(map: DocumentMap, id: string, color: string): void {
  const command = commands[map.docLayer?.docType ?? '']?.[id];
  if (!command || !map.isPermissionEdit()) return;
  const value = color ? Number.parseInt(color.replace('#', ''), 16) : -1;
  map.sendVynCommand(`.vyn:${command}`, { [command]: { type: 'long', value } });
  map.focus();
}

/** The palette of phones, which their bottom panel shows. */
export function describeColourPanel(map: DocumentMap, id: 'fontcolor' | 'backcolor'): WidgetNode {
  return {
    id: 'colorpicker',
    type: 'window',
    text: id === 'fontcolor' ? _('Font Color') : _('Highlight Color'),
    enabled: true,
    vertical: true,
    children: [{ type: 'toolitem', text: '', command: `.vyn:${colourCommandOf(map, id)}`, nosubmenu: true }],
  };
}
