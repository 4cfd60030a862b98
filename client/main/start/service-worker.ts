/** Late enough not to compete with the first load. */
const DELAY_MS = 2000;

export function registerServiceWorker(): void {
  if (!('serviceWorker' in navigator)) return;
  const address = navigator.userAgent.includes('ZUNTLandApp') ? '/service-worker?app=1' : '/service-worker';
  const register = (): void => void setTimeout(() => navigator.serviceWorker.register(address).catch(() => {}), DELAY_MS);
  if (document.readyState === 'complete') register();
  else addEventListener('load', register, { once: true });
}
