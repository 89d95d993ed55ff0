// What the build and the page's bootstrap give every module before it loads.
import { beforeEach, vi } from 'vitest';
import { createSilentConsole } from '../src/base/logging';

Object.assign(globalThis, {
  ICON_DRAWINGS: [],
  _: (text: string) => text,
  app: { console: createSilentConsole(), socket: undefined },
  ThisIsAMobileApp: false,
  isLocalStorageAllowed: true,
  mode: { isDesktop: () => true, isTablet: () => false, isMobile: () => false, isChromebook: () => false },
});

// By themselves, these give up after a second. Other work may fill the processor for longer.
const patienceMs = 60_000;
const { waitFor, waitUntil } = vi;
vi.waitFor = (isDone, options = patienceMs) => waitFor(isDone, options);
vi.waitUntil = (isDone, options = patienceMs) => waitUntil(isDone, options);

// All files share a tab, and the page offers there what an earlier one has left.
beforeEach(() => globalThis.sessionStorage?.clear());
