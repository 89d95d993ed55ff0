/*
 * Builds the row for a colour command, with a sample of the current colour and a picker as the
 * content it opens. Row and picker share the sample element, so a choice repaints the row without
 * building it again, and then goes to sendColour.
 */
import type { BuildWidget } from '../builder';
import { currentColour, sendColour } from '../widgets/colour-commands';
import { cleanLabel, ownTitle } from '../labels';
import { buildExplorableEntry } from '../widgets/explorable';
import { iconAddress } from '../widgets/icons';
import { ColorPicker } from './colour-picker';

/** A row with the colour in force, which opens the picker. */
export const colourControl: BuildWidget = (parent, node, builder) => {
  const { command = '' } = node;
  // Has to come before the title is looked up by id. Without an id, ".vyn:FontColor" gives
  // "FontColor".
  node.id ||= command.replace('.vyn:', '');
  node.text = titleOf(node.id) ?? cleanLabel(node.text);
  const sample = document.createElement('span');
  sample.className = 'color-sample-selected';
  const picker = new ColorPicker(sample, {
    selectedColor: currentColour(node, builder),
    pseudoColour: command === '.vyn:FontColor' || command === '.vyn:Color' ? 'auto' : 'no',
    selectionCallback: (colour) => sendColour(builder, node, colour),
  });
  // The arrow function keeps `this` bound to the picker.
  const content = { ...picker.getContainer(), onshow: () => picker.onShow() };
  buildExplorableEntry(parent, node, content, builder, { value: sample, icon: iconAddress(command) });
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
      return ownTitle(id);
  }
}
