export const copyElementId = 'copy-paste-container';

/** Some browsers copy and paste only where something is selected. This holds something that nobody sees. */
export class CopyElement {
  private readonly element = document.createElement('div');

  constructor(container: HTMLElement) {
    const { element } = this;
    element.id = copyElementId;
    element.contentEditable = 'true';
    element.setAttribute('type', 'text');
    element.ariaHidden = 'true';
    element.tabIndex = -1;
    element.style.cssText =
      'position: fixed; left: 0; top: -200px; width: 15000px; height: 200px; overflow: hidden; z-index: -1000;' +
      ' -webkit-user-select: text !important; user-select: text !important; display: block; font-size: 6pt';
    this.reset();
    container.append(element);
  }

  /** Runs `act` while the content is selected; the focus then is where it was. */
  select<Result>(act: () => Result): Result {
    const { activeElement } = document;
    this.reset();
    getSelection()?.selectAllChildren(this.element);
    const result = act();
    // The keys of a tablet find their way from the page while nothing there has the focus.
    if (activeElement === document.body) this.element.blur();
    else if (activeElement instanceof HTMLElement && activeElement !== document.activeElement)
      activeElement.focus({ preventScroll: true });
    return result;
  }

  private reset(): void {
    const text = document.createElement('b');
    text.style.cssText = 'font-weight: normal; background-color: transparent; color: transparent';
    const blanks = document.createElement('span');
    blanks.textContent = '\u00a0\u00a0';
    text.append(blanks);
    this.element.replaceChildren(text);
  }
}
