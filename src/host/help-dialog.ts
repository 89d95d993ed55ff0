/*
 * Shows either the online help or the keyboard shortcuts in a reading dialog, both taken from one
 * HTML page. showHelp loads and parses the page, and openHelp then fits its content to the
 * subject, the kind of document, the language and the platform before the dialog gets it. The
 * shared variable current holds the latest request, by which a request that was overtaken while
 * loading notices that it should stop.
 */
import { pictureLanguages } from '../base/picture-languages';
import { pageLanguage } from '../base/translation';
import type { Dialog } from '../kit/dialog';
import { isMac } from '../map/browser-keys';
import type { DocumentMap } from '../map/map';
import { nameMacKeys } from '../menus/menu-shortcuts';
import { nameOfProgram } from './about-dialog';
import { openReadingDialog } from './reading-dialog';

export type HelpSubject = 'keyboard-shortcuts' | 'online-help';

/**
 * Maps the kind of document to the class of its sections in the online help. Drawings share those
 * of presentations, yet have a block of shortcuts of their own, which is found by the unmapped
 * name.
 */
const sectionsOf = {
  text: 'text',
  spreadsheet: 'spreadsheet',
  presentation: 'presentation',
  drawing: 'presentation',
} as const;

/**
 * The dialog is missing while the page is still loading. Such a request can't be closed, but ends
 * by itself once it sees that current has changed.
 */
interface OpenHelp {
  subject: HelpSubject;
  dialog?: Dialog;
}

/** Opened, or on its way. */
let current: OpenHelp | undefined;

/** One page holds the help for all kinds of documents, and the keys. It is fetched when somebody asks. */
export async function showHelp(map: DocumentMap, subject: HelpSubject): Promise<void> {
  // Asking again for the same subject changes nothing, whether it is open or still loading.
  if (current?.subject === subject) return;
  const help: OpenHelp = { subject };
  const previous = current;
  // Set before the previous dialog is closed: its forget then finds another request in current and
  // leaves it alone.
  current = help;
  previous?.dialog?.close();
  const page = await readHelpPage();
  // Meanwhile the user may have wanted the other part.
  if (current !== help) return;
  const forget = (): void => {
    if (current === help) current = undefined;
  };
  // When the page could not be read, the request is forgotten, as otherwise the same subject could
  // not be asked for again.
  if (page) help.dialog = openHelp(map, page, subject, forget);
  else forget();
}

async function readHelpPage(): Promise<Document | undefined> {
  try {
    const html = ThisIsAMobileApp ? (globalThis.HelpFile ?? '') : await fetchHelp();
    return new DOMParser().parseFromString(html, 'text/html');
  } catch (error) {
    app.console.error('The help can not be read:', error);
    return undefined;
  }
}

async function fetchHelp(): Promise<string> {
  const address = socketProxy ? makeHttpUrl('/browser/dist/mivo-help.html') : 'mivo-help.html';
  const response = await fetch(address);
  // fetch also resolves for answers such as 404, whose error page would otherwise be shown as
  // help.
  if (!response.ok) throw new Error(`${response.status} ${response.statusText}`);
  return response.text();
}

function openHelp(map: DocumentMap, page: Document, subject: HelpSubject, onClose: () => void): Dialog {
  const content = document.createElement('div');
  content.className = 'help-content';
  // Appending moves the nodes out of the parsed page, so the live list is copied first.
  content.append(...page.body.childNodes);
  showSubject(content, subject, map.docLayer?.docType ?? 'text');
  // Must come before the next steps. The catalogue is searched by the page's original markup,
  // which new picture addresses, a filled-in product name or Mac keys would change, and replaced
  // elements would lose their error listeners.
  translateHelp(content);
  showPicturesOf(content, pageLanguage());
  for (const name of content.querySelectorAll('.productname')) name.textContent = nameOfProgram();
  if (isMac()) callKeysAsOnMacs(content);
  leadToSections(content);
  return openReadingDialog(map, content, 'help-dialog', onClose);
}

/**
 * Removes the other subject and uncovers what fits the document. A drawing gets the block
 * drawing-shortcuts, but the sections of class presentation.
 */
function showSubject(content: HTMLElement, subject: HelpSubject, docType: keyof typeof sectionsOf): void {
  const find = (id: string): HTMLElement | null => content.querySelector(`#${id}`);
  const other = subject === 'online-help' ? 'keyboard-shortcuts' : 'online-help';
  find(other)?.remove();
  const shortcuts = find(`${docType}-shortcuts`);
  if (shortcuts) shortcuts.hidden = false;
  for (const section of content.querySelectorAll<HTMLElement>(`#online-help .${sectionsOf[docType]}`)) {
    section.hidden = false;
    section.style.display = '';
  }
}

/** From the entries of the contents. Who reads with the keyboard or a screen reader goes on there, too. */
export function leadToSections(content: HTMLElement): void {
  content.addEventListener('click', ({ target }) => {
    const entry = target instanceof Element ? target.closest<HTMLElement>('[data-section]') : null;
    // Compares the attribute because ids here may be plain numbers such as 1381, which are no
    // valid selector after a hash sign.
    const section = entry && content.querySelector(`[id="${CSS.escape(entry.dataset.section!)}"]`);
    section?.scrollIntoView();
    const heading = section?.nextElementSibling;
    if (!(heading instanceof HTMLElement)) return;
    // A heading takes the focus only with a tabindex, and -1 keeps it out of the tab order. The
    // focus must not scroll, or it could undo the position just reached.
    heading.tabIndex = -1;
    heading.focus({ preventScroll: true });
  });
}

function translateHelp(content: HTMLElement): void {
  // A paragraph around a button is left out, since the button is translated by itself.
  for (const element of content.querySelectorAll('h1, h2, h3, h4, td, p:not(:has(button)), button')) {
    const translated = translateMarkup(element.innerHTML);
    if (translated === element.innerHTML) continue;
    const { body } = new DOMParser().parseFromString(translated, 'text/html');
    element.replaceChildren(...body.childNodes);
  }
}

/** The catalogue has each text with the marks in it. Of keys it may have only what is between the first and the last mark. */
function translateMarkup(markup: string): string {
  // The whole markup is tried first. For Ctrl+C with each key in a kbd element, the second try
  // begins at Ctrl and ends at C, keeps the marks between them, and puts the outer ones back
  // afterwards.
  const translated = _(markup);
  if (translated !== markup || !markup.includes('<kbd>')) return translated;
  const inner = markup.replace(/^<kbd>/, '').replace(/<\/kbd>$/, '');
  return _(inner) === inner ? markup : `<kbd>${_(inner)}</kbd>`;
}

function showPicturesOf(content: HTMLElement, language: string): void {
  for (const picture of content.querySelectorAll<HTMLImageElement>('img')) {
    // The attribute as written, since the src property would give a resolved address.
    const address = picture.getAttribute('src') ?? '';
    // Just screenshots in a listed language get an address of their own, such as /de/ for /en/. If
    // that fails to load, the listener goes back to /en/ once, so a missing English picture can't
    // start a loop.
    const ownAddress = pictureLanguages.includes(language) && picture.closest('.screenshot');
    const translated = ownAddress ? address.replace('/en/', `/${language}/`) : address;
    // Not every picture has been taken in every language.
    if (ownAddress)
      picture.addEventListener('error', () => (picture.src = picture.src.replace(`/${language}/`, '/en/')), {
        once: true,
      });
    // Keeps the part from images/ on for the proxy: images/en/a.png becomes
    // /browser/dist/images/en/a.png.
    const [, path = ''] = /(\/?images\/.*)$/.exec(translated) ?? [];
    picture.src = socketProxy
      ? makeHttpUrl(`/browser/dist${path.startsWith('/') ? '' : '/'}${path}`)
      : translated;
  }
}

/** Only in what one reads: addresses may hold the same letters. */
function callKeysAsOnMacs(content: HTMLElement): void {
  const texts = document.createTreeWalker(content, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    text.data = nameMacKeys(text.data, pageLanguage());
  }
}
