/** While a key is held down, only the place where it led is read out. */
const restMs = 300;

let region: HTMLElement | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

/** Has a text read out once nothing newer comes. An empty one leaves it at what was said last. */
export function announceAtRest(describe: () => string): void {
  // Screen readers announce what changes in a region that was there before.
  region ??= createRegion();
  clearTimeout(timer);
  timer = setTimeout(() => {
    const text = describe();
    if (text && region) region.textContent = text;
  }, restMs);
}

function createRegion(): HTMLElement {
  const element = document.createElement('div');
  element.id = 'announcements';
  element.className = 'visually-hidden';
  element.role = 'status';
  document.body.append(element);
  return element;
}
