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

export type BrowserFlags = Record<
  | 'ie'
  | 'ielt9'
  | 'edge'
  | 'webkit'
  | 'gecko'
  | 'android'
  | 'android23'
  | 'chrome'
  | 'safari'
  | 'win'
  | 'ie3d'
  | 'isInternetExplorer'
  | 'webkit3d'
  | 'gecko3d'
  | 'opera12'
  | 'any3d'
  | 'mobile'
  | 'mobileWebkit'
  | 'mobileWebkit3d'
  | 'mobileOpera'
  | 'mobileGecko'
  | 'msPointer'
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
  document: { documentElement: { style: object }; addEventListener?: unknown; documentMode?: unknown };
  devicePixelRatio?: number;
  screen: { width: number; height: number; deviceXDPI?: number; logicalXDPI?: number };
}

/**
 * The raw value of a page parameter, "" when there is none. A plus sign is a blank; percent-encoding stays.
 */
export function readParameter(name: string, query = location.search): string {
  const value = new RegExp(`[?&]${escapePattern(name)}=([^&#]*)`).exec(query)?.[1] ?? '';
  return value.replaceAll('+', ' ');
}

export function detectBrowser(isChromebook: boolean, page: Platform = window): BrowserFlags {
  const { navigator, document, screen } = page;
  const userAgent = navigator.userAgent.toLowerCase();
  const vendor = (navigator.vendor ?? '').toLowerCase();
  const rootStyle = document.documentElement.style;

  const ie = 'ActiveXObject' in page;
  const webkit = userAgent.includes('webkit');
  const chrome = userAgent.includes('chrome');
  const gecko = userAgent.includes('gecko') && !webkit && !('opera' in page) && !ie;
  const android23 = /android [23]/.test(userAgent);

  const ie3d = ie && 'transition' in rootStyle;
  const webkit3d = hasMatrix3d(page) && !android23;
  const gecko3d = 'MozPerspective' in rootStyle;
  const opera12 = 'OTransition' in rootStyle;
  const has3d = ie3d || webkit3d || gecko3d;

  // The window's own orientation exists on phones and tablets only; the screen has one on every desktop, too.
  const mobile = 'orientation' in page || userAgent.includes('mobile');

  const msPointer = !('PointerEvent' in page) && 'MSPointerEvent' in page;
  const isPointerOn = navigator.pointerEnabled === true && (navigator.maxTouchPoints ?? 0) > 0;
  const pointer = ('PointerEvent' in page && isPointerOn) || msPointer;
  const isTouchable = pointer || 'ontouchstart' in page || isTouchDocument(page);

  const pixelRatio = page.devicePixelRatio ?? (screen.deviceXDPI ?? 1) / (screen.logicalXDPI ?? 1);

  return {
    ie,
    ielt9: ie && !document.addEventListener,
    edge: 'msLaunchUri' in navigator && !('documentMode' in document),
    webkit,
    gecko,
    android: userAgent.includes('android'),
    android23,
    chrome,
    safari: !chrome && (userAgent.includes('safari') || vendor.startsWith('apple')),
    win: (navigator.platform ?? '').startsWith('Win'),
    ie3d,
    isInternetExplorer: /msie|trident/.test(userAgent),
    webkit3d,
    gecko3d,
    opera12,
    any3d: !isSet(page, 'switchesOff3d') && has3d && !opera12 && !userAgent.includes('phantom'),
    mobile,
    mobileWebkit: mobile && webkit,
    mobileWebkit3d: mobile && webkit3d,
    mobileOpera: mobile && 'opera' in page,
    mobileGecko: mobile && gecko,
    msPointer,
    pointer,
    touch: !isSet(page, 'switchesOffTouch') && isTouchable && !isChromebook,
    retina: pixelRatio > 1,
  };
}

/** Phones have a screen side below 768 CSS pixels. Chromebooks are desktops, whatever their browser says. */
export function createFormFactorTests(
  isChromebook: boolean,
  isMobileDevice: boolean,
  screen: { width: number; height: number } = window.screen,
): FormFactorTests {
  const isMobile = (): boolean =>
    !isChromebook && isMobileDevice && Math.min(screen.width, screen.height) < 768;
  const isTablet = (): boolean => !isChromebook && isMobileDevice && !isMobile();
  return {
    isChromebook: () => isChromebook,
    isMobile,
    isTablet,
    isDesktop: () => isChromebook || !isMobileDevice,
    getDeviceFormFactor: () => (isMobile() ? 'mobile' : isTablet() ? 'tablet' : 'desktop'),
  };
}

function hasMatrix3d(page: object): boolean {
  const Matrix = 'WebKitCSSMatrix' in page ? page.WebKitCSSMatrix : undefined;
  return typeof Matrix === 'function' && 'm11' in Reflect.construct(Matrix, []);
}

function isTouchDocument(page: Platform): boolean {
  const DocumentTouch = 'DocumentTouch' in page ? page.DocumentTouch : undefined;
  return typeof DocumentTouch === 'function' && page.document instanceof DocumentTouch;
}

/** A page may set one of these to true before our scripts run. */
function isSet(page: object, name: 'switchesOffTouch' | 'switchesOff3d'): boolean {
  return name in page && (page as Record<string, unknown>)[name] === true;
}

function escapePattern(text: string): string {
  return text.replace(/[\\^$.*+?()[\]{}|]/g, String.raw`\$&`);
}
