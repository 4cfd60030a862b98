import { ADMIN_SESSION } from '#page/rules/session-header.ts';
import { isAdministration, type Place } from './rules/sign-in-wanted.ts';

/** On the administration's pages the settings are the administrator's own, whoever else is signed in on this device. */
export function zuntSessionHeaders(place: Place = location): Record<string, string> {
  return { 'Content-Type': 'application/json', ...(isAdministration(place) && ADMIN_SESSION) };
}
