import { keyboardLeavesMs } from '../../base/visible-height';
import { slideIn } from '../../kit/motion';
import { letPullDown } from '../../kit/pull-down';
import type { DocumentMap } from '../../map/map';
import type { PanelPage } from './panel-page';

/** These trees need all the room there is below the bars, and have looks of their own. */
const fullHeight: Record<string, string> = {
  menubar: 'menuwizard',
  insertshape: 'shapeswizard',
  funclist: 'funcwizard',
};

/** More of them than this may well go on below the panel's edge. */
const entriesInSight = 5;

export interface FrameActions {
  /** The finger has pulled the panel off the screen. */
  onPullDown(): void;
}

/** The panel's elements: the bar with the way back and the title or the tabs, and the room for pages. */
export class PanelFrame {
  readonly content = getElement('mobile-wizard-content');
  private readonly panel = getElement('mobile-wizard');
  private readonly back = getElement('mobile-wizard-back');
  private readonly title = getElement('mobile-wizard-title');
  private readonly tabs = getElement('mobile-wizard-tabs');
  private readonly indicator = document.createElement('div');
  /** Stands below all that the page in sight shows. */
  private readonly end = document.createElement('div');
  /** Its own button was pressed, and the browser has yet to take the step. */
  isGoingBack = false;
  /** Nothing else is open below what is in sight. */
  private isOnly = true;

  constructor(
    private readonly map: DocumentMap,
    { onPullDown }: FrameActions,
  ) {
    this.indicator.id = 'mobile-wizard-scroll-indicator';
    this.end.className = 'mobile-wizard-end';
    new IntersectionObserver((changes) => (this.indicator.hidden = changes.at(-1)!.isIntersecting), {
      root: this.content,
    }).observe(this.end);
    this.back.addEventListener('click', () => this.goBack());
    this.panel.addEventListener('keydown', (event) => {
      if (event.key === 'Escape' && !event.isComposing) this.goBack();
    });
    new ResizeObserver(() => this.showFocusedField()).observe(this.content);
    letPullDown(this.panel, getElement('mobile-wizard-head'), onPullDown);
  }

  /** The phone's own way back does the same. Twice on a busy page, it would lead out of the editor. */
  private goBack(): void {
    if (this.isGoingBack) return;
    this.isGoingBack = true;
    window.addEventListener('popstate', () => (this.isGoingBack = false), { once: true });
    history.back();
  }

  open(): void {
    document.body.classList.add('has-phone-panel');
    this.panel.style.display = '';
    slideIn(this.panel, 'below');
  }

  /** The keyboard on the screen is going. Until it has, the panel lies over the text, which can't make way for both. */
  waitForKeyboard(): void {
    const { classList } = document.body;
    const takeRoom = (): void => classList.remove('is-keyboard-leaving');
    classList.add('is-keyboard-leaving');
    window.addEventListener('resize', takeRoom, { once: true });
    setTimeout(takeRoom, keyboardLeavesMs);
  }

  close(): void {
    document.body.classList.remove('has-phone-panel');
    this.panel.style.display = 'none';
    this.content.replaceChildren();
    this.tabs.replaceChildren();
  }

  /** Takes the keyboard from wherever it is, without one on the screen. */
  focus(): void {
    this.panel.focus({ preventScroll: true });
  }

  /** For the style sheets of whoever embeds the editor. */
  markOrientation(): void {
    // The keyboard on the screen makes the window low, however the phone is held.
    const isUpright = screen.orientation?.type.startsWith('portrait') ?? innerHeight > innerWidth;
    for (const { classList } of [this.panel, this.content]) {
      classList.toggle('portrait', isUpright);
      classList.toggle('landscape', !isUpright);
    }
  }

  /** The keyboard on the screen has come, and leaves less room to what one types into. */
  private showFocusedField(): void {
    const focused = document.activeElement;
    if (focused?.matches('input, textarea') && this.content.contains(focused))
      focused.scrollIntoView({ block: 'center' });
  }

  show(page: PanelPage, isOnly: boolean): void {
    const { id = '' } = page.tree;
    const fullClass = Object.hasOwn(fullHeight, id) ? fullHeight[id]! : '';
    this.isOnly = isOnly;
    const kind = page.isNotice ? 'popup notice' : page.isPopup ? 'popup' : '';
    this.panel.className = `${fullClass} ${kind}`.trim();
    this.markOrientation();
    const { style } = this.panel;
    style.top = fullClass ? `${getElement('document-container').getBoundingClientRect().top}px` : '';
    if (fullClass || (page.isPopup && isOnly)) style.height = '';
    else style.height = this.fillsScreen(page) ? '100%' : heightFor(this.map);
    this.showHead(page);
    this.showWhetherMoreFollows(page);
  }

  /** There is no document yet that one could see beside it. */
  private fillsScreen({ isPopup }: PanelPage): boolean {
    return !this.map.docLayer && !isPopup;
  }

  showHead(page: PanelPage): void {
    const { levels, tabs, tree } = page;
    const isTop = levels.depth === 0;
    // A tool's menu leads back to the tool.
    const closes = isTop && !this.fillsScreen(page) && (this.isOnly || !page.isPopup);
    this.back.classList.toggle('close-button', closes);
    this.back.ariaLabel = closes ? _('Close') : _('Back');
    const { customTitle } = tree;
    if (customTitle instanceof Element) this.title.replaceChildren(customTitle);
    else this.title.textContent = page.title;
    this.panel.ariaLabel = page.title || null;
    this.tabs.hidden = !tabs || !isTop;
    this.title.hidden = !this.tabs.hidden;
    if (tabs && tabs.parentElement !== this.tabs) this.tabs.replaceChildren(tabs);
  }

  /** A shadow at the edge, until one has come to the end. */
  private showWhetherMoreFollows({ element, tree }: PanelPage): void {
    element.append(this.end);
    if (countEntries(tree.children) <= entriesInSight || tree.id === 'menubar') this.indicator.remove();
    else this.content.append(this.indicator);
  }
}

/** Slides are wide, and leave more room below them. */
function heightFor(map: DocumentMap): string {
  const { docType = 'text' } = map.docLayer ?? {};
  return docType === 'presentation' || docType === 'drawing' ? '55vh' : '45vh';
}

function countEntries(children: PanelPage['tree']['children'] = []): number {
  const [first] = children;
  return first?.type === 'menuitem' || !first?.children ? children.length : first.children.length;
}

function getElement(id: string): HTMLElement {
  const element = document.getElementById(id);
  if (!element) throw new Error(`The page has no element "${id}".`);
  return element;
}
