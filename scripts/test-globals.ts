// What the build and the page's bootstrap give every module before it loads.
import { createSilentConsole } from '../src/base/logging';

Object.assign(globalThis, {
  ICON_DRAWINGS: [],
  _: (text: string) => text,
  app: { console: createSilentConsole(), socket: undefined },
  ThisIsAMobileApp: false,
  isLocalStorageAllowed: true,
  mode: { isDesktop: () => true, isTablet: () => false, isMobile: () => false, isChromebook: () => false },
});
