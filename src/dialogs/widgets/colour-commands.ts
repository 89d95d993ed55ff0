import { toHexColour } from '../../base/view-colours';
import type { WidgetBuilder } from '../builder';
import type { WidgetNode } from '../nodes';
import { stateOfWidget, subjectOf } from './widget-state';

/** What each command last had, in whichever bar or dialog: "#" and six digits, or "transparent". */
export const lastColours: Record<string, string> = Object.create(null);

/** Tool items for these choose a colour. */
export const colourCommands = [
  '.vyn:XLineColor',
  '.vyn:FontColor',
  '.vyn:BackColor',
  '.vyn:CharBackColor',
  '.vyn:BackgroundColor',
  '.vyn:FrameLineColor',
  '.vyn:Color',
  '.vyn:FillColor',
];

/** Most things have none. All else is black unless the core says otherwise. */
const backgrounds = new Set(['.vyn:BackColor', '.vyn:CharBackColor', '.vyn:BackgroundColor']);

/** The colour that a widget is about, as "#" and six digits, or "#" alone for none. */
export function currentColour({ id = '', command = '' }: WidgetNode, builder: WidgetBuilder): string {
  const state = Number.parseInt(String(builder.map.stateChangeHandler.getItemValue(command)), 10);
  if (state > 0) return toHexColour(state);
  // A widget's own state has hexadecimal digits, unlike the state of a command.
  const digits = String(stateOfWidget(id, builder)).toLowerCase();
  // Some cores leave out the zeros in front.
  if (/^[\da-f]{1,6}$/.test(digits)) return `#${digits.padStart(6, '0')}`;
  if (digits === 'transparent') return '#';
  return backgrounds.has(command) ? '#' : '#000000';
}

const withNumber = new Set(['Color', 'CharBackColor', 'FillColor', 'XLineColor', 'GlowColor']);

/** `colour` is six hexadecimal digits, or "transparent". */
export function sendColour(
  { map }: WidgetBuilder,
  { id = '', command = '' }: WidgetNode,
  colour: string,
): void {
  const states = map.stateChangeHandler;
  const [gradient, field] = subjectOf(id);
  // An end of a gradient, which the core takes as a whole.
  if (gradient && field) {
    const state = states.getItemValue(gradient);
    // The core has yet to tell what the gradient is like.
    if (!state || typeof state !== 'object') return;
    Object.assign(state, { [field]: colour });
    map.sendVynCommand(`${gradient}?${gradient.slice('.vyn:'.length)}JSON:string=${JSON.stringify(state)}`);
    return;
  }
  if (id === 'fillattr') {
    map.sendVynCommand(`.vyn:FillPageColor?Color:string=${colour}`);
    return;
  }
  const value = parseHexColor(colour);
  const name = id === 'LB_GLOW_COLOR' ? 'GlowColor' : id;
  const target = id === 'LB_SHADOW_COLOR' ? '.vyn:FillShadowColor' : command;
  if (withNumber.has(name)) map.sendVynCommand(target, { [name]: { type: 'long', value } });
  else map.sendVynCommand(`${target}?Color:string=${colour}`);
  // The core, too, writes the state of this one in digits.
  states.setItemValue(target, id === 'LB_SHADOW_COLOR' ? colour : String(value));
}

/** -1 means no colour. */
function parseHexColor(text: string): number {
  return text === 'transparent' ? -1 : Number.parseInt(text, 16);
}
