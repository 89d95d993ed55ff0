import type { BuildWidget } from '../builder';
import type { WidgetNode } from '../nodes';
import { cleanLabel } from '../labels';

/** Widgets that only show something. */

interface StyledNode extends WidgetNode {
  /** Classes, apart by blanks. */
  style?: string;
}

export const fixedtext: BuildWidget = (parent, { id, text, style, hidden }: StyledNode, builder) => {
  const paragraph = builder.append(parent, 'p', style || 'ui-text');
  if (id) paragraph.id = id;
  paragraph.textContent = cleanLabel(text);
  paragraph.hidden = hidden === true;
  return false;
};

/** Holds an element that the page itself has made. */
export const htmlcontrol: BuildWidget = (
  parent,
  { id, content, style, hidden }: StyledNode & { content?: unknown },
  builder,
) => {
  const element = builder.append(parent, 'div', style);
  if (id) element.id = id;
  if (content instanceof Element) element.append(content);
  element.hidden = hidden === true;
  return false;
};

/** The cell around it becomes the line. */
export const separator: BuildWidget = (parent, { orientation }: WidgetNode & { orientation?: string }) => {
  parent.classList.add('ui-separator', orientation === 'vertical' ? 'vertical' : 'horizontal');
  return false;
};
