// The law firm's side: which companies wait for it, and what its people decide. Administrators decide on valuations too, and on nothing
// else. Nobody reviews a company of their own.
import { FILING, RESOLUTION } from '#company/rules/records.ts';
import { hasCodes } from '#company/rules/steps.ts';
import { type Database, row } from '../base/data/database.ts';
import type { Person } from '../base/people/sessions.ts';
import { refuse } from '../base/refusal.ts';
import { isCounsel, writeCodes } from '../exchange/listings.ts';
import { nameCodes } from '../exchange/securities.ts';
import { awaitsReview } from './assets.ts';
import { requireHolders } from './holders.ts';
import type { Codes } from './identifiers.ts';
import { allCompanies, type Company, changeCompany, type Kept } from './store.ts';

/** For so long a reviewer still sees what they have received. */
const SETTLED_MS = 7 * 86_400_000;

function isWaiting(kept: Kept): boolean {
  const { lawfirm, codes } = kept;
  if (awaitsReview(kept)) return true;
  if (codes.appliedAt && !hasCodes(kept)) return true;
  return !!lawfirm.sentAt && (!lawfirm.receivedAt || Date.now() - Date.parse(lawfirm.receivedAt) < SETTLED_MS);
}

const waitsFor = (database: Database, person: Person): ((kept: Kept) => boolean) =>
  isCounsel(database, person) ? isWaiting : person.isAdmin ? awaitsReview : () => false;

export function companiesToReview(database: Database, person: Person): Company[] {
  const isTheirs = waitsFor(database, person);
  return allCompanies(database).filter(({ owner, kept }) => owner !== person.id && isTheirs(kept));
}

/** The company that a reviewer names, when it waits for them. Its papers and codes are for the lawyers alone. */
export function reviewedCompany(database: Database, person: Person, id: string, { valuations = false } = {}): Company {
  const mayDecide = valuations || isCounsel(database, person);
  const company = mayDecide && companiesToReview(database, person).find((one) => one.id === id);
  return company || refuse(404, 'This company does not wait for a review.');
}

/** Of a company's papers the reviewers read the two proofs, and what a valuation that waits for them is read from. */
export const mayReadProof = (database: Database, person: Person, { id, kept }: Company, document: string): boolean =>
  companiesToReview(database, person).some((company) => company.id === id) &&
  (kept.assets.some(({ valuations }) => valuations.some(({ stage, documentId }) => stage === 'parsed' && documentId === document)) ||
    (isCounsel(database, person) &&
      !!row(
        database,
        'select 1 from company_documents where company = ? and id = ? and kind in (?, ?)',
        id,
        document,
        FILING,
        RESOLUTION,
      )));

/** `seen` is the `updatedAt` of what the lawyers had before them. */
function requireSeen({ updatedAt }: Company, seen: string | undefined): void {
  if (seen !== undefined && seen !== new Date(updatedAt).toISOString())
    refuse(409, 'This company has changed since you opened it. Look at it as it is now.');
}

/** From now on the company is as its data says. */
export function receivePapers(database: Database, company: Company, reviewer: string, seen?: string): void {
  const { id, kept } = company;
  const { sentAt, receivedAt, reference } = kept.lawfirm;
  if (!sentAt) refuse(409, 'The papers were not sent yet.');
  if (receivedAt) return;
  requireSeen(company, seen);
  requireHolders(kept);
  changeCompany(database, id, { lawfirm: { sentAt, reference, receivedAt: new Date().toISOString(), receivedBy: reviewer } });
}

export function returnPapers(database: Database, company: Company, note: string, seen?: string): void {
  const { id, kept } = company;
  if (kept.lawfirm.receivedAt) refuse(409, 'The papers were received already.');
  requireSeen(company, seen);
  if (!kept.lawfirm.sentAt) return;
  changeCompany(database, id, { lawfirm: { returnedAt: new Date().toISOString(), note: note.trim() } });
}

export function giveCodes(database: Database, { id, kept }: Company, codes: Codes): void {
  if (hasCodes(kept)) refuse(409, 'This company has its identifiers.');
  changeCompany(database, id, codes);
  const given = Object.fromEntries(Object.entries(codes).filter(([, code]) => code));
  const listing = kept.listing?.id ?? '';
  nameCodes(database, id, listing, given);
  if (listing) writeCodes(database, listing, given);
}
