/** Ctrl+F6, Alt+F10 and Alt alone lead from the document to the rest of the page. */
const leadingKeys = new Set(['F6', 'F10', 'Alt']);

/**
 * Once something was clicked, Safari shows no focus that a script gives, though the user has gone on by keys since. The
 * other browsers go by what was used last, but count no keys with Ctrl or Alt.
 */
export function outlineFocusOfKeys(): void {
  let focusVisible = false;
  const followKeys = ({ key, ctrlKey, altKey, metaKey }: KeyboardEvent): void => {
    if ((!ctrlKey && !altKey && !metaKey) || leadingKeys.has(key)) focusVisible = true;
  };
  window.addEventListener('keydown', followKeys, { capture: true });
  window.addEventListener('pointerdown', () => (focusVisible = false), { capture: true });
  const { focus } = HTMLElement.prototype;
  HTMLElement.prototype.focus = function (options) {
    focus.call(this, focusVisible ? { focusVisible, ...options } : options);
  };
}
