import { colorPalettePopup } from '../../kit/colour-palette';
import type { CommandState } from '../../map/state-change-handler';
import type { BuildWidget } from '../builder';
import { currentColour, lastColours, sendColour } from './colour-commands';
import { followCommandState } from '../command-states';
import { cleanLabel, ownTitle } from '../labels';
import { docTypeOf } from './icons';
import { buildToolButton } from './tool-button';

const none = 'transparent';
/** These have an automatic colour, but always one. */
const alwaysColoured = ['.vyn:FontColor', '.vyn:Color'];
/** Shapes may have none, and before one is selected, nobody knows any. The core tells black, too: as 0. */
const ofShapes = ['.vyn:FillColor', '.vyn:XLineColor'];

/** Applies the colour that was used last. Its arrow opens the palette. */
export const colorlistbox: BuildWidget = (parent, node, builder) => {
  if (!node.command) return false;
  if (node.command === '.vyn:Color' && docTypeOf(builder.map) === 'text') node.command = '.vyn:FontColor';
  const { command } = node;
  // The button takes an id of its own, but this one decides how the colour is sent.
  const target = { id: node.id || command.replace('.vyn:', ''), command };
  node.text = cleanLabel(ownTitle(target.id) ?? node.text) || _VYN(command);

  const apply = (): void => {
    const colour = lastColours[command];
    if (colour) sendColour(builder, target, colour.replace('#', ''));
    else choose();
  };
  const choose = (): void => {
    if (container.classList.contains('disabled')) return;
    const options = {
      color: (lastColours[command] ?? none).replace(/#|transparent/, ''),
      transparent: !alwaysColoured.includes(command),
    };
    colorPalettePopup(container, options, (digits) => {
      if (digits === undefined) return;
      lastColours[command] = digits ? `#${digits}` : none;
      show();
      apply();
      // In a dialog, one goes on there.
      if (!container.closest('[role=dialog]')) builder.map.focus();
    });
  };
  const show = (state?: CommandState): void => {
    const isNone = ofShapes.includes(command) && !/^\d/.test(String(state));
    const colour = lastColours[command] ?? (isNone ? '#' : currentColour(target, builder));
    if (colour !== '#') lastColours[command] = colour;
    bar.style.backgroundColor = colour === '#' ? none : colour;
    setPickerOutline(bar);
  };

  // Its own arrow stands in place of the one that would ask the core for a menu.
  node['dropdown'] = false;
  const { container, face } = buildToolButton(parent, node, builder, { onClick: apply });
  container.classList.add('has-dropdown--color');
  const bar = builder.append(face, 'span', 'selected-color');
  const arrow = builder.append(container, 'button', 'arrowbackground');
  arrow.type = 'button';
  arrow.ariaLabel = `${node.text}: ${_('Colors')}`;
  arrow.ariaHasPopup = 'dialog';
  builder.append(arrow, 'i', 'vynarrow');
  arrow.addEventListener('click', (event) => {
    event.stopPropagation();
    choose();
  });
  followCommandState(builder.map, command, container, show);
  return false;
};

/** Black would be lost beside the icon's own lines. */
export function setPickerOutline(bar: HTMLElement | undefined): void {
  if (!bar) return;
  const isBlack = ['#000000', 'rgb(0, 0, 0)'].includes(bar.style.backgroundColor);
  bar.style.borderColor = isBlack ? '#6a6a6a' : 'var(--color-line)';
}
