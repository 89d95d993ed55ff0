import { productName } from '../base/product-name';
import { type Dialog, openDialog } from '../kit/dialog';
import type { Map as DocumentMap } from '../map/map';
import { helpWidth } from './help-dialog';

const usualProductAddress = 'https://mivo-office.example/';

let current: Dialog | undefined;

/** Tells what program this is. Developers switch on two of their helps here, with the keys "d" and "l". */
export function showAbout(map: DocumentMap): void {
  const original = document.getElementById('about-dialog');
  if (current || !original) return;
  const content = original.cloneNode(true) as HTMLElement;
  content.style.display = '';
  const find = (id: string): HTMLElement | null => content.querySelector(`#${id}`);
  const name = ThisIsAMobileApp ? (globalThis.MobileAppName ?? productName()) : productName();
  const title = find('product-name');
  if (title) {
    title.textContent = name;
    title.classList.add(
      `product-${name
        .split(/[\s()]+/)
        .join('-')
        .toLowerCase()}`,
    );
  }
  find('product-string')?.replaceChildren(...describeProduct(name));
  if (socketProxy) find('slow-proxy')?.replaceChildren(_('"Slow Proxy"'));

  const hooks = new AbortController();
  content.addEventListener('click', ({ detail }) => detail === 3 && map._docLayer?.toggleTileDebugMode?.(), {
    signal: hooks.signal,
  });
  current = openDialog({
    content,
    contentClass: 'about-content',
    widthPixels: helpWidth(),
    hasCloseButton: true,
    onClose: () => {
      hooks.abort();
      current = undefined;
      map.focus();
    },
  });
  // The box takes all keys while it is open.
  current.element.addEventListener('keyup', ({ key }) => {
    if (key === 'd') map._docLayer?.toggleTileDebugMode?.();
    else if (key === 'l') toggleLogLevel(find('log-level-state'));
  });
}

/** The name leads to the product's own page. */
function describeProduct(name: string): (string | Node)[] {
  const text = _('This version of %productName is powered by');
  const [before = '', behind = ''] = text.split('%productName');
  if (ThisIsAMobileApp) return [before, name, behind];
  const link = document.createElement('a');
  const address = globalThis.brandProductURL || usualProductAddress;
  link.href = /^(https?|mailto):/i.test(address) ? address : 'about:blank';
  link.target = '_blank';
  link.rel = 'noopener';
  link.textContent = name;
  return [before, link, behind];
}

function toggleLogLevel(line: HTMLElement | null): void {
  const { socket } = app;
  if (!socket) return;
  socket.threadLocalLoggingLevelToggle = !socket.threadLocalLoggingLevelToggle;
  const isVerbose = socket.threadLocalLoggingLevelToggle;
  socket.sendMessage(`loggingleveloverride ${isVerbose ? 'verbose' : 'default'}`);
  const level = isVerbose ? 'most verbose (from mivowsd.xml)' : 'default (from mivowsd.xml)';
  if (line) line.textContent = `Log level: ${level}`;
}
