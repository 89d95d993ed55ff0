import type { WidgetNode } from '../../../dialogs/nodes';
import type { DocumentType } from '../../../document/document-layer';
import type { DocumentMap } from '../../../map/map';
import { contextLabel, type Item, label, type Tab, toolsOf } from './nodes';
import { sheetTabs } from './sheet-tabs';
import { slideTabs } from './slide-tabs';
import { textTabs } from './text-tabs';

/** What each kind of document has in its toolbar. Made anew for each, as building changes the nodes. */
export function tabsOf(map: DocumentMap, kind: DocumentType): Tab[] {
  if (kind === 'spreadsheet') return sheetTabs(map);
  return kind === 'text' ? textTabs(map) : slideTabs(map, kind);
}

/** Beside the tabs, whichever of them is shown. */
export const shortcutsOf = ({ wopi }: DocumentMap): Item[] => [
  !wopi.HideSaveOption && toolsOf('text').tool('Save', { id: 'save', text: _('Save') }),
];

/** At the end of the top bar, whichever tab is shown. */
export function optionsOf(kind: DocumentType): WidgetNode[] {
  const { tool } = toolsOf('presentation');
  const sidebar = tool('Sidebar', { text: label('Sidebar') });
  if (kind === 'drawing') return [tool('ModifyPage', { text: _('Page layout') }), sidebar];
  if (kind !== 'presentation') return [sidebar];
  const decks = ['ModifyPage', 'SlideChangeWindow', 'CustomAnimation', 'MasterSlidesPanel'];
  return [...decks.map((name) => tool(name, { text: contextLabel(name, 'presentation') })), sidebar];
}
