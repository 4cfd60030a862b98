// How a request changes the register: on behalf of a registered member, once for each request id, answered with all that they see of it.
import { inOneStep } from '../base/data/database.ts';
import type { Person } from '../base/people/sessions.ts';
import type { Asked, Platform } from '../base/platform.ts';
import { once } from '../base/requests/once.ts';
import { requireRegistered } from '../exchange/members.ts';
import { corporateState } from './state.ts';
import { type Company, ownCompany } from './store.ts';

/** Every address of the register begins so. */
export const REGISTER = '/marketplace/api/corporate';

export function registeredPerson(asked: Asked, platform: Platform): Person {
  requireRegistered(platform, asked.get('person'), 'Register first: companies are kept by registered users.');
  return asked.get('person');
}

/** The company that a request names, for its owner. */
export const askedCompany = (asked: Asked, platform: Platform): Company =>
  ownCompany(platform.database, registeredPerson(asked, platform).id, asked.req.param('id')!);

/** `made` names what this very call made. */
export const answerRegister = (asked: Asked, platform: Platform, made?: { created?: string; open?: string }): Response =>
  asked.json(corporateState(platform, asked.get('person'), made));

/**
 * Makes something once for a request id, and gives its own id. A form whose answer was lost can be changed before it comes again with that
 * id: `again` brings what was made to what it says now.
 */
export function madeOnce(asked: Asked, platform: Platform, requestId: string, make: () => string, again: (made: string) => void): string {
  let isNew = false;
  const made = once(asked, platform, requestId, () => {
    isNew = true;
    return make();
  });
  if (!isNew) inOneStep(platform.database, () => again(made));
  return made;
}

/** Changes the company that a request names, and answers with the register. */
export function changeAsked(asked: Asked, platform: Platform, requestId: string, work: (company: Company) => unknown): Response {
  once(asked, platform, requestId, () => void work(askedCompany(asked, platform)));
  return answerRegister(asked, platform);
}
