import { isSocket } from '../channel/transport';
import { UIManager } from '../frame/ui-manager';
import { showAlert } from '../kit/alert';
import { followVersions } from '../host/about-versions';
import { DocumentMap } from '../map/map';
import { restWhileAway } from '../map/rest-while-away';
import { losesWorkByLeaving } from '../map/save-and-leave';
import { Cursor } from '../overlay/cursor';
import { followFormFields } from '../text/form-field';
import { TableMarkers } from '../text/table/table-markers';
import { readDocumentSource } from './addresses';
import { askedPermission } from './asked-permission';
import { handOverEarlyInput } from './early-input';
import { replaceEarlyPicture } from './early-picture';
import { frameParts } from './frame-parts';
import { mapParts } from './map-parts';

/** Creates the one map for the document that the page's address names, and starts loading. */
export function openDocument(): void {
  const { wopiSrc, docURL, accessParameters } = readDocumentSource();
  const problems = ThisIsAMobileApp ? [] : findProblems(docURL);

  const permission = askedPermission();
  const map = new DocumentMap(
    'map',
    {
      server: host,
      doc: docURL,
      docParams: accessParameters,
      permission,
      timestamp: getParameterByName('timestamp'),
      documentContainer: 'document-container',
      debug: getParameterByName('debug'),
      wopi: wopiSrc !== '',
      wopiSrc,
      notWopiButIframe: getParameterByName('NotWOPIButIframe') !== '',
      alwaysActive: getParameterByName('alwaysactive'),
      idleTimeoutSecs,
      outOfFocusTimeoutSecs,
    },
    mapParts,
  );
  restWhileAway(map);
  Cursor.imagePath = map.options.cursorURL;
  map.uiManager = new UIManager(map, frameParts);
  new TableMarkers(map).follow();
  followFormFields(map);
  followVersions(map);
  // The bars and notices must be there before the core's first message.
  map.uiManager.initializeBasicUI();
  replaceEarlyPicture(map);
  handOverEarlyInput(map);
  DocumentMap.THIS = map;

  const earlyTransport = isSocket(socket) ? undefined : socket;
  if (problems.length === 0) map.loadDocument(earlyTransport);
  else {
    // An attempt would only fail, and its message would hide the one that tells why.
    earlyTransport?.close();
    map.connection.fatal = true;
    map.hideBusy();
    problems.forEach((problem) => showAlert(problem));
  }
  globalThis.socket = app.socket;
  globalThis.docPermission = permission;

  window.addEventListener('beforeunload', (event) => {
    if (!losesWorkByLeaving(map, event)) {
      closeConnection();
      return;
    }
    // The browser asks whether to leave all the same, and whoever stays needs the connection.
    event.preventDefault();
    window.addEventListener('pagehide', closeConnection, { once: true });
  });
  if (Browser.isInternetExplorer) showAlert(_('Warning! The browser you are using is not supported.'));
}

function closeConnection(): void {
  app.socket?.transport?.setUnloading?.();
  app.socket?.close();
}

/** What the address or the server's set-up leaves out. */
function findProblems(docURL: string): string[] {
  const problems: string[] = [];
  if (!docURL) problems.push(errorMessages.wrongwopisrc);
  if (!host) problems.push(errorMessages.emptyhosturl);
  return problems;
}
