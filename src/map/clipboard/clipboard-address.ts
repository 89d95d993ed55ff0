import type { DocumentMap } from '../map';

/** Where the server keeps this view's clipboard. Who knows the address, with its key, may fetch the content. */
export class ClipboardAddress {
  /** What was copied under the key before is still ours. */
  private keys: [current: string, previous: string] = ['', ''];
  /** Stands for the address where that may not leave the page. It leads nowhere, and only this page knows it. */
  readonly pseudonym = `copy-${crypto.getRandomValues(new Uint32Array(4)).join('-')}`;

  constructor(private readonly map: DocumentMap) {}

  setKey(key: string): void {
    if (key !== this.keys[0]) this.keys = [key, this.keys[0]];
  }

  get current(): string {
    return makeHttpUrl('') + this.path;
  }

  /** Without the server, which may have several names. */
  get path(): string {
    return this.pathWith(this.keys[0]);
  }

  /** The same content as HTML. */
  get currentHtml(): string {
    return `${this.current}&MimeType=text/html`;
  }

  isOwn(address: string): boolean {
    return (
      address === this.pseudonym ||
      this.keys.some((key) => key !== '' && address.endsWith(this.pathWith(key)))
    );
  }

  private pathWith(key: string): string {
    const { options, docLayer } = this.map;
    const document = encodeURIComponent(options.doc);
    const server = app.socket?.serverIdentity.Id;
    return `/mivo/clipboard?WOPISrc=${document}&ServerId=${server}&ViewId=${docLayer?.viewId}&Tag=${key}`;
  }
}
