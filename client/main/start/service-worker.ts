import { serviceWorkerAddress } from '#page/device/service-worker.ts';

/** Late enough not to compete with the first load. */
const DELAY_MS = 2000;

export function registerServiceWorker(): void {
  if (!('serviceWorker' in navigator)) return;
  const register = (): void => void setTimeout(() => navigator.serviceWorker.register(serviceWorkerAddress()).catch(() => {}), DELAY_MS);
  if (document.readyState === 'complete') register();
  else addEventListener('load', register, { once: true });
}
