/** The site's service worker; the app's is told so. */
export const serviceWorkerAddress = (): string =>
  navigator.userAgent.includes('ZUNTLandApp') ? '/service-worker?app=1' : '/service-worker';
