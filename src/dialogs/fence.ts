/** Stands before and behind what is in a pop-up. The keyboard gets here when it leaves that, and `onLeave` closes it. */
export function fenceIn(popup: HTMLElement, onLeave: () => void): void {
  popup.prepend(createFence('begin', onLeave));
  popup.append(createFence('end', onLeave));
}

function createFence(end: 'begin' | 'end', onLeave: () => void): HTMLElement {
  const fence = document.createElement('div');
  fence.className = `wiredialog autofilter wiredialog-${end}-marker`;
  fence.tabIndex = 0;
  fence.addEventListener('focus', onLeave);
  return fence;
}
