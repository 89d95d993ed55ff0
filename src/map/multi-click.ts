const longestPauseMs = 250;
const mostStrayPixels = 5;

/**
 * The browser tells of double clicks only. This dispatches a "trplclick" on the third click of a quick run in one
 * place, and a "qdrplclick" on the fourth and each later one.
 */
export function detectMultiClicks(element: HTMLElement, signal: AbortSignal): void {
  let last: MouseEvent | undefined;
  let count = 0;
  const onClick = (click: MouseEvent): void => {
    count = last && continuesRun(last, click) ? count + 1 : 1;
    last = click;
    if (count < 3) return;
    // The copy keeps the place, the button and the modifier keys.
    click.target?.dispatchEvent(new MouseEvent(count === 3 ? 'trplclick' : 'qdrplclick', click));
  };
  element.addEventListener('click', onClick, { signal });
}

function continuesRun(last: MouseEvent, click: MouseEvent): boolean {
  const pauseMs = click.timeStamp - last.timeStamp;
  // Two clicks at the same moment are one that came twice.
  if (pauseMs < 1 || pauseMs > longestPauseMs) return false;
  return Math.hypot(click.clientX - last.clientX, click.clientY - last.clientY) <= mostStrayPixels;
}
