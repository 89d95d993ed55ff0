import { addAboutLine, brandLogo, offerSharing, underlineMenuOnAltShift } from './branding-hooks';

// An integrator's copy of this script gives the product another name.
globalThis.brandProductName = 'MIVO Office';
globalThis.brandProductURL = ThisIsAMobileApp ? '' : 'https://mivo-office.example/';

window.addEventListener('load', async () => {
  await globalThis.translationsLoading;
  brandLogo();
  addAboutLine();
  offerSharing();
});
underlineMenuOnAltShift();
