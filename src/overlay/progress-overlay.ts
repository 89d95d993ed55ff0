import { productName } from '../base/product-name';
import type { DocumentMap } from '../map/map';

const stepMs = 500;

export interface BusyOptions {
  /** The core will tell how far it is. */
  hasBar?: boolean;
}

/** What the user sees while no document is there yet. It comes in stages, so that a quick start shows nothing. */
export class ProgressOverlay {
  private readonly element = document.createElement('div');
  private readonly label = document.createElement('div');
  private readonly track = document.createElement('div');
  private readonly bar = document.createElement('span');
  private readonly value = document.createElement('span');
  private percent = 0;
  private timer: ReturnType<typeof setInterval> | undefined;

  constructor(widthPixels: number, heightPixels: number) {
    const spinner = document.createElement('div');
    spinner.className = 'spinner';
    const brand = document.createElement('div');
    brand.className = 'progress-label brand-label';
    brand.textContent = productName();
    this.label.className = 'progress-label';
    this.track.className = 'progress-track';
    this.track.role = 'progressbar';
    this.value.style.lineHeight = `${heightPixels}px`;
    this.bar.append(this.value);
    this.track.append(this.bar);
    this.element.className = 'progress-overlay';
    this.element.style.width = `${widthPixels}px`;
    this.element.append(spinner, brand, this.label, this.track);

    this.track.addEventListener('click', (event) => event.stopPropagation());
    this.element.addEventListener('wheel', (event) => event.stopPropagation(), { passive: true });
  }

  delayedStart(map: DocumentMap, label: string, { hasBar = false }: BusyOptions = {}): void {
    this.label.textContent = label;
    this.showBar(false);
    this.setValue(0);
    clearInterval(this.timer);
    let step = 0;
    this.timer = setInterval(() => {
      step += 1;
      if (step === 1) map.options.documentContainer?.append(this.element);
      // When most is done by now, a bar would only flash up.
      if (step === 4 && this.percent < 80) this.showBar(hasBar);
      if (step === 6) {
        this.showBar(hasBar);
        clearInterval(this.timer);
      }
    }, stepMs);
  }

  setValue(percent: number): void {
    this.percent = percent;
    this.bar.style.width = `${percent}%`;
    this.value.textContent = `${percent}%`;
    this.track.ariaValueNow = String(percent);
  }

  end(): void {
    clearInterval(this.timer);
    this.element.remove();
  }

  /** The bar keeps its room, so that nothing jumps when it comes. */
  private showBar(isShown: boolean): void {
    this.track.style.visibility = isShown ? 'visible' : 'hidden';
  }
}
