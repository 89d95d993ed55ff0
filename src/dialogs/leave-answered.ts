/**
 * The user has answered a window of the core's, which closes it later and gets what one types until then after the answer. So
 * the keyboard leaves it at once. It comes back when the core leaves the window open, as it does when an entry is wrong.
 */
export function leaveAnswered(window: HTMLElement, leave: () => void): void {
  const before = document.activeElement;
  leave();
  const { activeElement } = document;
  const { delivery } = app.socket!;
  // The answer is about to go out.
  queueMicrotask(() => {
    const { sentCount } = delivery;
    delivery.whenTold(() => {
      const hasWaited = document.activeElement === activeElement && delivery.sentCount === sentCount;
      if (!window.isConnected || !hasWaited) return;
      if (before instanceof HTMLElement && before.isConnected) before.focus();
      else window.focus();
    });
  });
}
