/**
 * The browser tells of double clicks only. This dispatches a "trplclick" on the third click of a quick run in one place, and a
 * "qdrplclick" on the fourth and each later one. What is quick, the browser knows from its user.
 */
export function detectMultiClicks(element: HTMLElement, signal: AbortSignal): void {
  let count = 0;
  const onClick = (click: MouseEvent): void => {
    // Some browsers count no further than three.
    const isLater = click.detail >= 3 && count >= 3;
    count = isLater ? count + 1 : click.detail;
    if (count < 3) return;
    // The copy keeps the place, the button and the modifier keys.
    click.target?.dispatchEvent(new MouseEvent(count === 3 ? 'trplclick' : 'qdrplclick', click));
  };
  element.addEventListener('click', onClick, { signal });
}
