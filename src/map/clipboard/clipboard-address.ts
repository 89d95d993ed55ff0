import type { Map } from '../map';

/** Where the server keeps this view's clipboard. Who knows the address, with its key, may fetch the content. */
export class ClipboardAddress {
  /** What was copied under the key before is still ours. */
  private keys: [current: string, previous: string] = ['', ''];

  constructor(private readonly map: Map) {}

  setKey(key: string): void {
    if (key !== this.keys[0]) this.keys = [key, this.keys[0]];
  }

  get current(): string {
    return makeHttpUrl('') + this.pathWith(this.keys[0]);
  }

  /** The same content as HTML. */
  get currentHtml(): string {
    return `${this.current}&MimeType=text/html`;
  }

  isOwn(address: string): boolean {
    return this.keys.some((key) => key !== '' && address.endsWith(this.pathWith(key)));
  }

  private pathWith(key: string): string {
    const { options, _docLayer } = this.map;
    const document = encodeURIComponent(options.doc);
    const server = app.socket?.VUDServer.Id;
    return `/mivo/clipboard?WOPISrc=${document}&ServerId=${server}&ViewId=${_docLayer?._viewId}&Tag=${key}`;
  }
}
