// What the build and the page's bootstrap give every module before it loads.
const silent = (): void => {};
const names = 'error warn info debug trace log assert time timeEnd group groupEnd'.split(' ');

Object.assign(globalThis, {
  ICON_DRAWINGS: [],
  _: (text: string) => text,
  app: {
    console: Object.fromEntries(names.map((name) => [name, silent])),
    socket: undefined,
    definitions: {},
  },
  ThisIsAMobileApp: false,
  isLocalStorageAllowed: true,
  mode: { isDesktop: () => true, isTablet: () => false, isMobile: () => false, isChromebook: () => false },
});
