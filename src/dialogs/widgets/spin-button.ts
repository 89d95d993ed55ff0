import { writeDecimal } from '../../base/translation';

/** How long an arrow is held until it counts on by itself, and how fast it does. */
const holdMs = 400;
const repeatMs = 80;

export interface Limits {
  min?: number;
  max?: number;
  step?: number;
}

/**
 * Lets a text field count. The browser's own number fields write numbers in the browser's language, whatever that of
 * the page is. Set and read the number with the functions below.
 */
export function makeSpinButton(field: HTMLInputElement, limits: Limits): void {
  field.type = 'text';
  field.role = 'spinbutton';
  field.autocomplete = 'off';
  for (const limit of ['min', 'max', 'step'] as const)
    if (limits[limit] !== undefined) field[limit] = String(limits[limit]);
  field.ariaValueMin = field.min || null;
  field.ariaValueMax = field.max || null;
  // The small keyboards of some phones have no minus.
  if (Number.parseFloat(field.min) >= 0) field.inputMode = 'decimal';
  field.addEventListener('change', (event) => {
    const number = numberIn(field);
    // The core is told only of another number.
    if (number === (field.ariaValueNow ?? '')) event.stopImmediatePropagation();
    showNumber(field, number);
  });
  field.addEventListener('keydown', (event) => {
    // Whatever leaves the field then must not tell of what was typed.
    if (event.key === 'Escape' && !event.isComposing) showNumber(field, field.ariaValueNow ?? '');
    if (event.isComposing || (event.key !== 'ArrowUp' && event.key !== 'ArrowDown')) return;
    event.preventDefault();
    step(field, event.key === 'ArrowUp');
    commit(field);
  });
  selectWhenTapped(field);
  const arrows = document.createElement('span');
  arrows.className = 'spinfieldarrows';
  // The keys do the same.
  arrows.ariaHidden = 'true';
  arrows.append(createArrow(field, true), createArrow(field, false));
  field.after(arrows);
}

/** Fingers can hardly put the caret between digits, and mostly mean another number. A second tap still can. */
function selectWhenTapped(field: HTMLInputElement): void {
  let isFirstTap = false;
  field.addEventListener('pointerdown', ({ pointerType }) => {
    isFirstTap = pointerType === 'touch' && document.activeElement !== field;
  });
  field.addEventListener('click', () => isFirstTap && field.select());
}

/** Shows a number that is written with a point, or nothing. */
export function showNumber(field: HTMLInputElement, number: string): void {
  field.value = writeDecimal(number);
  field.defaultValue = field.value;
  field.ariaValueNow = number || null;
}

/** The number with a point, whichever way it was typed. What is no number counts for nothing. */
export function numberIn({ value, ariaValueNow }: HTMLInputElement): string {
  if (!value.trim()) return '';
  // A unit behind it is the one beside the field, and some keyboards type wide digits.
  const [, number] = /^\s*([+-]?\d*[.,]?\d+)\D*$/.exec(value.normalize('NFKC')) ?? [];
  return number === undefined ? (ariaValueNow ?? '') : String(Number(number.replace(',', '.')));
}

function step(field: HTMLInputElement, isUp: boolean): void {
  if (field.disabled || field.readOnly) return;
  // The browser knows best how to count between limits.
  const counter = document.createElement('input');
  counter.type = 'number';
  for (const limit of ['min', 'max', 'step'] as const) counter[limit] = field[limit];
  counter.value = numberIn(field);
  if (isUp) counter.stepUp();
  else counter.stepDown();
  field.value = writeDecimal(counter.value);
}

function commit(field: HTMLInputElement): void {
  field.dispatchEvent(new Event('change', { bubbles: true }));
}

function createArrow(field: HTMLInputElement, isUp: boolean): HTMLElement {
  const arrow = document.createElement('span');
  let timer: ReturnType<typeof setTimeout> | undefined;
  arrow.addEventListener('mousedown', (event) => {
    event.preventDefault();
    // In the sidebar, it is a tool, and one writes on in the document.
    if (!field.closest('#sidebar-panel')) field.focus();
  });
  arrow.addEventListener('pointerdown', ({ button, pointerId }) => {
    if (button !== 0) return;
    arrow.setPointerCapture(pointerId);
    arrow.classList.add('is-held');
    step(field, isUp);
    const repeat = (): void => {
      // Once the field has left the page, nobody tells that the arrow was released.
      if (!arrow.isConnected) return;
      step(field, isUp);
      timer = setTimeout(repeat, repeatMs);
    };
    timer = setTimeout(repeat, holdMs);
  });
  arrow.addEventListener('lostpointercapture', () => {
    clearTimeout(timer);
    arrow.classList.remove('is-held');
    commit(field);
  });
  return arrow;
}
