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
