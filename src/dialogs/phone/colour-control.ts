import type { BuildWidget } from '../builder';
import { _getCurrentColor, _sendColorCommand } from '../colour-commands';
import { _cleanText, _getTitleForControlWithId } from '../texts';
import { _explorableEntry } from '../widgets/explorable';
import { _createIconURL } from '../widgets/icons';
import { ColorPicker } from './colour-picker';

/** A row with the colour in force, which opens the picker. */
export const colourControl: BuildWidget = (parent, node, builder) => {
  const { command = '' } = node;
  node.id ||= command.replace('.vyn:', '');
  node.text = titleOf(node.id) ?? _cleanText(node.text);
  const sample = document.createElement('span');
  sample.className = 'color-sample-selected';
  const picker = new ColorPicker(sample, {
    selectedColor: _getCurrentColor(node, builder),
    pseudoColour: command === '.vyn:FontColor' || command === '.vyn:Color' ? 'auto' : 'no',
    selectionCallback: (colour) => _sendColorCommand(builder, node, colour),
  });
  const content = { ...picker.getContainer(), onshow: () => picker.onShow() };
  _explorableEntry(parent, node, content, builder, { value: sample, icon: _createIconURL(command) });
  return false;
};

function titleOf(id: string): string | undefined {
  switch (id) {
    case 'fillattr':
      return _('Background Color');
    case 'fillattr2':
      return _('Gradient Start');
    case 'fillattr3':
      return _('Gradient End');
    default:
      return _getTitleForControlWithId(id);
  }
}
