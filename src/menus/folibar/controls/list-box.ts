/*
 * Makes the builder for the combo boxes and list boxes of the toolbar. Font names and sizes are
 * handed to the map, which gets `signal` along with the select. Other lists become a select box
 * whose values are positions in `entries`, and a choice goes to the builder's callback. The result
 * is false in each case, also where nothing is built.
 */
import type { BuildWidget } from '../../../dialogs/builder';
import type { ListNode } from '../../../dialogs/widgets/list-box';
import { cleanLabel } from '../../../dialogs/labels';
import { attachSelectBox } from '../../../kit/select-box';
import { iosFontButton } from './ios-font-button';

/** Fonts and their sizes are the lists of the document. All others tell the core what one has chosen. */
export function listBox(signal: AbortSignal): BuildWidget {
  return (parent, node: ListNode, builder) => {
    const { map } = builder;
    const { id, command, text, entries = [], selectedEntries = [] } = node;
    const isStyles = command === '.vyn:StyleApply' && map.docLayer?.docType === 'spreadsheet';
    if (!id || entries.length === 0 || isStyles) return false;
    if (globalThis.ThisIsTheiOSApp && id === 'fontnamecombobox') return iosFontButton(parent, node, builder);
    const box = builder.append(parent, 'div', 'ui-combobox');
    box.id = id;
    const select = builder.append(box, 'select', selectClasses[id] ?? 'values-select');
    if (id === 'fontnamecombobox') map.createFontSelector(select, signal);
    else if (id === 'fontsize' || id === 'fontsizecombobox') map.createFontSizeSelector(select, signal);
    else {
      const list = attachSelectBox(select, {
        placeholder: cleanLabel(text) || _('Choose from a list'),
        entries: entries.map((entry, index) => ({ value: String(index), text: entry })),
        onSelect: (index) => {
          // Position and text go together: choosing the second of General and Date sends `1;Date`.
          builder.callback('combobox', 'selected', box, `${index};${entries[Number(index)]}`);
          map.focus();
        },
      });
      // A given selection counts first, then the position of `text`. When `text` is not among the
      // entries either, the value is `-1`, which no entry has.
      list.setValue(String(selectedEntries[0] ?? entries.indexOf(text ?? '')));
    }
    return false;
  };
}

/** Sizes are short, and names of fonts are long. */
const selectClasses: Record<string, string> = {
  fontnamecombobox: 'fonts-select',
  fontsize: 'fontsizes-select',
  fontsizecombobox: 'fontsizes-select',
};
