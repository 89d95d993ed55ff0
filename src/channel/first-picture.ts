import { afterFrame } from '../base/after-frame';
import type { DocumentMap } from '../map/map';

/** The picture itself and, in a sheet, what its headers, its frozen cells and the place of its view depend on. */
const pictureMessage =
  /^(?:tile:|cellcursor:|statechanged: \.vyn:FreezePanes|commandvalues: \{"commandName":\s*"\.vyn:SheetGeometryData")/;

/**
 * For so long, all else waits for the picture: building the bars would hold it up. Usual tiles are there by then, also on
 * a slow machine. A slower core paints while the bars are built.
 */
const shortWaitMs = 250;

/** Something is wrong with a picture that takes longer, and nothing more overtakes the rest. */
const longWaitMs = 2000;

export function isForPicture(message: string): boolean {
  return pictureMessage.test(message);
}

/** The time from the first request for tiles until one sees them. */
export class FirstPicture {
  private readonly hooks = new AbortController();
  private readonly timers = [
    setTimeout(() => this.release(), shortWaitMs),
    setTimeout(() => this.end(), longWaitMs),
  ];

  /** `goOn` is called once: when the picture is on screen, or soon if that takes its time. */
  constructor(
    map: DocumentMap,
    private goOn: (() => void) | undefined,
  ) {
    // Mostly, one sees the document already. A hidden page shows nothing, and its timers may wait for a minute.
    if (document.getElementById('early-picture') || document.hidden) queueMicrotask(() => this.end());
    map.on(
      'statusindicator',
      ({ statusType }) => {
        if (statusType === 'alltilesloaded') afterFrame(() => this.end());
      },
      this.hooks.signal,
    );
  }

  /** What shows the document overtakes all else. */
  get isAwaited(): boolean {
    return !this.hooks.signal.aborted;
  }

  /** All else has to wait. */
  get isAlone(): boolean {
    return this.goOn !== undefined;
  }

  end(): void {
    this.hooks.abort();
    for (const timer of this.timers) clearTimeout(timer);
    this.release();
  }

  private release(): void {
    const { goOn } = this;
    this.goOn = undefined;
    goOn?.();
  }
}
