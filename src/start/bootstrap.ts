import { setLogging } from '../base/logging';
import { readParameter } from '../base/page-parameter';
import { pageLanguage, translate } from '../base/translation';
import { rebaseStyleImages } from './style-images';
import * as addresses from './addresses';
import { createEarlyAppState } from './app-state';
import { loadCatalogues } from './catalogues';
import { listenForHost } from './early-host';
import { addDeviceStyles, followPointerKind } from './device-styles';
import { outlineFocusOfKeys } from './focus-outline';
import { followPageZoom } from './page-zoom';
import { createWebSocket, openEarlyTransport } from './early-transport';
import { hideUnusedParts } from './hide-unused-parts';
import { createFormFactorTests, detectBrowser } from './environment';

// Runs before the application's script, which is long: by the time that one is ready, the document is on its way.
// Each step uses what the ones before it have set.
hideUnusedParts();
globalThis.app = createEarlyAppState() as typeof app;
setLogging(mivoLogging === 'true');

globalThis.getParameterByName = readParameter;
const isChromebook = Boolean(globalThis.ThisIsTheAndroidApp) && MIVOMessageHandler.isChromeOS();
globalThis.Browser = detectBrowser(isChromebook);
globalThis.Params = {
  closeButtonEnabled: readParameter('closebutton'),
  revHistoryEnabled: readParameter('revisionhistory'),
};
globalThis.mode = createFormFactorTests(isChromebook, Browser.mobile);
globalThis.deviceFormFactor = mode.getDeviceFormFactor();

// The host page says it once, perhaps before the long script is there to hear it.
listenForHost();
// Who opens a document wants to be in it. If they turn to something else in the host page meanwhile, the keyboard stays there.
window.focus();

// Our own context menus still get the event.
document.addEventListener('contextmenu', (event) => event.preventDefault());
if (socketProxy) window.addEventListener('load', rebaseStyleImages);

globalThis._ = translate;
globalThis.createWebSocket = createWebSocket;
globalThis.webserver ??= addresses.webServerOf(host);
const source = addresses.readDocumentSource();
globalThis.wopiSrc = source.wopiSrc;
globalThis.docURL = source.docURL;
globalThis.makeWsUrl = addresses.makeWsUrl;
globalThis.makeHttpUrl = addresses.makeHttpUrl;
globalThis.makeWsUrlWopiSrc = addresses.makeWsUrlWopiSrc;
globalThis.makeHttpUrlWopiSrc = addresses.makeHttpUrlWopiSrc;
globalThis.makeDocAndWopiSrcUrl = addresses.makeDocAndWopiSrcUrl;
globalThis.hexEncode = addresses.hexEncode;
globalThis.hexDecode = addresses.hexDecode;

if (ThisIsAMobileApp) globalThis.LANG = encodeURIComponent(pageLanguage());
openEarlyTransport(source);
globalThis.translationsLoading = loadCatalogues();

globalThis.userInterfaceMode = readParameter('userinterfacemode');
addDeviceStyles();
followPointerKind();
outlineFocusOfKeys();
followPageZoom();
