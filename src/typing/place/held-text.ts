import type { Point } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import { placeOfUser } from '../../overlay/place-of-user';
import { Popup } from '../../overlay/popup';
import { nearestInSight } from '../in-sight';

/** Lines no longer than these are easy to read. */
const widestCssPixels = 300;
/** It can be narrower, so that it begins at the caret nearly everywhere on a phone. */
const narrowestCssPixels = 120;
/** Between it and the edge of the view. */
const gapCssPixels = 8;

/**
 * Shows the text that waits for the document at the caret, or so near that the end of a line is not beyond the edge. It goes along
 * with the caret, and stays where it is while the document is away.
 */
export class HeldText {
  private readonly popup = new Popup({ className: 'held-text' });
  /** The line above a sheet is beside the document. */
  private readonly inLine = document.createElement('div');
  /** Where one wrote there when the document went away, and the line with it. */
  private lastCaretInLine: Point | undefined;

  constructor(private readonly map: DocumentMap) {
    this.inLine.className = 'map-popup held-text';
  }

  listen(signal: AbortSignal): void {
    const { map } = this;
    const onAway = (isAway: boolean): void => {
      this.lastCaretInLine = isAway ? map.coreWindows.caretInLine : undefined;
    };
    map.on('documentaway', ({ isAway }) => onAway(isAway), signal);
    signal.addEventListener('abort', () => this.close());
  }

  show(text: string): void {
    const { map, popup, inLine } = this;
    popup.setContent(text);
    inLine.textContent = text;
    if (!text) this.close();
    else if (!map.isAway || !(popup.isOpen() || inLine.isConnected))
      this.place(this.lastCaretInLine ?? map.coreWindows.caretInLine);
  }

  private close(): void {
    this.popup.close();
    this.inLine.remove();
  }

  private place(caretInLine: Point | undefined): void {
    const { map, popup, inLine } = this;
    const line = document.getElementById('tabulo-inputbar-wrapper');
    if (caretInLine && line) {
      popup.close();
      const { x, width } = fit(caretInLine.x, line.clientWidth);
      inLine.style.cssText = `left: ${x}px; top: ${caretInLine.y}px; max-width: ${width}px`;
      if (!inLine.isConnected) line.append(inLine);
      return;
    }
    inLine.remove();
    const corner = nearestInSight(map, placeOfUser(map));
    const { x, width } = fit(corner.x, map.getSize().x);
    corner.x = x;
    popup.setMaxWidth(width);
    popup.setLatLng(map.layerPointToLatLng(map.containerPointToLayerPoint(corner)));
    if (!popup.isOpen()) map.addLayer(popup);
  }
}

function fit(caret: number, room: number): { x: number; width: number } {
  const edge = room - gapCssPixels;
  const x = Math.max(0, Math.min(caret, edge - narrowestCssPixels));
  return { x, width: Math.min(widestCssPixels, edge - x) };
}
