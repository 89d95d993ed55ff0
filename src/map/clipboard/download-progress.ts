import { writeDecimal } from '../../base/translation';
import type { DocumentMap } from '../map';

export type DownloadStatus = 'closed' | 'downloadButton' | 'progress' | 'confirmPasteButton';

export interface DownloadActions {
  onStart(): void;
  onConfirm(): void;
}

/** The small panel below the document that fetches large copied content, and shows how far any transfer is. */
export class DownloadProgress {
  currentStatus: DownloadStatus = 'closed';
  private readonly element = document.createElement('div');
  private readonly content = document.createElement('div');
  private readonly track = document.createElement('div');
  private readonly bar = document.createElement('span');

  constructor(
    private readonly map: DocumentMap,
    private readonly actions: DownloadActions,
  ) {
    this.element.className = 'download-progress';
    this.content.className = 'download-progress-content';
    this.track.className = 'progress-track';
    this.track.role = 'progressbar';
    this.track.ariaLabel = _('Downloading...');
    this.track.append(this.bar);
    const close = createButton('close-button', '×', () => this.close());
    close.ariaLabel = _('Close');
    this.element.append(this.content, close);
  }

  /** Starts with the offer to download. */
  show(): void {
    this.currentStatus = 'downloadButton';
    this.fill(createButton('button', _('Start download'), this.actions.onStart));
    // Beside the map, so that clicks on it are none on the document.
    this.map.getContainer().after(this.element);
  }

  startProgressMode(): void {
    this.currentStatus = 'progress';
    this.map.getContainer().style.cursor = 'progress';
    this.setValue(0);
    this.fill(this.track);
  }

  setValue(percent: number): void {
    const rounded = Number(percent.toFixed(1));
    this.bar.style.width = `${rounded}%`;
    this.bar.textContent = `${writeDecimal(String(rounded))}%`;
    this.track.ariaValueNow = String(rounded);
  }

  /** The content is there, and the browser wants a click before it lets us copy. */
  complete(): void {
    if (this.currentStatus !== 'progress') return;
    this.currentStatus = 'confirmPasteButton';
    this.map.getContainer().style.cursor = '';
    this.fill(createButton('button primary', _('Confirm copy to clipboard'), this.actions.onConfirm));
  }

  /** What is being transferred goes on. */
  close(): void {
    if (this.currentStatus === 'closed') return;
    this.currentStatus = 'closed';
    this.map.getContainer().style.cursor = '';
    this.leave(() => this.element.remove());
  }

  private fill(control: HTMLElement): void {
    this.leave(() => this.content.replaceChildren(control));
  }

  /** The document gets the focus of what goes. If the user types somewhere else, it stays there. */
  private leave(change: () => void): void {
    const hadFocus = this.element.contains(document.activeElement);
    change();
    if (hadFocus) this.map.focus();
  }
}

function createButton(className: string, label: string, onClick: () => void): HTMLButtonElement {
  const button = document.createElement('button');
  button.type = 'button';
  button.className = className;
  button.textContent = label;
  button.addEventListener('click', onClick);
  return button;
}
