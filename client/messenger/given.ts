import type { MessengerServices } from './services.ts';

/** What the messenger's data half offers. There from the installation on. */
export let messenger: MessengerServices;

export function take(services: MessengerServices): void {
  messenger = services;
}
