/** What the page and the phone app's native part use of each other, besides the messages of the core. */
export function connectNativePart(): void {
  // The native part may fill in its side after us, so we look it up at each call.
  globalThis.postMobileMessage = (message) => MIVOMessageHandler.postMobileMessage(message);
  globalThis.postMobileError = (message) => MIVOMessageHandler.postMobileError(message);
  globalThis.postMobileDebug = (message) => MIVOMessageHandler.postMobileDebug(message);
  globalThis.Base64ToArrayBuffer = decodeBase64;

  // An app has no browser windows: the native part decides what opens an address.
  window.open = (address = '') => {
    postMobileMessage(`HYPERLINK ${address}`);
    return null;
  };

  if (globalThis.ThisIsTheiOSApp) forwardCommandKeys();
}

function decodeBase64(base64: string): ArrayBuffer {
  return Uint8Array.from(atob(base64), (character) => character.charCodeAt(0)).buffer;
}

/** On a hardware keyboard, iOS would take the Command shortcuts before the text input sees them. */
function forwardCommandKeys(): void {
  window.addEventListener('keydown', (event) => forward(event, globalThis.MagicKeyDownHandler));
  window.addEventListener('keyup', (event) => forward(event, globalThis.MagicKeyUpHandler));
}

function forward(event: KeyboardEvent, handler: ((event: KeyboardEvent) => void) | undefined): void {
  if (!event.metaKey) return;
  event.preventDefault();
  handler?.(event);
}
