/**
 * Safari shows no focus that a script gives once something was clicked, though the user has gone on by keys since. The
 * other browsers go by what was used last.
 */
export function showKeyboardFocus(): void {
  if (!Browser.safari) return;
  let focusVisible = false;
  const followKeys = ({ ctrlKey, altKey, metaKey }: KeyboardEvent): void => {
    if (!ctrlKey && !altKey && !metaKey) focusVisible = true;
  };
  window.addEventListener('keydown', followKeys, { capture: true });
  window.addEventListener('pointerdown', () => (focusVisible = false), { capture: true });
  const { focus } = HTMLElement.prototype;
  HTMLElement.prototype.focus = function (options) {
    focus.call(this, focusVisible ? { focusVisible, ...options } : options);
  };
}
