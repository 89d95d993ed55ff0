import type { ServerCommand } from '../channel/server-command';
import { askToConfirm } from '../kit/confirm';
import type { DocumentMap } from '../map/map';

/** The server has a file ready that the user asked for: the document in another format, or its pages to print. */
export function onDownload(map: DocumentMap, { id, downloadid }: ServerCommand): void {
  const url = addressOf(map, downloadid);
  map.hideBusy();
  if (map.wopi.DownloadAsPostMessage) {
    map.fire('postMessage', { msgId: 'Download_As', args: { Type: id, URL: url } });
  } else if (id === 'print') {
    print(map, url, downloadid);
  } else if (id === 'slideshow') {
    map.fire('slidedownloadready', { url });
  } else if (id === 'export') {
    // The browser saves what this hidden frame is sent to.
    map.fileDownloader.src = throughHook(url, 'export');
  }
}

function print(map: DocumentMap, url: string, downloadId: string | undefined): void {
  if (!needsWindowToPrint(map)) {
    map.fire('filedownloadready', { url: throughHook(url, 'print') });
    return;
  }
  const shown = throughHook(addressOf(map, downloadId, 'attachment=0'), 'print');
  if (openWindow(shown) || map.leftToHost['UI_Hyperlink']) return;
  // Browsers let a page open windows only right after a click, and the pages took longer.
  askToConfirm(
    _('Your browser has blocked the window with the pages to print.'),
    () => openWindow(shown),
    _('Open'),
  );
}

/** Tells whether the browser has let us. It doesn't tell that for windows that can't reach us from the start. */
function openWindow(url: string): boolean {
  const opened = window.open(url, '_blank');
  if (opened) opened.opener = null;
  return opened !== null;
}

/** Some browsers can't print from a hidden frame, or print blank pages. */
function needsWindowToPrint({ options }: DocumentMap): boolean {
  return Browser.gecko || Browser.safari || Browser.edge || Browser.ie || options.print === false;
}

function addressOf({ options }: DocumentMap, downloadId = '', query?: string): string {
  return makeHttpUrlWopiSrc(`/${options.urlPrefix}/`, options.doc, `/download/${downloadId}`, query);
}

function throughHook(url: string, type: string): string {
  return globalThis.processMivoUrl?.({ url, type }) ?? url;
}
