// The register's answer: a member's companies with everything that follows from what is kept of them.
import { APPLICATION_KEYS, CAPITAL_KEYS, picked } from '#company/rules/application-fields.ts';
import {
  type CompanyApplication,
  type CompanyRecord,
  type CompanyStep,
  type CorporateState,
  FILING,
  FIRST_HOLDERS,
  type FormationZone,
  RESOLUTION,
} from '#company/rules/records.ts';
import { countryNames } from '#contacts/rules/country-choice.ts';
import { isSame } from '#page/rules/record-changes.ts';
import type { Database } from '../base/data/database.ts';
import { type Person, personById } from '../base/people/sessions.ts';
import type { Platform } from '../base/platform.ts';
import { isCounsel, statusLabelOf } from '../exchange/listings.ts';
import { isRegistered } from '../exchange/members.ts';
import { ASSET_KINDS } from './assets.ts';
import { BOARD, ZONE } from './board.ts';
import { CURRENCIES, SECTIONS } from './data-form.ts';
import { DOCUMENT_KINDS, documentsOf } from './documents.ts';
import { accountNow } from './exchange-account.ts';
import { findHolders, holdersOf } from './holders.ts';
import { ISIC } from './isic.ts';
import { companiesToReview } from './review.ts';
import { applicationsOf, MOST_OWNERS } from './road/applications.ts';
import { FEES, payingOf } from './road/fees.ts';
import { type Company, companiesOf, companyById, companyName, EMPTY_COMPANY, type Kept } from './store.ts';

export const LAW_FIRM = 'Corvin & Partners';

function stepsOf({ data, held, splits, lawfirm }: Kept, has: (kind: string) => boolean): CompanyStep[] {
  return [
    { label: 'Company data', done: !!data.issuer && !!data.shares },
    { label: 'Shareholders', done: !!data.shares && held === data.shares },
    { label: 'Share conversion', done: splits.length > 0 },
    { label: 'Local register', done: has(FILING) },
    { label: 'Notarised resolution', done: has(RESOLUTION) },
    // Its owner waits for an answer, and looks here first.
    { label: lawfirm.returnedAt ? 'Law firm · sent back' : 'Law firm', done: !!lawfirm.receivedAt },
  ];
}

/** A company's whole record, with the first of its shareholders. */
export function companyRecord(database: Database, { id, no, kept, updatedAt }: Company): CompanyRecord {
  const documents = documentsOf(database, id);
  const steps = stepsOf(kept, (kind) => documents.some((document) => document.kind === kind && !document.supersededBy));
  return {
    id,
    no: `CR-${String(no).padStart(6, '0')}`,
    name: companyName({ kept }),
    ...kept,
    ...(kept.account && { account: accountNow(kept) }),
    ...(kept.listing && { listing: { ...kept.listing, status: statusLabelOf(database, kept.listing.id) } }),
    steps,
    ready: steps.every(({ done }) => done),
    holders: holdersOf(database, id, 0, FIRST_HOLDERS),
    documents,
    updatedAt: new Date(updatedAt).toISOString(),
  };
}

/** What the register says to somebody who has nothing in it. */
export const emptyState = (): CorporateState => ({
  companies: [],
  applications: [],
  registered: true,
  created: '',
  open: '',
  sections: SECTIONS,
  isic: ISIC,
  currencies: CURRENCIES,
  lawFirm: LAW_FIRM,
  assetKinds: ASSET_KINDS,
  documentKinds: DOCUMENT_KINDS,
  review: [],
  formation: { zone: ZONE, board: BOARD, maxFounders: MOST_OWNERS },
  fees: FEES,
  paying: { transfer: null, card: false },
});

/** In the zone, unless the company has moved. */
const officeOf = (zone: FormationZone, { street, postalCode = '', city = '', domicile }: Record<string, string>): FormationZone =>
  street ? { ...zone, address: street, postalCode, city, countryName: domicile ? countryNames('en')(domicile) : zone.countryName } : zone;

/**
 * Once its lawyers have accepted a company, what was applied for says what the company is by then. Until that its certificates are samples,
 * and what the company says otherwise is proposed.
 */
export const ownApplications = (database: Database, owner: string): CompanyApplication[] =>
  applicationsOf(database, owner).map((application) => {
    const { id = '', kept, updatedAt = 0 } = (application.companyId && companyById(database, application.companyId)) || {};
    if (!kept) return application;
    const now = {
      data: picked(kept.data, APPLICATION_KEYS),
      capital: picked(kept.data, CAPITAL_KEYS),
      holders: holdersOf(database, id, 0, FIRST_HOLDERS),
      zone: officeOf(application.zone, kept.data),
      email: { address: kept.data.email || application.email.address },
    };
    const { holderCount } = kept;
    if (kept.lawfirm.receivedAt) {
      const { holders } = findHolders(database, id, '', 0, FIRST_HOLDERS);
      return {
        ...application,
        acceptedAt: kept.lawfirm.receivedAt,
        ...now,
        holders,
        holderCount,
        updatedAt: new Date(updatedAt).toISOString(),
      };
    }
    const { data, capital, holders, zone, email } = application;
    return isSame(now, { data, capital, holders, zone, email }) ? application : { ...application, proposed: { ...now, holderCount } };
  });

/** What a reviewer sees of the companies that wait for them. */
function reviewsOf(database: Database, person: Person): CompanyRecord[] {
  const isLawyer = isCounsel(database, person);
  return companiesToReview(database, person).map((company) => {
    const record = { ...companyRecord(database, company), owner: personById(database, company.owner)!.name };
    return isLawyer ? record : valuationsAlone(database, record);
  });
}

function valuationsAlone(database: Database, { id, no, name, data, assets, documents, owner, updatedAt }: CompanyRecord): CompanyRecord {
  const waiting = assets.flatMap((asset) => {
    const valuations = asset.valuations.filter(({ stage }) => stage === 'parsed');
    return valuations.length ? [{ ...asset, valuations }] : [];
  });
  const sources = new Set(waiting.flatMap(({ valuations }) => valuations.map(({ documentId }) => documentId)));
  return {
    ...companyRecord(database, { id, no: 0, owner: '', kept: EMPTY_COMPANY, updatedAt: Date.parse(updatedAt) }),
    no,
    name,
    data: { issuer: data.issuer ?? '' },
    holders: [],
    assets: waiting,
    documents: documents.filter((document) => sources.has(document.id)),
    owner,
  };
}

/** What every call of the register answers. `made` names what this very call made. */
export function corporateState(platform: Platform, person: Person, made: { created?: string; open?: string } = {}): CorporateState {
  const { database } = platform;
  return {
    ...emptyState(),
    companies: companiesOf(database, person.id).map((company) => companyRecord(database, company)),
    review: reviewsOf(database, person),
    applications: ownApplications(database, person.id),
    registered: isRegistered(platform, person),
    paying: payingOf(platform),
    ...made,
  };
}
