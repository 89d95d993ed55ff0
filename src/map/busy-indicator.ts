import type { BusyOptions, ProgressOverlay } from '../overlay/progress-overlay';
import type { MapEvents } from './events';
import type { DocumentMap } from './map';

/** Tells that something takes its time: over the empty page until there is a document, in the bars from then on. */
export class BusyIndicator {
  constructor(
    private readonly map: DocumentMap,
    private readonly overlay: ProgressOverlay,
  ) {
    map.on('statusindicator', (status) => this.follow(status));
  }

  show(label: string, options?: BusyOptions): void {
    // The Android app has an indicator of its own.
    if (globalThis.ThisIsTheAndroidApp) return;
    if (this.map.docLayer) this.map.fire('showbusy', { label });
    else this.overlay.delayedStart(this.map, label, options);
  }

  hide(): void {
    if (globalThis.ThisIsTheAndroidApp) return;
    this.map.fire('hidebusy');
    this.overlay.end();
  }

  private follow({ statusType, text, value }: MapEvents['statusindicator']): void {
    if (statusType === 'start' && text) this.show(text);
    if (statusType === 'setvalue') this.overlay.setValue(Number(value));
    if (statusType === 'finish' || statusType === 'mivoloaded' || statusType === 'reconnected') this.hide();
  }
}
