/** What the page runs in: browser, device and page parameters. */
export type FormFactor = 'mobile' | 'tablet' | 'desktop';

export interface FormFactorTests {
  isChromebook(): boolean;
  isMobile(): boolean;
  isTablet(): boolean;
  isDesktop(): boolean;
  getDeviceFormFactor(): FormFactor;
}

export interface PageParams {
  closeButtonEnabled: string;
  revHistoryEnabled: string;
}

/**
 * A `Record` requires each of its keys, so a name added here won't compile until `detectBrowser`
 * returns it.
 */
export type BrowserFlags = Record<
  | 'ie'
  | 'edge'
  | 'webkit'
  | 'gecko'
  | 'android'
  | 'chrome'
  | 'safari'
  | 'win'
  | 'isInternetExplorer'
  | 'webkit3d'
  | 'gecko3d'
  | 'any3d'
  | 'mobile'
  | 'mobileWebkit'
  | 'mobileWebkit3d'
  | 'mobileGecko'
  | 'pointer'
  | 'touch'
  | 'retina',
  boolean
>;

/** What we ask of the page's window to tell the browser. */
export interface Platform {
  navigator: {
    userAgent: string;
    vendor?: string;
    platform?: string;
    maxTouchPoints?: number;
    pointerEnabled?: boolean;
    msLaunchUri?: unknown;
  };
  document: { documentElement: { style: object } };
  devicePixelRatio?: number;
  screen: { width: number; height: number; deviceXDPI?: number; logicalXDPI?: number };
}

/**
 * Derives the flags from the user agent and from which properties exist. The `in` tests ask for
 * presence, not value: `ontouchstart: null` still counts as touch. `isChromebook` affects `touch`
 * alone.
 */
export function detectBrowser(isChromebook: boolean, page: Platform = window): BrowserFlags {
  const { navigator, document, screen } = page;
  const userAgent = navigator.userAgent.toLowerCase();
  const vendor = (navigator.vendor ?? '').toLowerCase();

  const ie = 'ActiveXObject' in page;
  const webkit = userAgent.includes('webkit');
  const chrome = userAgent.includes('chrome');
  // WebKit browsers write "like Gecko" in their user agent, so the word alone proves nothing;
  // without `!webkit`, Chrome would count as Gecko.
  const gecko = userAgent.includes('gecko') && !webkit && !('opera' in page) && !ie;

  // The window's own orientation exists on phones and tablets only; the screen has one on every desktop, too.
  const mobile = 'orientation' in page || userAgent.includes('mobile');

  // Only page scripts ask for these.
  const webkit3d = 'WebKitCSSMatrix' in page;
  const gecko3d = 'MozPerspective' in document.documentElement.style;

  // Needs an explicit `true`: where `pointerEnabled` is missing, `pointer` stays false even with
  // five touch points, and touch must show by one of the other signs.
  const isPointerOn = navigator.pointerEnabled === true && (navigator.maxTouchPoints ?? 0) > 0;
  const pointer = 'PointerEvent' in page && isPointerOn;
  const isTouchable = pointer || 'ontouchstart' in page || isTouchDocument(page);

  // Without a ratio, the two DPI values give it: 144 over 96 is 1.5, which counts as retina. If
  // these are missing too, it is 1, which doesn't.
  const pixelRatio = page.devicePixelRatio ?? (screen.deviceXDPI ?? 1) / (screen.logicalXDPI ?? 1);

  return {
    ie,
    edge: 'msLaunchUri' in navigator && !('documentMode' in document),
    webkit,
    gecko,
    android: userAgent.includes('android'),
    chrome,
    safari: !chrome && (userAgent.includes('safari') || vendor.startsWith('apple')),
    win: (navigator.platform ?? '').startsWith('Win'),
    isInternetExplorer: /msie|trident/.test(userAgent),
    webkit3d,
    gecko3d,
    any3d: webkit3d || gecko3d,
    mobile,
    mobileWebkit: mobile && webkit,
    mobileWebkit3d: mobile && webkit3d,
    mobileGecko: mobile && gecko,
    pointer,
    touch: !isTouchOff(page) && isTouchable && !isChromebook,
    retina: pixelRatio > 1,
  };
}

/** Phones have a screen side below 768 CSS pixels. Chromebooks are desktops, whatever their browser says. */
export function createFormFactorTests(
  isChromebook: boolean,
  isMobileDevice: boolean,
  screen: { width: number; height: number } = window.screen,
): FormFactorTests {
  // Taking the shorter side makes the answer independent of rotation: 800 by 600 and 600 by 1024
  // both give 600, a phone. The size is read at each call, so a change in `screen` shows in the
  // next answer.
  const isMobile = (): boolean =>
    !isChromebook && isMobileDevice && Math.min(screen.width, screen.height) < 768;
  // Whatever mobile device isn't a phone is a tablet, so exactly one of the three form factors
  // holds.
  const isTablet = (): boolean => !isChromebook && isMobileDevice && !isMobile();
  return {
    isChromebook: () => isChromebook,
    isMobile,
    isTablet,
    isDesktop: () => isChromebook || !isMobileDevice,
    getDeviceFormFactor: () => (isMobile() ? 'mobile' : isTablet() ? 'tablet' : 'desktop'),
  };
}

function isTouchDocument(page: Platform): boolean {
  const DocumentTouch = 'DocumentTouch' in page ? page.DocumentTouch : undefined;
  // `instanceof` throws if its right side can't be called, so the type is checked first.
  return typeof DocumentTouch === 'function' && page.document instanceof DocumentTouch;
}

/** A page may set this to true before our scripts run. */
function isTouchOff(page: object): boolean {
  // Only the boolean counts; a string such as "true" leaves touch on.
  return 'switchesOffTouch' in page && page.switchesOffTouch === true;
}
