import type { OnValue, WidgetBuilder } from '../builder';
import { isOff } from '../nodes';
import { numberIn } from '../widgets/spin-button';
import { createSpinField, type SpinField, type SpinFieldNode } from '../widgets/spin-field';
import { iconAddress, createEntryImage, docTypeOf, hasIcon } from '../widgets/icons';

/** A number field with buttons for fingers. What they do to the number is up to whoever gets told. */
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
      if (onValue) onValue(value, eventType);
      else builder.callback('spinfield', eventType, container, value);
    });
  };
  addButton('minus', '-', _('Decrease'));
  addButton('plus', '+', _('Increase'));
  return { container, spinfield };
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
  icon.classList.toggle('disabled', isOff(enabled));
  container.prepend(icon);
}

/** Keyboards on the screen don't tell which key it was, so the text that comes is what counts. */
export function keepOutLetters(event: InputEvent): void {
  const { target, data } = event;
  const mayBeNegative = target instanceof HTMLInputElement && !(Number.parseFloat(target.min) >= 0);
  if (data && (mayBeNegative ? /[^\d.,-]/ : /[^\d.,]/).test(data)) event.preventDefault();
}
