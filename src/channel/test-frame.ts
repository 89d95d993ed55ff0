/*
 * Builds partial objects for tests whose code asks the painted windows or the frame for something.
 * Both functions spread `members` last, so a test replaces just the answers it cares about. The
 * casts through `unknown` keep the compiler quiet about absent members, so calling one of those
 * fails only when the test runs.
 */
import { vi } from 'vitest';
import type { CoreWindows } from '../dialogs/painted/core-windows';
import type { UIManager } from '../frame/ui-manager';

/** Stands in for the windows that the core paints. */
export function fakeWindows(members: object = {}): CoreWindows {
  return {
    hasOpenedDialog: () => false,
    updateTextSelection: () => {},
    ...members,
  } as unknown as CoreWindows;
}

/** Stands in for the bars and panels around the document. */
export function fakeFrame(members: object = {}): UIManager {
  // The spies are new on every call, so calls counted in one test do not leak into another.
  return {
    isUIBlocked: () => false,
    isFullscreen: () => false,
    isMenubarHidden: () => false,
    isStatusBarVisible: () => true,
    isRulerVisible: () => true,
    isFolibarCollapsed: () => false,
    shouldUseFolibarMode: () => false,
    getCurrentMode: () => 'classic',
    getSavedStateOrDefault: vi.fn(),
    setSavedState: vi.fn(),
    initializeSpecializedUI: vi.fn(),
    initializeSidebar: vi.fn(),
    showStatusBar: vi.fn(),
    hideStatusBar: vi.fn(),
    extendFolibar: vi.fn(),
    collapseFolibar: vi.fn(),
    enterReadonlyOrClose: vi.fn(),
    showSnackbar: vi.fn(),
    ...members,
  } as unknown as UIManager;
}
