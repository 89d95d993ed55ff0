import { Point, type Rectangle } from '../base/geometry';
import type { Map } from '../map/map';

type Step = 'prev' | 'next' | number;

declare module '../map/map' {
  interface Map {
    /** Goes to another page of a text. */
    goToPage(page: Step): void;
    /** Shows another slide or sheet. */
    setPart(part: Step): void;
  }
}

/** Put on the map by the start-up. */
export const navigationFeatures = {
  goToPage(this: Map, page: Step): void {
    const layer = this._docLayer;
    const rectangles = app.file.prosel.pageRectangleList;
    const target = layer && stepTo(page, layer._currentPage, rectangles.length);
    if (target === undefined) return;
    layer?._onSetPartMsg?.(`setpart: part=${target}`);
    if (this.isPermissionEdit()) app.socket?.sendMessage(`setpage page=${target}`);
    else scrollToPage(this, rectangles[target]!);
  },

  setPart(this: Map, part: Step): void {
    const layer = this._docLayer;
    if (!layer) return;
    if (app.file.fileBasedView) {
      scrollToSlide(this, part);
      return;
    }
    const target = stepTo(part, layer._selectedPart, layer._parts);
    if (target === undefined) return;
    if (layer.isCursorVisible()) app.socket?.sendMessage('resetselection');
    app.socket?.sendMessage(`setclientpart part=${target}`);
    if (layer.selectSheet) layer.selectSheet(target);
    else if (layer.selectSlide) layer.selectSlide(target);
    else layer._onSetPartMsg?.(`setpart: part=${target}`);
    // Who searches goes on typing in the search field.
    if (!this._searchRequested) this.focus(this.canAcceptKeyboardInput());
  },
};

/** Where all slides lie below each other, the one that one sees most of is the current one. */
function scrollToSlide({ _docLayer: layer }: Map, part: Step): void {
  if (typeof part === 'string') layer?._preview?._scrollViewByDirection(part);
  else layer?._preview?._scrollViewToPartPosition(part);
  layer?._checkSelectedPart();
}

/** Nowhere when there is no such page. */
function stepTo(step: Step, current: number, count: number): number | undefined {
  const target = step === 'prev' ? current - 1 : step === 'next' ? current + 1 : step;
  return target >= 0 && target < count ? target : undefined;
}

/** Who only reads has no caret that the view would follow. The end of the page before stays in sight. */
function scrollToPage(map: Map, [x, y]: Rectangle): void {
  const top = map._docLayer?._twipsToLatLng(new Point(x, y));
  if (top) map.scrollTop(map.project(top).y - map.getSize().y / 4, { update: true });
}
