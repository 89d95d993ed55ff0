import { productName } from '../base/product-name';
import { connectNativePart } from './native-part';
import { readPageVariables } from './page-variables';
import { canStoreLocally } from './storage-probe';

// The first script of the page: what it sets, all others build on.
readPageVariables();

globalThis.brandProductName = productName();
globalThis.isLocalStorageAllowed = canStoreLocally();
if (ThisIsAMobileApp) connectNativePart();

// Sizes are wrong before the style sheets are there, so no document is shown until the whole page has loaded.
globalThis.bundlejsLoaded = false;
globalThis.fullyLoadedAndReady = false;
window.addEventListener('load', () => (globalThis.fullyLoadedAndReady = true));
