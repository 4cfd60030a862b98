import { bankDesk } from './bank-desk.ts';
import { city } from './city.ts';
import { identity } from './identity.ts';
import { linkedMail } from './linked-addresses.ts';
import { mail } from './mail.ts';
import { memberPasswords } from './member-passwords.ts';
import { messenger } from './messenger.ts';
import { passwordSettings } from './password-settings.ts';
import { places } from './places.ts';
import type { Subsystem } from './platform.ts';
import { secondStep } from './second-step.ts';
import { securitySettings } from './security-settings.ts';
import { shell } from './shell.ts';
import { workstations } from './workstations.ts';

/** In the order in which their example data builds on each other. */
export const subsystems: readonly Subsystem[] = [
  identity,
  secondStep,
  securitySettings,
  passwordSettings,
  memberPasswords,
  shell,
  city,
  mail,
  linkedMail,
  messenger,
  places,
  workstations,
  bankDesk,
];
