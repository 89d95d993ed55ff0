import type { Map } from '../map/map';

const patienceMs = 700;

/** Says what keeps the user waiting. Whatever is over sooner than `patienceMs` shows nothing. */
export class BusyNotice {
  private readonly element = document.createElement('div');
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly map: Map) {
    this.element.className = 'busy-notice';
    this.element.role = 'status';
  }

  listen(): void {
    this.map.on('showbusy', ({ label }) => this.showSoon(label));
    this.map.on('hidebusy', () => this.hide());
  }

  private showSoon(label: string): void {
    this.hide();
    this.timer = setTimeout(() => this.show(label), patienceMs);
  }

  private show(label: string): void {
    const spinner = document.createElement('span');
    spinner.className = 'spinner';
    this.element.replaceChildren(spinner, label);
    this.element.classList.toggle('blocks-page', this.map.uiManager?.isUIBlocked() ?? false);
    document.body.append(this.element);
  }

  private hide(): void {
    clearTimeout(this.timer);
    this.element.remove();
  }
}
