import type { Map } from '../map/map';

/** The interface around the document: it creates the bars and shows the notices that modules ask for. */
export class UIManager {
  /** The tabbed toolbar, once there is one. */
  readonly folibar: undefined;
  private blockedUI = false;

  constructor(readonly map: Map) {}

  /** Creates what must be there before the document's first message. */
  initializeBasicUI(): void {
    this.map.on('blockUI', () => (this.blockedUI = true));
    this.map.on('unblockUI', () => (this.blockedUI = false));
  }

  /** While true, nothing that the user does reaches the core. */
  isUIBlocked(): boolean {
    return this.blockedUI;
  }

  /** A short notice that goes by itself; a new one takes its place. */
  showSnackbar(_label: string, _actionLabel?: string, _callback?: () => void): void {}

  getCurrentMode(): 'classic' | 'folibar' {
    return 'classic';
  }

  /** Called once the document has loaded. */
  initializeSidebar(): void {}
}
