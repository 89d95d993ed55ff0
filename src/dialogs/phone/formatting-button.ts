/*
 * Builds a wide button whose icon and label both come from the node's command. A press hands the
 * button and the command to the builder's callback, and disableWithCommand ties its enabled state
 * to the same command through the map.
 */
import type { BuildWidget } from '../builder';
import { cleanLabel } from '../labels';
import { createEntryImage, iconAddress } from '../widgets/icons';
import { disableWithCommand } from '../widgets/menu-item';

/** Clears what was formatted by hand. It has a row to itself, beside the tools that format. */
export const formattingButton: BuildWidget = (parent, { id, command = '' }, builder) => {
  const classes = `ui-header level-${builder.depth} mobile-wizard-widebutton ui-widget`;
  const button = builder.append(parent, 'button', classes);
  button.type = 'button';
  // An empty id falls back to the fixed one too, not just a missing one.
  button.id = id || 'clearFormatting';
  const left = builder.append(button, 'span', 'ui-header-left');
  const icon = createEntryImage(iconAddress(command));
  icon.className = 'menu-entry-icon';
  left.append(icon);
  builder.append(left, 'span', 'menu-entry-with-icon').textContent = cleanLabel(_VYN(command));
  disableWithCommand(builder.map, command, button);
  button.addEventListener('click', () => builder.callback('toolbutton', 'click', button, command));
  return false;
};
