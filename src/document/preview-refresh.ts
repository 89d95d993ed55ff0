/*
 * Each call of `schedule` marks the previews as due and restarts a timer of one second, which ends
 * in `refresh`, where the outdated previews are requested in their known sizes.
 */
import type { DocumentMap } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';

const restMs = 1000;

/** Asks for the previews of parts anew, once the document has not changed for a while. */
export class PreviewRefresh {
  private isDue = false;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
  ) {}

  schedule(): void {
    this.isDue = true;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.refresh(), restMs);
  }

  /** For when the layer goes. */
  cancel(): void {
    clearTimeout(this.timer);
  }

  refresh(): void {
    const { layer, map } = this;
    // A refresh called before the timer has fired clears the flag, so the timer then finds nothing
    // to do.
    if (!this.isDue) return;
    this.isDue = false;
    const parts = [layer.selectedPart];
    if (layer.previousPartNeedsUpdate) parts.push(layer.previousPart);
    const outdated = Object.values(map.previews).filter(
      ({ part, invalid }) => invalid || parts.includes(part),
    );
    // Without a preview of the previous part among these, its flag stays set for a later refresh.
    if (outdated.some(({ part }) => part === layer.previousPart)) layer.previousPartNeedsUpdate = false;
    for (const { id, part, maxWidth, maxHeight } of outdated) map.getPreview(id, part, maxWidth, maxHeight);
  }
}
