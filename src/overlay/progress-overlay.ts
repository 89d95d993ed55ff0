import type { Map } from '../map/map';

/** What the user sees while no document is there yet. It comes in stages, so that a quick start shows nothing. */
export class ProgressOverlay {
  constructor(
    readonly widthPixels: number,
    readonly heightPixels: number,
  ) {}

  /** `hasBar` when the core will tell how far it is. */
  delayedStart(_map: Map, _label: string, _hasBar: boolean): void {}

  setValue(_percent: number): void {}

  end(): void {}
}
