import type { OnValue, WidgetBuilder } from '../builder';
import { numberIn, showNumber, type Limits } from '../widgets/spin-button';
import { createSpinField, type SpinField, type SpinFieldNode } from '../widgets/spin-field';
import { iconAddress, createEntryImage, docTypeOf, hasIcon } from '../widgets/icons';

/** A number field with buttons for fingers. Who gets told of them has the last word on the number. */
export function phoneSpinField(
  parent: HTMLElement,
  node: SpinFieldNode,
  builder: WidgetBuilder,
  onValue?: OnValue,
): SpinField {
  const { container, spinfield } = createSpinField(parent, node, builder);
  addIcon(container, node, builder);
  spinfield.addEventListener('beforeinput', keepOutLetters);

  const controls = builder.append(container, 'div', 'spinfieldcontrols');
  const addButton = (eventType: 'plus' | 'minus', sign: string, name: string): void => {
    const button = builder.append(controls, 'button', eventType);
    button.type = 'button';
    button.textContent = sign;
    button.ariaLabel = name;
    button.disabled = spinfield.disabled;
    button.addEventListener('click', () => {
      const value = numberIn(spinfield);
      if (onValue) {
        onValue(value, eventType);
        return;
      }
      builder.callback('spinfield', eventType, container, value);
      // The next tap may come before the core's answer.
      if (node.step !== undefined) showNumber(spinfield, countOn(value, eventType, node));
    });
  };
  addButton('minus', '-', _('Decrease'));
  addButton('plus', '+', _('Increase'));
  return { container, spinfield };
}

function countOn(
  value: string,
  eventType: 'plus' | 'minus',
  { step = 1, min = -Infinity, max = Infinity }: Limits,
): string {
  const next = Number(value) + (eventType === 'plus' ? step : -step);
  // Tenths don't add up exactly.
  return String(Number(Math.min(Math.max(next, min), max).toFixed(6)));
}

function addIcon(container: HTMLElement, { id = '', enabled }: SpinFieldNode, builder: WidgetBuilder): void {
  // Behind a label it is not shown.
  if (container.previousElementSibling?.matches('.ui-text')) return;
  const name = id.replace(/^\.vyn:/, '');
  if (!name || !hasIcon(name, docTypeOf(builder.map))) return;
  const icon = createEntryImage(iconAddress(name === 'Transparency' ? 'settransparency' : name));
  // A field that is sent anew stands behind its label only later.
  icon.loading = 'lazy';
  icon.className = 'spinfieldimage';
  icon.classList.toggle('disabled', enabled === false);
  container.prepend(icon);
}

/** Keyboards on the screen don't tell which key it was, so the text that comes is what counts. */
export function keepOutLetters(event: InputEvent): void {
  const { target, data } = event;
  const mayBeNegative = target instanceof HTMLInputElement && !(Number.parseFloat(target.min) >= 0);
  if (data && (mayBeNegative ? /[^\d.,-]/ : /[^\d.,]/).test(data)) event.preventDefault();
}
