/** Below that, the bars of a sheet leave less than three rows of cells on phones, and than six on tablets. */
const lowPixels = { phone: 235, tablet: 480 };
/** And here, the one at the top leaves less than three lines of a text. */
const lowestPixels = 130;

/** No keyboard on the screen leaves more of the window. The browser's own bars come and go, too. */
const shareWithKeyboard = 0.8;

/** At the latest, it has gone by then from who has left a field. */
export const keyboardLeavesMs = 2000;

/** The window without a keyboard on the screen. */
const wholeWindow = { width: 0, height: 0 };

/** Browsers don't tell whether the keyboard is on the screen, but it takes much of the window from who is at a field. */
export function isKeyboardOnScreen(): boolean {
  return innerWidth === wholeWindow.width && visibleHeight() < shareWithKeyboard * wholeWindow.height;
}

function measureWindow(): void {
  const isAtField = document.activeElement?.matches('input, textarea, [contenteditable]');
  const height = visibleHeight();
  if (isAtField && innerWidth === wholeWindow.width && height < wholeWindow.height) return;
  Object.assign(wholeWindow, { width: innerWidth, height });
}

/** Of the window, what is above the keyboard on the screen. */
export function visibleHeight(): number {
  return innerHeight - keyboardHeight();
}

/** Some phones and tablets lay their keyboard over the page and tell only what is left in sight. */
function keyboardHeight(): number {
  const { visualViewport: visible } = globalThis;
  // Zooming in makes the visible part smaller, too.
  const covered = visible?.scale === 1 ? innerHeight - visible.height : 0;
  return covered > 1 ? covered : 0;
}

/** The page takes just the room that is left, so that nothing is behind the keyboard. */
export function followVisibleHeight(): void {
  const { visualViewport: visible } = globalThis;
  if (!visible) return;
  const lowHeight = lowPixels[mode.isTablet() ? 'tablet' : 'phone'];
  let covered = 0;
  const markPage = (): void => {
    const { classList } = document.body;
    const height = visible.height * visible.scale;
    classList.toggle('is-low', height < lowHeight);
    classList.toggle('is-lowest', height < lowestPixels);
    measureWindow();
    classList.toggle('has-keyboard', isKeyboardOnScreen());
  };
  measureWindow();
  // Another app that takes half of the screen looks like a keyboard until one has done with writing.
  document.addEventListener('focusout', () => setTimeout(markPage, keyboardLeavesMs));
  visible.addEventListener('resize', () => {
    markPage();
    if (keyboardHeight() === covered) return;
    covered = keyboardHeight();
    document.body.style.setProperty('--keyboard-height', `${covered}px`);
    // The browser has moved the page up to show the field, which has its place above the keyboard now.
    scrollTo(0, 0);
    window.dispatchEvent(new Event('resize'));
  });
}
