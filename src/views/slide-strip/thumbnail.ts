import { QOUtil } from '../../base/qo-util';

/** A small slide in the strip. It keeps its elements and its picture wherever the slide is moved. */
export class Thumbnail {
  readonly frame = document.createElement('div');
  readonly image = document.createElement('img');
  /** The picture was asked for, and comes or is there. */
  isFetched = false;
  private address = '';
  private latestPicture = 0;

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
    image.src = QOUtil.getImageURL('preview_placeholder.png');
    image.draggable = false;
    frame.append(helper, image);
  }

  setPart(part: number): void {
    const id = `preview-frame-part-${part}`;
    if (this.frame.id === id) return;
    this.frame.id = id;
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

  /** For the styles of how the screen is held. */
  turn(isPortrait: boolean): void {
    this.image.classList.toggle('preview-img-portrait', isPortrait);
    this.image.classList.toggle('preview-img-landscape', !isPortrait);
    this.frame.classList.toggle('preview-frame-portrait', isPortrait);
    this.frame.classList.toggle('preview-frame-landscape', !isPortrait);
  }

  /** Takes the picture over. */
  async show(picture: ImageBitmap): Promise<void> {
    const turn = (this.latestPicture += 1);
    const canvas = new OffscreenCanvas(picture.width, picture.height);
    canvas.getContext('bitmaprenderer')!.transferFromImageBitmap(picture);
    const blob = await canvas.convertToBlob();
    if (turn !== this.latestPicture) return;
    URL.revokeObjectURL(this.address);
    this.address = URL.createObjectURL(blob);
    this.image.src = this.address;
  }

  remove(): void {
    this.latestPicture += 1;
    URL.revokeObjectURL(this.address);
    this.frame.remove();
  }
}
