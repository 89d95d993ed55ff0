import { Handler } from '../map/handler';

/** What the embedding host page and its storage said about the document. */
export class WOPI extends Handler {
  /** The host shows its own messages about inactivity, disconnection and reloads. */
  DisableInactiveMessages = false;
  DisableCopy = false;
  /** Saving under another name is not possible. */
  UserCanNotWriteRelative = false;
  BaseFileName = '';

  /** The host page is told again once the document has loaded. */
  resetAppLoaded(): void {}

  protected override addHooks(signal: AbortSignal): void {
    this._map.on('wopiprops', (properties) => Object.assign(this, properties), signal);
  }
}
