import { UIManager } from '../frame/ui-manager';
import type { Permission } from '../frame/permissions';
import { showAlert } from '../kit/alert';
import { openDialog } from '../kit/dialog';
import { Map } from '../map/map';
import { readDocumentSource } from './addresses';
import { mapParts } from './map-parts';

/** Creates the one map for the document that the page's address names, and starts loading. */
export function openDocument(): void {
  const { wopiSrc, docURL, accessParameters } = readDocumentSource();
  if (!ThisIsAMobileApp) warnOfBadSetUp(docURL);

  const permission = readPermission();
  const map = new Map(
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
  map.uiManager = new UIManager(map);
  // The bars and notices must be there before the core's first message.
  map.uiManager.initializeBasicUI();
  Map.THIS = map;

  const earlyTransport = socket && !('_onMessage' in socket) ? socket : undefined;
  map.loadDocument(earlyTransport);
  globalThis.socket = app.socket;
  globalThis.docPermission = permission;

  window.addEventListener('beforeunload', () => {
    app.socket?.setUnloading();
    app.socket?.close();
  });
  if (Browser.isInternetExplorer) showAlert(_('Warning! The browser you are using is not supported.'));
}

function warnOfBadSetUp(docURL: string): void {
  if (!docURL) tellReason(errorMessages.wrongwopisrc);
  if (!host) tellReason(errorMessages.emptyhosturl);
}

/** The start-up goes on and will fail; the failure's own message must not take away the one that tells why. */
function tellReason(message: string): void {
  openDialog({
    message,
    buttons: [{ label: _('OK'), answer: 'ok', kind: 'primary' }],
    staysOnCloseAll: true,
  });
}

/** What the address asks for; the core may allow less. A text that we don't know must not open more than it meant. */
function readPermission(): Permission {
  const asked = getParameterByName('permission') || 'edit';
  return asked === 'edit' || asked === 'view' ? asked : 'readonly';
}
