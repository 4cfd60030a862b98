import { type Person, signedIn } from '../base/people/sessions.ts';
import type { Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { type Company, companyById } from './store.ts';

const isOwner = ({ id }: Person, { owner }: Company): boolean => id === owner;

/**
 * The company whose papers a request wants to see. Frames, pictures and the PDF window cannot say which of a device's two sessions they
 * mean, so either may read what its person may see.
 */
export function readableCompany(asked: Asked, platform: Platform, mayRead = isOwner): Company {
  const people = (['member', 'admin'] as const).map((kind) => signedIn(asked, platform, kind)).filter((person) => !!person);
  if (people.length === 0) refuse(401, 'Secure user sign-in required');
  const company = companyById(platform.database, asked.req.param('id')!);
  return company && people.some((person) => mayRead(person, company)) ? company : refuse(404, 'The document is not available.');
}
