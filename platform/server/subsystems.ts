import { identity } from './identity.ts';
import { mail } from './mail.ts';
import { messenger } from './messenger.ts';
import type { Subsystem } from './platform.ts';
import { secondStep } from './second-step.ts';
import { securitySettings } from './security-settings.ts';
import { shell } from './shell.ts';

/** In the order in which their example data builds on each other. */
export const subsystems: readonly Subsystem[] = [identity, secondStep, securitySettings, shell, mail, messenger];
