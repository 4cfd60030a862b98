// Whoever is shut out comes in no more, by no password and on no device, until an administrator lets them.
import { row, run } from '../base/data/database.ts';
import type { Platform } from '../base/platform.ts';
import { USUAL_DEMO_PASSWORD } from '../base/settings.ts';
import { disownDevices, signOutEverywhere } from './devices.ts';
import { EXAMPLE_PEOPLE } from './identity.ts';
import { isPasswordNow } from './passwords.ts';

export function shutOut(platform: Platform, person: string): void {
  run(platform.database, "update people set password_state = 'blocked' where id = ?", person);
  signOutEverywhere(platform, person);
  disownDevices(platform, person);
}

/** A house of real members may hold example members from a start that was meant otherwise. Everybody can read their password. */
export function shutOutExamples(platform: Platform): void {
  const { database, settings } = platform;
  for (const { id } of EXAMPLE_PEOPLE) {
    const found = row<{ password: string }>(database, "select password from people where id = ? and password_state <> 'blocked'", id);
    if (found && [settings.demoPassword, USUAL_DEMO_PASSWORD].some((known) => isPasswordNow(known, found.password))) shutOut(platform, id);
  }
}
