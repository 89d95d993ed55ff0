import { Point, type Rectangle } from '../base/geometry';
import { isAnyInputFocused } from '../document/input-focus';
import { isAtSmallSlides } from '../map/control-focus';
import type { DocumentMap } from '../map/map';

type Step = 'prev' | 'next' | number;

declare module '../map/map' {
  interface DocumentMap {
    /** Goes to another page of a text. */
    goToPage(page: Step): void;
    /**
     * Shows another slide or sheet. `isFromCore` means that the core is there already, and `isFollowing` that the user follows
     * somebody there. Where all slides lie below each other, a number only tells the core which one it is to work on, and the view
     * stays.
     */
    setPart(part: Step, options?: { isFromCore?: boolean; isFollowing?: boolean }): void;
  }
}

/** Put on the map by the start-up. */
export const navigationFeatures = {
  goToPage(this: DocumentMap, page: Step): void {
    const pages = this.docLayer?.pages;
    if (!pages) return;
    this.leaveFollowed();
    const target = stepTo(page, pages.currentPage, pages.pageCount) ?? pages.currentPage;
    const place = app.file.prosel.pageRectangleList[target];
    pages.turnToPage(target);
    if (place && !this.isPermissionEdit()) scrollToPage(this, place);
    else app.socket?.sendMessage(`setpage page=${target}`);
  },

  setPart(this: DocumentMap, part: Step, { isFromCore = false, isFollowing = false } = {}): void {
    const layer = this.docLayer;
    const target = layer && stepTo(part, layer.selectedPart, layer.partCount);
    if (target === undefined) return;
    if (!isFromCore && !isFollowing) this.leaveFollowed();
    if (app.file.fileBasedView) {
      if (typeof part === 'string') {
        layer?.slides?.scrolling.goOn(part);
        layer?.fileBasedView.checkSelectedPart();
      } else if (!isFromCore) app.socket?.sendMessage(`setclientpart part=${target}`);
      return;
    }
    // Where the core is by itself, it may have selected something already.
    if (!isFromCore && layer?.ownCaret.isVisible()) app.socket?.sendMessage('resetselection');
    if (!isFromCore) app.socket?.sendMessage(`setclientpart part=${target}`);
    layer?.sheets?.selectSheet(target, isFromCore);
    layer?.slides?.selectSlide(target, isFromCore);
    // Who searches or is at the small slides stays there. When the core went to this part, so does who is in any other field.
    const isSearching = layer?.searchResults.requests.isAnyPending;
    if (isSearching || isAtSmallSlides() || (isFromCore && isAnyInputFocused(this))) return;
    this.focus(this.canAcceptKeyboardInput());
  },
};

/** Beyond the first and the last one there is no step. Nowhere when there is no such page. */
function stepTo(step: Step, current: number, count: number): number | undefined {
  if (step === 'prev') return Math.max(0, current - 1);
  if (step === 'next') return Math.min(count - 1, current + 1);
  return step >= 0 && step < count ? step : undefined;
}

/** Readers have no caret that the view would follow. The end of the page before stays in sight. */
function scrollToPage(map: DocumentMap, [x, y]: Rectangle): void {
  const top = map.docLayer?.twipsToLatLng(new Point(x, y));
  if (top) map.scrollTop(map.project(top).y - map.getSize().y / 4, { update: true });
}
