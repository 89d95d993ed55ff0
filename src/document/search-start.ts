import { untilTold } from '../channel/answers';
import { moveWithText } from '../map/mouse-handler';
import type { DocumentMap } from '../map/map';
import { findPlace, type Place } from '../typing/place/caret-place';
import type { CanvasTileLayer } from './canvas-tile-layer';

/**
 * Where the user writes, and is back after a search in vain. In a text, each beginning of what they search for is found somewhere and takes
 * the caret there, where nobody wants to write when all of it is nowhere.
 */
export class SearchStart {
  private place: Place | undefined;
  private isLeft = false;
  private hasFound = false;
  private isLastInVain = false;

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
  ) {
    map.on('textmoved', (move) => this.place && moveWithText(this.place, move), layer.ended.signal);
  }

  /** The user goes to the search field. */
  async note(): Promise<void> {
    // The cell cursor stays where it is, and readers have no caret.
    if (this.layer.isSpreadsheet() || !this.map.isPermissionEdit()) return;
    const { delivery, turns } = app.socket!;
    const prepare = async (): Promise<void> => {
      // What they have just written may still be under way, and the search would lead away from there.
      if (delivery.hasAnswered && !delivery.hasToldAll) await untilTold();
      this.place = findPlace(this.map);
      this.hasFound = false;
    };
    if (!(await turns.take(prepare, { isEdit: false, isPause: true }))) this.forget();
  }

  /** They are back in the document, where the core leaves them when it finds nothing, also with the buttons beside the field. */
  forget(): void {
    this.place = undefined;
  }

  onSearch(): void {
    this.isLeft = true;
  }

  onAnswer(hasFound: boolean): void {
    this.hasFound ||= hasFound;
    this.isLastInVain = !hasFound;
  }

  /** The core selects nothing any more. True when the user goes on where the search has led. */
  end(isInVain: boolean): boolean {
    if (!this.isLeft) return false;
    const { layer, hasFound } = this;
    this.isLeft = this.hasFound = false;
    // Only texts are searched while one types. On slides, one has asked for what was found.
    if (hasFound && !layer.isText()) this.place = undefined;
    const isHere = this.place?.part === layer.selectedPart;
    const place = isHere && (isInVain || this.isLastInVain) ? this.place : undefined;
    // On a slide, that would end writing.
    if (!place || layer.isText()) app.socket?.sendMessage('resetselection');
    if (!place) return !this.isLastInVain;
    for (const type of ['buttondown', 'buttonup'])
      app.socket?.sendMessage(`mouse type=${type} x=${place.x} y=${place.y} count=1 buttons=1 modifier=0`);
    // They may go on reading and searching here. The view goes to the caret when they write.
    layer.ownSteps.last = undefined;
    return false;
  }

  /** The same once the answer has come that the user did not wait for. The view goes there, too, unless they have gone on or scrolled since. */
  endLate(isInVain: boolean, leftMs: number): void {
    const { ownCaret, ownSteps } = this.layer;
    const hasGoneOn = ownSteps.scrolledMs >= leftMs || app.socket!.turns.waiting.length > 0;
    if (this.end(isInVain) && !hasGoneOn) ownCaret.showInView();
  }
}
