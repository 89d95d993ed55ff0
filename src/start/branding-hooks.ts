const technologyAddress = 'https://qokit.example/';

/** The logo beside the menu names the product and opens its home page. */
export function brandLogo(): void {
  whenPresent(['document-header'], () => {
    const logo = document.querySelector<HTMLElement>('#document-header > *');
    if (!logo) return;
    // A copy has none of the logo's earlier listeners.
    const branded = logo.cloneNode(true) as HTMLElement;
    branded.title = brandProductName ?? '';
    branded.style.cursor = 'pointer';
    branded.addEventListener('click', () => window.open(brandProductURL, '_blank', 'noopener'));
    logo.replaceWith(branded);
  });
}

/** The about dialog is a copy of the page's skeleton, so a line added there shows each time. */
export function addAboutLine(): void {
  whenPresent(['qokit-version', 'about-dialog-info'], () => {
    const sentence = _('built on <a>a great technology base</a>');
    const [before = '', name = '', behind = ''] = sentence.split(/<\/?a>/);
    const link = document.createElement('a');
    link.href = technologyAddress;
    link.target = '_blank';
    link.rel = 'noopener';
    link.textContent = name;

    const text = document.createElement('span');
    text.dir = 'auto';
    text.append(before.replace(/ $/, '\u00a0'), link, behind);

    const block = document.createElement('div');
    block.id = 'qokit-extra';
    block.className = 'about-version';
    block.style.marginInlineEnd = 'auto';
    block.append(text);
    document.getElementById('qokit-version')?.parentElement?.before(block);
  });
}

/** Host pages that have a sharing panel say so on the body. */
export function offerSharing(): void {
  whenPresent(['document-header'], () => {
    if (!document.body.hasAttribute('data-integratorSidebar')) return;
    const button = document.createElement('button');
    button.id = 'icon-integrator-sidebar';
    button.className = `${button.id} bar-button`;
    button.type = 'button';
    button.title = _('Share');
    button.setAttribute('aria-label', button.title);
    // The drawings of the page's other icons are in the application's script alone.
    const icon = document.createElement('img');
    icon.className = 'icon';
    icon.alt = '';
    icon.src = 'images/lc_shareas.svg';
    button.append(icon);
    button.addEventListener('click', () => mivo.Map.THIS?.openShare());
    document.getElementById('closebuttonwrapper')?.before(button);
  });
}

export function underlineMenuOnAltShift(): void {
  // With Ctrl the keys are a shortcut, whichever of them is released first.
  let isShortcut = false;
  const follow = ({ ctrlKey, altKey, shiftKey }: KeyboardEvent): void => {
    isShortcut = ctrlKey || (isShortcut && (altKey || shiftKey));
  };
  window.addEventListener('keydown', follow, { capture: true });
  // The document keeps its keys to itself, so this listens before it.
  window.addEventListener(
    'keyup',
    (event) => {
      follow(event);
      if (isShortcut || !event.altKey || !event.shiftKey) return;
      for (const link of document.querySelectorAll<HTMLElement>('#main-menu > li > a'))
        link.style.setProperty('text-decoration', 'underline', 'important');
    },
    { capture: true },
  );
}

/** Acts once, as soon as all the elements are in the page. Bars create theirs when a document has come. */
function whenPresent(ids: string[], act: () => void): void {
  const arePresent = (): boolean => ids.every((id) => document.getElementById(id));
  if (arePresent()) return act();
  const observer = new MutationObserver(() => {
    if (!arePresent()) return;
    observer.disconnect();
    act();
  });
  observer.observe(document.body, { childList: true, subtree: true });
}
