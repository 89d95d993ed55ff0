import { createChevron, createIcon } from './icon';
import type { BarItem } from './toolbar';

export const barButtonClass = 'bar-button';
export const barFields = 'input, select';

export type ItemFields = Partial<Omit<BarItem, 'id' | 'type'>>;

/** How a field shows on the item's element. The fields that are missing here are only read when they are needed. */
const patches: { [Field in keyof ItemFields]?: (element: HTMLElement, item: BarItem) => void } = {
  hidden: (element, { hidden }) => (element.hidden = hidden ?? false),
  invisible: (element, { invisible }) => element.classList.toggle('is-invisible', invisible ?? false),
  disabled: (element, { disabled }) => (element.ariaDisabled = disabled ? 'true' : null),
  // Only what was once checked or unchecked is a toggle.
  checked: (element, { checked }) => (element.ariaPressed = checked === undefined ? null : String(checked)),
  stripe: (element, { stripe }) => {
    element.style.setProperty('--stripe', stripe ?? '');
    element.classList.toggle('has-stripe', Boolean(stripe));
  },
  img: drawLabel,
  imgurl: drawLabel,
  text: drawLabel,
  hint: drawLabel,
  html: drawContent,
};

/** The fields that change how much room the item takes. */
const movesOthers = new Set(['hidden', 'img', 'imgurl', 'text', 'html']);

export function buildItem(item: BarItem, barName: string): HTMLElement {
  const isButton = item.type !== 'html' && item.type !== 'break' && item.type !== 'spacer';
  const element = document.createElement(isButton ? 'button' : 'div');
  element.className = `bar-item bar-${item.type}`;
  if (item.id !== undefined) element.id = `tb_${barName}_item_${item.id}`;
  if (item.type === 'break') element.role = 'separator';
  if (element instanceof HTMLButtonElement) {
    element.type = 'button';
    element.tabIndex = -1;
    element.classList.add(barButtonClass);
    if (item.type !== 'button') element.ariaHasPopup = item.type === 'drop' ? 'dialog' : 'menu';
    if (item.type !== 'button') element.ariaExpanded = 'false';
  }
  return element;
}

/** Shows all that the item's record says. */
export function drawItem(element: HTMLElement, item: BarItem): void {
  // Several fields make up the label, which is drawn as a whole.
  const needed = new Set((Object.keys(item) as (keyof ItemFields)[]).map((field) => patches[field]));
  for (const patch of needed) patch?.(element, item);
}

/** Takes over the fields that differ. Returns whether that moves other items. */
export function patchItem(element: HTMLElement, item: BarItem, fields: ItemFields): boolean {
  let moves = false;
  for (const field of Object.keys(fields) as (keyof ItemFields)[]) {
    if (item[field] === fields[field]) continue;
    Object.assign(item, { [field]: fields[field] });
    patches[field]?.(element, item);
    moves ||= movesOthers.has(field);
  }
  return moves;
}

/** An icon, a text or both. What is only an icon has its name from the hint. */
function drawLabel(element: HTMLElement, { type, img, imgurl, text, hint }: BarItem): void {
  if (!(element instanceof HTMLButtonElement)) return;
  element.title = hint ?? '';
  element.ariaLabel = text ? null : (hint ?? null);
  element.replaceChildren();
  if (img ?? imgurl) element.append(createIcon(img, imgurl));
  if (text) {
    const caption = document.createElement('span');
    caption.className = 'bar-text';
    caption.textContent = text;
    element.append(caption);
  }
  if (type !== 'button') element.append(createChevron());
}

function drawContent(element: HTMLElement, item: BarItem): void {
  if (item.type !== 'html') return;
  if (typeof item.html === 'function') item.html = item.html();
  if (!item.html || item.html.parentElement === element) return;
  element.replaceChildren(item.html);
  // The bar lets the Tab key stop at one place.
  for (const field of element.querySelectorAll<HTMLElement>(barFields)) field.tabIndex = -1;
}
