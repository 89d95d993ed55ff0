/** Holds redraws back, so that a batch of messages is drawn once, and a sheet not before it has something to show. */
export class DrawingGate {
  /** A redraw was asked for while the gate was closed. */
  isDirty = false;
  /** Sections came or went meanwhile. */
  areSectionsDirty = false;
  private pauses = 0;

  constructor(
    private isEnabled: boolean,
    private readonly onOpen: () => void,
  ) {}

  get isOpen(): boolean {
    return this.isEnabled && this.pauses === 0;
  }

  pause(): void {
    if (this.pauses === 0) this.isDirty = false;
    this.pauses += 1;
  }

  /** Ends the innermost pause, or all of them: a message that failed may have left one open. */
  resume(all = false): void {
    if (this.pauses === 0) return;
    this.pauses = all ? 0 : this.pauses - 1;
    if (this.isOpen) this.onOpen();
  }

  disable(): void {
    this.isEnabled = false;
  }

  enable(): void {
    if (this.isEnabled) return;
    this.isEnabled = true;
    this.isDirty = true;
    if (this.isOpen) this.onOpen();
  }
}
