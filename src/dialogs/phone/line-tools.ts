/*
 * Builds the phone's rows for the width and the style of a line. The width is read from the map's
 * state in hundredths, stepped along a fixed list by nextWidth, and sent back in hundredths. The
 * style row opens a level with a holder for a menu, which is requested on opening.
 */
import type { BuildWidget } from '../builder';
import { showNumber } from '../widgets/spin-button';
import { cleanLabel } from '../labels';
import { buildExplorableEntry } from '../widgets/explorable';
import { iconAddress } from '../widgets/icons';

/**
 * Must stay ascending, as find and findLast take the nearest neighbour. The 0 gives every positive
 * width a lower step.
 */
const widths = [0, 0.5, 0.8, 1, 1.5, 2.3, 3, 4.5, 6];
const thinnest = 0.5;

/** The next width that one would choose, to either side. */
export function nextWidth(width: number, eventType: string): number {
  if (eventType === 'plus') return widths.find((step) => step > width) ?? widths.at(-1)!;
  // 0.8 goes down to 0.5 and stays there, because the 0 found next is raised to thinnest. A width
  // of 0 stays 0.
  return width > 0
    ? Math.max(
        thinnest,
        widths.findLast((step) => step < width)!,
      )
    : 0;
}

export const lineWidth: BuildWidget = (parent, { text, enabled }, builder) => {
  const { map } = builder;
  // A state of 150 shows as 1.5; 0 or no number shows as 0.5.
  const state = Number.parseInt(String(map.stateChangeHandler.getItemValue('.vyn:LineWidth')), 10);
  const node = {
    id: 'linewidth',
    type: 'spinfield',
    label: cleanLabel(text),
    min: 0.5,
    max: 5,
    text: String(state ? state / 100 : thinnest),
    readOnly: true,
    enabled,
  };
  const holder = builder.append(parent, 'div');
  builder.widgets['spinfield']?.(holder, node, builder, (value, eventType) => {
    const width = nextWidth(Number(value), eventType);
    const field = holder.querySelector('input');
    if (field) showNumber(field, String(width));
    // In floating point, 2.3 * 100 falls just short of 230, hence the rounding.
    const hundredths = String(Math.round(width * 100));
    map.sendVynCommand('.vyn:LineWidth', { LineWidth: { type: 'long', value: hundredths } });
  });
  return false;
};

/** The core has a menu of line styles, which it sends when the row opens. */
export const lineStyle: BuildWidget = (parent, node, builder) => {
  const { command = '' } = node;
  // Only an explicit false stops the request, so a host without awaitMenu still gets its menu.
  const onshow = (): void => {
    // Asked twice, the core would close it again.
    if (builder.host?.awaitMenu?.(command) === false) return;
    builder.callback('toolbox', 'togglemenu', { id: node.parent?.id }, command);
  };
  const menu = { type: 'mobile-popup-container', id: command.replace('.vyn:', ''), onshow };
  const titled = { ...node, text: cleanLabel(node.text) };
  buildExplorableEntry(parent, titled, menu, builder, { icon: iconAddress(command) });
  return false;
};
