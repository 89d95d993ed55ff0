import type { Map } from '../map/map';
import { PartWish } from '../pages/part-wish';
import type { SlideLayer } from './slide-layer';

const pollMs = 20;

/**
 * What the core does with whole slides, it does to the one where it is. So this waits until that is the one that the user
 * sees: others may have added or removed some right before the core heard the number of that slide.
 */
export class SlideActions {
  private readonly waiting: (() => void)[] = [];

  constructor(
    private readonly map: Map,
    private readonly layer: SlideLayer,
  ) {}

  get areWaiting(): boolean {
    return this.waiting.length > 0;
  }

  do(act: () => void): void {
    this.waiting.push(act);
    if (this.waiting.length === 1) void this.goOn();
  }

  /** What is about the slide that is shown now, and is not to happen to another one. */
  doHere(act: () => void): void {
    const isStillShown = this.rememberShown();
    this.do(() => isStillShown() && act());
  }

  /** Tells later whether the user still sees the same slide, wherever it has moved. */
  rememberShown(): () => boolean {
    const { layer } = this;
    const shown = PartWish.for(layer.selectedPart, layer.slideIds);
    return () => shown.among(layer.slideIds)?.part === layer.selectedPart;
  }

  private async goOn(): Promise<void> {
    const [act] = this.waiting;
    if (!act) return;
    while (this.isCoreElsewhere) await new Promise((resolve) => setTimeout(resolve, pollMs));
    try {
      act();
    } finally {
      this.waiting.shift();
      void this.goOn();
    }
  }

  private get isCoreElsewhere(): boolean {
    const { socket } = app;
    if (!socket || this.layer.ended.signal.aborted) return false;
    if (!socket.connected() || this.map.textInput.isComingBack) return true;
    // A core that never answers does not tell where it is, either.
    return this.layer.isGoingToSlide && !this.map.isAlone && !socket.delivery.isMute;
  }
}
