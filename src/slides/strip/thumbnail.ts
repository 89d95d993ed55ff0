import { imageAddress } from '../../base/resource-address';
import type { DecodedImage } from '../../channel/incoming-message';

/** At most so long after slides have moved, we hear of it. */
const newsDelayMs = 500;

/** A small slide in the strip. It keeps its elements and its picture wherever the slide is moved. */
export class Thumbnail {
  readonly frame = document.createElement('div');
  readonly image = document.createElement('img');
  /** The picture was asked for, and comes or is there. */
  isFetched = false;
  private address = '';
  /** A picture that is on its way is yet to be shown. */
  private shownMs = Infinity;

  constructor(
    /** Under this the picture is asked for. */
    readonly id: string,
    public name: string,
  ) {
    const { frame, image } = this;
    frame.className = 'preview-frame';
    frame.role = 'option';
    frame.tabIndex = -1;
    const helper = document.createElement('span');
    helper.className = 'preview-helper';
    image.className = 'preview-img';
    image.src = imageAddress('preview_placeholder.png');
    image.draggable = false;
    frame.append(helper, image);
  }

  setPart(part: number, isDrawing = false): void {
    const id = `preview-frame-part-${part}`;
    if (this.frame.id === id) return;
    // We ask by number, and the core may already have painted the slide that is in the old place now.
    if (performance.now() - this.shownMs < newsDelayMs) this.isFetched = false;
    this.frame.id = id;
    this.frame.ariaLabel = (isDrawing ? _('Page %1') : _('Slide %1')).replace('%1', String(part + 1));
    this.image.alt = `${_('preview of page ')}${part + 1}`;
  }

  mark(isCurrent: boolean, isSelected: boolean): void {
    const { frame, image } = this;
    image.classList.toggle('preview-img-currentpart', isCurrent);
    image.classList.toggle('preview-img-selectedpart', isSelected && !isCurrent);
    const selected = String(isCurrent || isSelected);
    if (frame.ariaSelected !== selected) frame.ariaSelected = selected;
    const tabIndex = isCurrent ? 0 : -1;
    if (frame.tabIndex !== tabIndex) frame.tabIndex = tabIndex;
  }

  turn(isPortrait: boolean): void {
    markOrientation(this.image, 'preview-img', isPortrait);
    markOrientation(this.frame, 'preview-frame', isPortrait);
  }

  expectPicture(): void {
    this.isFetched = true;
    this.shownMs = Infinity;
  }

  /** The page shows it as it came, and has no use for the decoded one. */
  show(picture: DecodedImage): void {
    this.shownMs = performance.now();
    picture.close();
    URL.revokeObjectURL(this.address);
    this.address = URL.createObjectURL(new Blob([picture.png], { type: 'image/png' }));
    this.image.src = this.address;
  }

  /** Undefined until the browser can draw one. */
  get picture(): HTMLImageElement | undefined {
    return this.address && this.image.complete ? this.image : undefined;
  }

  remove(): void {
    // The browser may be about to load a picture that has just come.
    this.image.removeAttribute('src');
    URL.revokeObjectURL(this.address);
    this.frame.remove();
  }
}

/** For styles that depend on how the screen is held. */
export function markOrientation(element: Element, name: string, isPortrait: boolean): void {
  element.classList.toggle(`${name}-portrait`, isPortrait);
  element.classList.toggle(`${name}-landscape`, !isPortrait);
}
