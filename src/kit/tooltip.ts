import { keepFromClicking } from './keep-from-clicking';
import { placeNote } from './place-note';

const hoverMs = 400;
const pressMs = 500;
/** After one tooltip, the next comes at once for so long. */
const warmMs = 300;

const enabled = new WeakSet<HTMLElement>();
const tip = document.createElement('div');
let owner: Element | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;
let hiddenAtMs = -Infinity;

/**
 * Shows titles as tooltips, those of the element and of everything inside it: when a mouse rests there, when the
 * keyboard gets there, and after a long press on touch devices.
 */
export function enableTooltip(element: HTMLElement): void {
  if (enabled.has(element)) return;
  enabled.add(element);
  if (mode.isDesktop()) {
    element.addEventListener('pointerover', ({ target }) => {
      const titled = takeTitle(target, element);
      if (titled === owner) return;
      hideTooltip();
      if (titled) showSoon(titled, performance.now() - hiddenAtMs < warmMs ? 0 : hoverMs);
    });
    element.addEventListener('pointerleave', hideTooltip);
    element.addEventListener('pointerdown', hideTooltip, { capture: true });
  } else element.addEventListener('pointerdown', ({ target }) => onTouch(target, element));
  element.addEventListener('focusin', ({ target }) => {
    const titled = takeTitle(target, element);
    if (titled?.matches(':focus-visible') && !titled.closest('.is-pointed')) showSoon(titled, 0);
  });
  element.addEventListener('focusout', hideTooltip);
}

export function hideTooltip(): void {
  clearTimeout(timer);
  owner = undefined;
  if (!tip.isConnected) return;
  hiddenAtMs = performance.now();
  tip.remove();
}

/** A press that rests shows it, until the next touch. Who asks what a tool does has not used it yet. */
function onTouch(target: EventTarget | null, scope: HTMLElement): void {
  hideTooltip();
  const titled = takeTitle(target, scope);
  if (!titled) return;
  showSoon(titled, pressMs);
  const rest = new AbortController();
  const stop = (): void => {
    rest.abort();
    if (tip.isConnected) keepFromClicking(titled);
    else hideTooltip();
  };
  for (const type of ['pointerup', 'pointercancel', 'scroll'])
    window.addEventListener(type, stop, { signal: rest.signal, capture: true });
}

function showSoon(element: Element, delayMs: number): void {
  owner = element;
  clearTimeout(timer);
  if (delayMs === 0) show(element);
  else timer = setTimeout(() => show(element), delayMs);
}

function show(element: Element): void {
  const text = element.getAttribute(titleAttribute);
  // The element has opened something that says more, and lies in the same place.
  if (!text || !element.isConnected || element.ariaExpanded === 'true') return;
  tip.className = 'tooltip';
  tip.textContent = text;
  tip.ariaHidden = 'true';
  tip.popover = 'manual';
  (element.closest('dialog') ?? document.body).append(tip);
  tip.showPopover();
  placeNote(tip, element);
  // The page keeps the same listener but once, however many tooltips one sees until the next key.
  for (const type of ['pointerdown', 'keydown'])
    addEventListener(type, hideTooltip, { once: true, capture: true });
}

const titleAttribute = 'data-tooltip';

/** The nearest element with a title. The title moves, as the browser would show it a second time. */
function takeTitle(target: EventTarget | null, scope: HTMLElement): Element | undefined {
  const titled = target instanceof Element ? target.closest(`[title], [${titleAttribute}]`) : null;
  if (!titled || !scope.contains(titled)) return undefined;
  const title = titled.getAttribute('title');
  if (title !== null) {
    titled.setAttribute(titleAttribute, title);
    titled.removeAttribute('title');
    if (title && !titled.ariaLabel && !titled.textContent.trim()) titled.ariaLabel = title;
  }
  return titled;
}
