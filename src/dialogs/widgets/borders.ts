/*
 * Builds a group of buttons, one for each border preset, and marks the one that fits the lines the
 * core has reported. A click hands the preset's number, counted from 1, and the panel's line
 * colour to setBorderStyle, but leaves the marks alone. They follow when a new state of the outer
 * or inner borders arrives, which currentBorderPreset reads from the map's state handler and turns
 * into a preset number.
 */
import { imageAddress } from '../../base/resource-address';
import { borderPresets, setBorderStyle } from '../border-lines';
import type { BuildWidget, WidgetBuilder } from '../builder';
import { currentColour } from './colour-commands';
import { followCommandState } from '../command-states';
import { findNode, type WidgetNode } from '../nodes';

/**
 * The order must be that of the widths in each preset, since currentBorderPreset pairs them by
 * index.
 */
const sides = ['left', 'right', 'bottom', 'top', 'horizontal', 'vertical'];

/** Which lines cells have, in the panel of phones. */
export const borderstyle: BuildWidget = (parent, node, builder) => {
  const caption = builder.append(parent, 'p', 'ui-text');
  caption.id = `${node.id}label`;
  caption.textContent = _('Cell borders');
  const holder = builder.createIdentifiable('div', 'mobile-wizard ui-content vynspan', parent, node);
  holder.role = 'group';
  holder.ariaLabel = caption.textContent;
  const buttons = borderPresets.map(([name], index) => {
    const button = builder.append(holder, 'button', 'ui-content borderbutton');
    button.type = 'button';
    button.id = `border-${index + 1}`;
    button.ariaLabel = name();
    const picture = button.appendChild(document.createElement('img'));
    picture.alt = '';
    picture.src = imageAddress(`fr0${index + 1}.svg`);
    button.addEventListener('click', () =>
      setBorderStyle(builder.map, index + 1, colourOfLines(node, builder)),
    );
    return button;
  });
  const showCurrent = (): void => {
    const current = currentBorderPreset(builder);
    buttons.forEach((button, index) => {
      button.classList.toggle('selected', index + 1 === current);
      button.ariaPressed = String(index + 1 === current);
    });
  };
  showCurrent();
  for (const command of ['.vyn:BorderOuter', '.vyn:BorderInner']) {
    // Each command has its own flag. The first call is passed over, as the marks are set already;
    // later ones also ask for a fresh sidebar.
    let isFirst = true;
    followCommandState(builder.map, command, holder, () => {
      if (!isFirst) {
        showCurrent();
        builder.host?.refreshSidebar?.(0);
      }
      isFirst = false;
    });
  }
  return false;
};

/** From 1, which also stands for lines that no preset has; 0 while the core has not told. */
export function currentBorderPreset({ map }: WidgetBuilder): number {
  const outer = map.stateChangeHandler.getItemValue('.vyn:BorderOuter');
  const inner = map.stateChangeHandler.getItemValue('.vyn:BorderInner');
  if (!outer || !inner) return 0;
  const lines: Record<string, unknown> = { ...(outer as object), ...(inner as object) };
  // Only whether a line is there counts, not how thick it is: widths of 1 and 2 both fit "true". A
  // line that neither state names counts as absent.
  const preset = borderPresets.findIndex(([, widths]) =>
    widths.every((width, index) => (lines[sides[index]!] === 'true') === width > 0),
  );
  // Without a match, findIndex gives -1, which becomes 0 and then 1; a match at index 3 gives 4.
  return Math.max(0, preset) + 1;
}

/** The panel may hold a colour for them; else they are black. */
function colourOfLines({ parent }: WidgetNode, builder: WidgetBuilder): string | undefined {
  const picker = parent && findNode(parent, ({ command }) => command === '.vyn:FrameLineColor');
  return picker && currentColour(picker, builder);
}
