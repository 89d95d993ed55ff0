import { enableTooltip } from '../../kit/tooltip';
import type { BuildWidget } from '../builder';
import type { WidgetNode } from '../nodes';
import { revealIn } from '../visibility';
import { findNext, makeTabStop } from './arrow-keys';
import { nameField } from './field-name';

interface IconViewNode extends WidgetNode {
  entries?: { text?: string; image?: string; selected?: boolean; row?: number | string }[];
}

/** Pictures to choose from. Which one is selected is up to the core. */
export const iconview: BuildWidget = (parent, node: IconViewNode, builder) => {
  const { id, enabled, entries = [] } = node;
  const view = builder.append(parent, 'div', 'ui-iconview');
  if (id) view.id = id;
  view.role = 'listbox';
  // The gallery of the tabs has no text before it.
  nameField(view, _('Choose from a list'), id === 'stylesview' ? _('Style') : '');
  const elements = entries.map(({ text = '', image, selected }) => {
    const element = builder.append(view, 'div', 'ui-iconview-entry');
    element.role = 'option';
    element.title = text;
    const picture = builder.append(builder.append(element, 'div', 'ui-iconview-icon'), 'img');
    picture.alt = text;
    if (image) picture.src = image;
    element.classList.toggle('selected', selected === true);
    element.ariaSelected = String(selected === true);
    return element;
  });
  const selected = elements.find(({ classList }) => classList.contains('selected'));
  makeTabStop(elements, selected ?? elements[0]);
  showCurrent(view);
  enableTooltip(view);
  if (enabled === false) {
    view.classList.add('disabled');
    view.ariaDisabled = 'true';
    return false;
  }

  const report = (eventType: string, element: HTMLDivElement | undefined): void => {
    if (element) builder.callback('iconview', eventType, node, entries[elements.indexOf(element)]?.row);
  };
  /** By a key, until the keyboard goes on. On a slow line, the core tells later what is selected. */
  let chosen: HTMLElement | undefined;
  view.addEventListener('focusout', () => (chosen = undefined));
  const elementAt = ({ target }: Event): HTMLDivElement | undefined =>
    elements.find((element) => target instanceof Node && element.contains(target));
  view.addEventListener('click', (event) => report('select', elementAt(event)));
  view.addEventListener('dblclick', (event) => report('activate', elementAt(event)));
  view.addEventListener('keydown', (event) => {
    const element = elementAt(event);
    if (!element) return;
    const isChoice = event.key === 'Enter' || event.key === ' ';
    const next = isChoice ? undefined : findNext(event, elements, element);
    if (isChoice) {
      // As with the mouse, the second time does what the entry is for.
      const wasSelected = element === chosen || element.classList.contains('selected');
      chosen = element;
      report('select', element);
      if (wasSelected) report('activate', element);
    } else if (next) {
      makeTabStop(elements, next);
      next.focus();
    } else return;
    event.preventDefault();
  });
  return false;
};

/** Whenever the view comes into sight: it may stand in a tab. */
function showCurrent(view: HTMLElement): void {
  let wasSeen = false;
  new ResizeObserver(() => {
    const isSeen = view.offsetWidth > 0;
    const current = view.querySelector('.selected');
    if (isSeen && !wasSeen && current) revealIn(view, current);
    wasSeen = isSeen;
  }).observe(view);
}
