import type { DocumentMap } from '../../map/map';
import { Selecting } from '../selected-slides';
import type { Thumbnail } from './thumbnail';

/** Selects slides in the strip, one or several. */
export class SlideSelection {
  /** Where a range begins. Slides come and go meanwhile, so it is no number. */
  private firstSelection: Thumbnail | undefined;

  constructor(
    private readonly map: DocumentMap,
    /** In the order of the slides. */
    private readonly thumbnails: () => readonly Thumbnail[],
  ) {}

  /** What a click does, with the keys that are held. */
  goTo(part: number, { ctrlKey, metaKey, altKey, shiftKey }: MouseEvent): void {
    if (app.file.fileBasedView) this.selectOnly(part);
    else if (ctrlKey || metaKey) this.toggle(part);
    else if (altKey) return;
    else if (shiftKey) this.selectTo(part);
    else this.selectOnly(part);
  }

  /** Shows the slide, and leaves all others. */
  selectOnly(part: number): void {
    this.map.setPart(part);
    if (app.file.fileBasedView) {
      const { docLayer: layer } = this.map;
      layer?.slides?.scrolling.goTo(part);
      layer?.fileBasedView.checkSelectedPart();
      return;
    }
    this.map.selectPart(part, Selecting.add);
    this.firstSelection = this.thumbnails()[part];
  }

  /** The slide that is shown is always among them: what one deletes is that one, and with it all that are selected. */
  toggle(part: number): void {
    const { map } = this;
    this.anchor();
    if (part !== map.getCurrentPartNumber() || !this.isSelected(part)) {
      map.selectPart(part, Selecting.toggle);
      return;
    }
    const others = map.docLayer!.slides!.selectedSlides.filter((other) => other !== part);
    if (others.length === 0) return;
    map.setPart(others[0]!);
    for (const other of others) map.selectPart(other, Selecting.add);
  }

  /** Everything from where the selection began. */
  selectTo(part: number): void {
    const { map } = this;
    const from = this.anchor();
    map.deselectAll();
    map.setPart(from);
    map.selectPart(from, Selecting.add);
    const step = Math.sign(part - from);
    for (let next = from; next !== part; next += step) map.selectPart(next + step, Selecting.toggle);
  }

  isSelected(part: number): boolean {
    return this.map.docLayer?.slides?.selectedSlides.includes(part) ?? false;
  }

  /** The slide that is shown, unless the user began with another one. */
  private anchor(): number {
    const thumbnails = this.thumbnails();
    const known = this.firstSelection ? thumbnails.indexOf(this.firstSelection) : -1;
    if (known >= 0) return known;
    const current = this.map.getCurrentPartNumber();
    this.firstSelection = thumbnails[current];
    return current;
  }
}
