/*
 * Opens the about dialog from a filled-in copy of an element of the page, one dialog at a time.
 * The variable for the open dialog is set on opening and cleared by the closing callback, which
 * allows the next one. Whether the log is verbose is kept outside the dialog and so outlasts it.
 */
import { productName } from '../base/product-name';
import type { Dialog } from '../kit/dialog';
import type { DocumentMap } from '../map/map';
import { openReadingDialog } from './reading-dialog';

const usualProductAddress = 'https://mivo-office.example/';

let current: Dialog | undefined;

/** Tells what program this is. Developers switch on two of their helps here, with the keys "d" and "l". */
export function showAbout(map: DocumentMap): void {
  const original = document.getElementById('about-dialog');
  if (current || !original) return;
  // The original stays untouched for the next opening. Until the dialog closes, the copy's ids can
  // exist twice in the page, so lookups go through the copy.
  const content = original.cloneNode(true) as HTMLElement;
  content.style.display = '';
  const find = (id: string): HTMLElement | null => content.querySelector(`#${id}`);
  const name = nameOfProgram();
  const title = find('product-name');
  if (title) {
    title.textContent = name;
    // A class name may hold no spaces, so spaces and brackets become hyphens: "Foo Bar (Dev)"
    // gives "product-foo-bar-dev-", with a last hyphen from the closing bracket.
    title.classList.add(
      `product-${name
        .split(/[\s()]+/)
        .join('-')
        .toLowerCase()}`,
    );
  }
  // Paragraphs without an id hold fixed text, which serves as its own key for the translation.
  for (const text of content.querySelectorAll('p:not([id])')) text.textContent = _(text.textContent);
  find('product-string')?.replaceChildren(...describeProduct(name));
  if (socketProxy) find('slow-proxy')?.replaceChildren(_('"Slow Proxy"'));

  // For a click, detail is the number of clicks in a row, so this takes a triple click.
  content.addEventListener('click', ({ detail }) => detail === 3 && map.docLayer?.tileDebugging.toggle());
  current = openReadingDialog(map, content, 'about-content', () => (current = undefined));
  // Only here: what one writes in the document holds the same letters.
  current.element.addEventListener('keyup', ({ key }) => {
    if (key === 'd') map.docLayer?.tileDebugging.toggle();
    else if (key === 'l') toggleLogLevel(find('log-level-state'));
  });
}

export function nameOfProgram(): string {
  return (ThisIsAMobileApp && globalThis.MobileAppName) || productName();
}

/** The name leads to the product's own page. */
function describeProduct(name: string): (string | Node)[] {
  const text = _('This version of %productName is powered by');
  // Splitting after the translation lets each language put the name where it needs it. Without the
  // placeholder, the name comes last.
  const [before = '', behind = ''] = text.split('%productName');
  if (ThisIsAMobileApp) return [before, name, behind];
  const link = document.createElement('a');
  const address = globalThis.brandProductURL || usualProductAddress;
  // An address with another scheme, or a relative one, leads to a blank page.
  link.href = /^(https?|mailto):/i.test(address) ? address : 'about:blank';
  link.target = '_blank';
  link.rel = 'noopener';
  link.textContent = name;
  return [before, link, behind];
}

/** What the server writes into its log for this session. */
let isVerbose = false;

/**
 * Without a socket nothing is sent and the flag keeps its value, so the two stay in step.
 */
function toggleLogLevel(line: HTMLElement | null): void {
  const { socket } = app;
  if (!socket) return;
  isVerbose = !isVerbose;
  socket.sendMessage(`loggingleveloverride ${isVerbose ? 'verbose' : 'default'}`);
  const level = isVerbose ? 'most verbose (from mivowsd.xml)' : 'default (from mivowsd.xml)';
  if (line) line.textContent = `Log level: ${level}`;
}
