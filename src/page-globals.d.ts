/**
 * Every name on the page's global object that our scripts share with each other or with others: the serving side, the phone
 * app's native part, branding scripts and embedding pages. Within a script we use imports. Each group says who sets it.
 * `src/start/published.ts` lists what others count on.
 */
import type { AppState, EarlyAppState } from './start/app-state';
import type { DecodedBitmap } from './channel/decode-png';
import type { Transport } from './channel/transport';
import type { Socket } from './channel/socket';
import type { EarlyRequest } from './document/view-messages';
import type { EarlyInput } from './start/early-input';
import type { BrowserFlags, FormFactor, FormFactorTests, PageParams } from './start/environment';
import type { ErrorMessages } from './base/error-messages';
import type { CommandLabels } from './base/command-labels';
import type { SetUpLibrary } from './host/signing/service';
import type { PublishedClasses } from './start/published';

declare global {
  // ---- Page variables, filled in by the serving side -------------------------------------------------------
  var host: string;
  var serviceRoot: string;
  var hexifyUrl: boolean;
  var versionPath: string | undefined;
  var accessToken: string;
  var accessTokenTTL: string;
  var accessHeader: string;
  var mivoLogging: string;
  var enableWelcomeMessage: boolean;
  var autoShowWelcome: boolean;
  var autoShowFeedback: boolean;
  var outOfFocusTimeoutSecs: number;
  var idleTimeoutSecs: number;
  var protocolDebug: boolean;
  var frameAncestors: string;
  var socketProxy: boolean;
  var tileSize: number;
  var uiDefaults: Record<string, Record<string, unknown>>;
  var useIntegrationTheme: string;
  var checkFileInfoOverride: Record<string, unknown>;
  /** For scripts of others: the welcome page comes with this one. */
  var welcomeUrl: string;
  var feedbackUrl: string;
  /** As people read it. */
  var mivowsdVersion: string | undefined;
  /** Where the service is that documents are signed with; empty for none. */
  var documentSigningURL: string;
  /** New identities get it, and known ones are first tried with it. */
  var documentSigningPin: string;
  /** Where messages to the embedding page go, unless the storage says otherwise. */
  var postMessageOriginExt: string | undefined;

  // ---- The phone app and the bridge to its native part ------------------------------------------------------
  var ThisIsAMobileApp: boolean;
  var ThisIsTheAndroidApp: boolean | undefined;
  var ThisIsTheiOSApp: boolean | undefined;
  var MobileAppName: string | undefined;
  /** Provided by the native part. The three operations that follow lead to its own of the same names. */
  var MIVOMessageHandler: {
    postMobileMessage(message: string): void;
    postMobileError(message: string): void;
    postMobileDebug(message: string): void;
    isChromeOS(): boolean;
  };
  /** These four exist in the phone app only. */
  var postMobileMessage: (message: string) => void;
  var postMobileError: (message: string) => void;
  var postMobileDebug: (message: string) => void;
  var Base64ToArrayBuffer: (base64: string) => ArrayBuffer;
  /** The help page, as HTML. */
  var HelpFile: string | undefined;
  /** Called by the iOS app's native part when there is a hardware keyboard. */
  var MagicToGetHWKeyboardWorking: (() => void) | undefined;
  /** The iOS app's native part tells these of keys that the page does not hear of. */
  var MagicKeyDownHandler: ((event: Pick<KeyboardEvent, 'keyCode' | 'shiftKey' | 'key'>) => void) | undefined;
  var MagicKeyUpHandler: ((event: Pick<KeyboardEvent, 'keyCode' | 'shiftKey' | 'key'>) => void) | undefined;
  /** The iOS app's native part tells which font was chosen. */
  var MagicFontNameCallback: ((name: string) => void) | undefined;

  // ---- Set by the first script, `src/start/setting.ts` ------------------------------------------------------
  /** Whether the application's script has run, and whether the whole page is there. Messages wait for both. */
  var bundlejsLoaded: boolean | undefined;
  var fullyLoadedAndReady: boolean | undefined;
  var isLocalStorageAllowed: boolean;

  // ---- Scripts of others ------------------------------------------------------------------------------------
  /** Comes with the signing service's script. */
  var setupSigiloreAPI: SetUpLibrary | undefined;
  /** An integrating page may define this to change the addresses that we use. */
  var processMivoUrl: ((request: { url: string; type: string }) => string) | undefined;

  // ---- Branding: set by `src/start/branding.ts`, or by what an integrator puts in its place -------------------
  var brandProductName: string | undefined;
  var brandProductURL: string | undefined;
  /** Where users help each other, and where they tell what is wrong. Without an address, the menus have no entry. */
  var forumURL: string | undefined;
  var issueTrackerURL: string | undefined;
  /** One button offers all formats to download, in place of a button for each. */
  var groupDownloadAsForFb: boolean | undefined;
  /** "false" takes the entries that run macros away. */
  var enableMacrosExecution: string | undefined;

  // ---- Set by `src/start/bootstrap.ts` ----------------------------------------------------------------------
  var Browser: BrowserFlags;
  var Params: PageParams;
  var mode: FormFactorTests;
  var deviceFormFactor: FormFactor;
  var webserver: string;
  var wopiSrc: string;
  var docURL: string;
  /** "classic", "folibar" or nothing: what the address asks for, until the user changes it. */
  var userInterfaceMode: string;
  var LANG: string | undefined;
  var LOCALIZATIONS: Record<string, string> | undefined;
  /** Fulfilled once `LOCALIZATIONS` holds the server's translations; absent when there is nothing to wait for. */
  var translationsLoading: Promise<void> | undefined;
  /** Translates an English source text into the page's language. */
  var _: (text: string, context?: string) => string;
  /** At first the early transport, if it could be opened, and later the `Socket`. */
  var socket: Transport | Socket | undefined;
  /** In the phone app, the native part hands each message of the core to its `onmessage`. */
  var TheFakeWebSocket: Transport | undefined;
  /** What has come before there was a `Socket`. */
  var queueMsg: (string | ArrayBuffer)[];
  /** Tiles that have come then are being decoded already. Each has the buffer that it came in for its key. */
  var earlyPictures: WeakMap<ArrayBufferLike, Promise<DecodedBitmap>> | undefined;
  /** The tiles that we have asked for by then, until the document's layer knows it. */
  var earlyRequest: EarlyRequest | undefined;
  /** What was done to the early picture of the document. */
  var earlyInput: EarlyInput | undefined;
  var getParameterByName: (name: string) => string;
  var createWebSocket: (address: string) => Transport;
  var makeWsUrl: (path: string) => string;
  var makeHttpUrl: (path: string) => string;
  var makeWsUrlWopiSrc: (path: string, documentText: string, suffix?: string, query?: string) => string;
  var makeHttpUrlWopiSrc: (path: string, documentText: string, suffix?: string, query?: string) => string;
  var makeDocAndWopiSrcUrl: (root: string, documentText: string, suffix?: string, query?: string) => string;
  var hexEncode: (text: string) => string;
  var hexDecode: (text: string) => string;
  /** The embedding page has said that it listens. */
  var WOPIPostmessageReady: boolean | undefined;

  // ---- Set by the application's script, most of them in `src/start/publish.ts` ---------------------------------
  /** The one record of document and view state. The bootstrap's early record holds only `socket` and `console`. */
  var app: AppState & EarlyAppState;
  var mivo: PublishedClasses;
  /** "edit", "view" or "readonly", as the address asks for it. */
  var docPermission: string;
  var errorMessages: ErrorMessages;
  var vynCommandsArray: CommandLabels;
  /** The label of an office command such as ".vyn:Bold" for a document kind, ready to be shown. */
  var _VYN: (command: string, component?: string, isContext?: boolean) => string;
  var removeAccessKey: (label: string) => string;
  /** Set while a selection handle, a reference marker or the auto-fill handle is dragged: touch pans are ignored. */
  var IgnorePanning: boolean | undefined;
  /** The panel of phones shows the menu of a long press. */
  var contextMenuWizard: boolean;
}
