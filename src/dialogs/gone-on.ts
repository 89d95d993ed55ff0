/** Widgets and commands do, and so does the right button. All else that one does is meant for the document. */
const opensWindows = /^(dialogevent|vyn|mouse .* buttons=4) /;

/**
 * Whether the user works in the document again since they asked for what the core opens now. It works in order: of all that it does
 * not have yet, the first has opened that.
 *
 * Whoever has gone on wants no menu or list any more. A dialog still opens, but takes the keyboard from nobody.
 */
export function hasGoneOn(): boolean {
  const { hasAnswered, uncertainActions } = app.socket!.delivery;
  const last = uncertainActions.slice(1).at(-1);
  return hasAnswered && last !== undefined && !opensWindows.test(last);
}

/** Tells the core that the user does not want this window of its, or not any more. */
export function tellClosed(windowId: number | string): void {
  app.socket?.sendMessage(`windowcommand ${windowId} close`);
}
