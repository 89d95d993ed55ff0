import { nameColour } from '../../kit/colour-names';
import type { BuildWidget } from '../builder';
import { addClickHandlers, type ClickHandler } from '../events';
import type { WidgetNode } from '../nodes';

/** What the colour picker of phones is made of. */

interface SampleNode extends WidgetNode {
  /** "#" and six hexadecimal digits. */
  color?: string;
  size?: 'big' | 'small';
  selected?: boolean;
  /** Shown in a small sample that is selected. */
  mark?: HTMLElement;
  handlers?: ClickHandler[];
}

export const colorsample: BuildWidget = (parent, node: SampleNode, builder) => {
  const isBig = node.size === 'big';
  const square = builder.append(parent, 'button', isBig ? 'color-sample-big' : 'color-sample-small');
  square.type = 'button';
  if (node.id) square.id = node.id;
  paintSample(square, node.color ?? '');
  if (isBig) builder.append(square, 'span', 'colors-container-tint-mark').hidden = !node.selected;
  else if (node.selected && node.mark) {
    square.append(node.mark);
    square.classList.add('colors-container-selected-basic-color');
  }
  addClickHandlers(square, node.handlers);
  return false;
};

/** The element keeps the digits, for who wants to know which colour it is. */
export function paintSample(square: HTMLElement, colour: string): void {
  const digits = colour.slice(1);
  square.style.backgroundColor = colour;
  square.dataset['color'] = digits;
  square.ariaLabel = nameColour(digits.toUpperCase());
}

/** Its children stand in it just as they are. */
export const divcontainer: BuildWidget = (
  parent,
  { children = [], style, handlers }: WidgetNode & { style?: string; handlers?: ClickHandler[] },
  builder,
) => {
  if (children.length === 0) return false;
  const element = builder.append(parent, 'div', style);
  for (const child of children) builder.widgets[child.type ?? '']?.(element, child, builder);
  addClickHandlers(element, handlers);
  return false;
};
