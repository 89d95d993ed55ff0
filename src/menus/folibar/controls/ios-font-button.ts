import type { BuildWidget } from '../../../dialogs/builder';
import { followCommandState } from '../../../dialogs/command-states';
import type { ListNode } from '../../../dialogs/widgets/list-box';

/** In the iOS app, the system's own list offers the fonts, and calls back with the name of the one that was chosen. */
export const iosFontButton: BuildWidget = (
  parent,
  { text, entries = [], selectedEntries = [] }: ListNode,
  builder,
) => {
  const { map } = builder;
  const box = builder.append(parent, 'div', 'select-box ui-combobox');
  box.id = 'fontnamecombobox';
  const button = builder.append(box, 'button', 'menubutton');
  button.type = 'button';
  button.textContent = entries[Number(selectedEntries[0])] ?? text ?? '';
  followCommandState(map, '.vyn:CharFontName', box, (state) => {
    if (state !== undefined) button.textContent = String(state) || _('Font Name');
  });
  globalThis.MagicFontNameCallback = (name) => {
    button.textContent = name;
    map.applyFont(name);
    map.focus();
  };
  button.addEventListener('click', () => postMobileMessage('FONTPICKER'));
  return false;
};
