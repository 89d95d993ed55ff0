import { imageAddress } from '../../base/resource-address';
import { setBorderStyle } from '../border-lines';
import type { BuildWidget, WidgetBuilder } from '../builder';
import { currentColour } from './colour-commands';
import { followCommandState } from '../command-states';
import { findNode, type WidgetNode } from '../nodes';

/** The sides that have lines, for each preset but the first, which has none. */
const presets = [
  'left',
  'right',
  'left right',
  'top',
  'bottom',
  'bottom top',
  'bottom left right top',
  'bottom horizontal top',
  'bottom horizontal left right top',
  'bottom left right top vertical',
  'bottom horizontal left right top vertical',
];

/** Which lines cells have, in the panel of phones. */
export const borderstyle: BuildWidget = (parent, node, builder) => {
  const caption = builder.append(parent, 'p', 'ui-text');
  caption.id = `${node.id}label`;
  caption.textContent = _('Cell borders');
  const holder = builder.createIdentifiable('div', 'mobile-wizard ui-content vynspan', parent, node);
  holder.role = 'group';
  holder.ariaLabel = caption.textContent;
  const buttons = Array.from({ length: presets.length + 1 }, (_button, index) => {
    const button = builder.append(holder, 'button', 'ui-content borderbutton');
    button.type = 'button';
    button.id = `border-${index + 1}`;
    button.ariaLabel = `${caption.textContent} ${index + 1}`;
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

/** From 1, and 0 while the core has not told. */
export function currentBorderPreset({ map }: WidgetBuilder): number {
  const outer = map.stateChangeHandler.getItemValue('.vyn:BorderOuter');
  const inner = map.stateChangeHandler.getItemValue('.vyn:BorderInner');
  if (!outer || !inner) return 0;
  const sides = Object.entries({ ...outer, ...inner }).filter(([, isOn]) => isOn === 'true');
  const names = sides
    .map(([side]) => side)
    .sort()
    .join(' ');
  return presets.indexOf(names) + 2;
}

/** The panel may hold a colour for them; else they are black. */
function colourOfLines({ parent }: WidgetNode, builder: WidgetBuilder): string | undefined {
  const picker = parent && findNode(parent, ({ command }) => command === '.vyn:FrameLineColor');
  return picker && currentColour(picker, builder);
}
