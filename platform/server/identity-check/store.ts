// How far each member's identity check has come. Members send their steps in order, and staff who review say what is to come again.
import {
  type DocumentStep,
  type KycDecision,
  type KycProfile,
  type KycState,
  type KycStatus,
  type SentStep,
  STEPS,
  type StepId,
} from '#identity-check/rules/kyc-status.ts';
import { type Database, inOneStep, row, run } from '../base/data/database.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { assistedOf } from './assisted.ts';
import { keepPapers, type NewPaper, papersOf, paperTables } from './papers.ts';

export const identityTables: string[] = [
  `create table identity_checks (person text primary key references people on delete cascade, legal_name text not null default '', date_of_birth text not null default '',
    nationality text not null default '', residence text not null default '', id_type text not null default '', address_type text not null default '',
    bio text not null default '', decision text not null default '', updated_at text not null);
   ${paperTables}`,
];

/** The kinds of document that each step takes. */
export const DOCUMENT_TYPES: Readonly<Record<DocumentStep, [key: string, label: string][]>> = {
  id: [
    ['passport', 'Passport'],
    ['national-id', 'Identity card'],
    ['driving-licence', 'Driving licence'],
    ['residence-permit', 'Residence permit'],
  ],
  address: [
    ['utility-bill', 'Electricity, gas or water bill'],
    ['bank-statement', 'Bank statement'],
    ['residence-registration', 'Registration of residence'],
    ['tax-notice', 'Letter from the tax office'],
    ['rental-agreement', 'Rental agreement'],
  ],
};

/** What is kept of a bio scan besides its pictures. */
interface BioRecord {
  at: string;
  needsReview: boolean;
  device: string;
  location: object;
  presence: number | null;
  motion: number | null;
  face?: object;
}

interface Check {
  legal_name: string;
  date_of_birth: string;
  nationality: string;
  residence: string;
  id_type: string;
  address_type: string;
  bio: string;
  decision: string;
}

const NONE: Check = {
  legal_name: '',
  date_of_birth: '',
  nationality: '',
  residence: '',
  id_type: '',
  address_type: '',
  bio: '',
  decision: '',
};

const checkOf = (database: Database, person: string): Check =>
  row<Check>(database, 'select * from identity_checks where person = ?', person) ?? NONE;

const read = <Kept>(json: string): Kept | undefined => (json ? (JSON.parse(json) as Kept) : undefined);

export function kycStatus(database: Database, person: string): KycStatus {
  const check = checkOf(database, person);
  const decision = read<KycDecision>(check.decision);
  const bio = read<BioRecord>(check.bio);
  const documentOf = (step: DocumentStep) => {
    const files = papersOf(database, person, step).map(({ content_type: contentType, uploaded_at: uploadedAt }) => ({
      contentType,
      uploadedAt,
    }));
    return { type: check[`${step}_type`], files };
  };
  const documents = { id: documentOf('id'), address: documentOf('address') };
  const profile = {
    legalName: check.legal_name,
    dateOfBirth: check.date_of_birth,
    nationality: check.nationality,
    residenceCountry: check.residence,
  };
  const done: Record<StepId, boolean> = {
    profile: Object.values(profile).every(Boolean),
    id: documents.id.files.length > 0,
    address: documents.address.files.length > 0,
    bio: !!bio,
  };
  const assisted = assistedOf(database, person);
  const again = askedAgain(decision, !!assisted);
  const isAskedAgain = (step: StepId): boolean => again.includes(step);
  // An application without documents stands in place of all steps but the first.
  const missing = STEPS.filter((step) => (!done[step] && (!assisted || step === 'profile')) || isAskedAgain(step));
  const state = stateOf(decision, missing);
  // Each step waits for those before it; what is to come again waits for nothing.
  const isOpen = (step: SentStep): boolean =>
    state !== 'operative' &&
    (isAskedAgain(step) || (!assisted && !done[step] && STEPS.slice(0, STEPS.indexOf(step)).every((before) => done[before])));
  return {
    state,
    missing,
    open: { id: isOpen('id'), address: isOpen('address'), bio: isOpen('bio') },
    profile,
    types: DOCUMENT_TYPES as KycStatus['types'],
    documents,
    ...(bio && { bio: { at: bio.at, needsReview: bio.needsReview, photos: papersOf(database, person, 'bio').length } }),
    ...(decision && { decision }),
    ...(assisted && { assisted: { submittedAt: assisted.submittedAt, route: 'no-documents', messages: assisted.messages } }),
  };
}

/** What is to come again after a refusal. One in words alone is about the legal details, or about the application in their place. */
function askedAgain(decision: KycDecision | undefined, isAssisted: boolean): readonly StepId[] {
  if (decision?.decision !== 'reject') return [];
  return decision.steps?.length || isAssisted ? (decision.steps ?? []) : ['profile'];
}

function stateOf(decision: KycDecision | undefined, missing: readonly StepId[]): KycState {
  if (decision?.decision === 'approve') return 'operative';
  if (decision?.decision === 'reject') return 'rejected';
  return missing.length > 0 ? 'incomplete' : 'review';
}

export const bioRecord = (database: Database, person: string): BioRecord | undefined => read(checkOf(database, person).bio);

function change(database: Database, person: string, changed: Partial<Check>): void {
  const next = { ...checkOf(database, person), ...changed };
  run(
    database,
    `insert or replace into identity_checks (person, legal_name, date_of_birth, nationality, residence, id_type, address_type, bio, decision, updated_at)
     values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    person,
    next.legal_name,
    next.date_of_birth,
    next.nationality,
    next.residence,
    next.id_type,
    next.address_type,
    next.bio,
    next.decision,
    new Date().toISOString(),
  );
}

/** A step that came again is no longer asked for; with the last one the refusal is over. */
function answered(database: Database, person: string, step: StepId): Pick<Check, 'decision'> | undefined {
  const decision = read<KycDecision>(checkOf(database, person).decision);
  const again = askedAgain(decision, !!assistedOf(database, person));
  if (!again.includes(step)) return undefined;
  const steps = again.filter((one) => one !== step);
  return { decision: steps.length > 0 ? JSON.stringify({ ...decision, steps }) : '' };
}

export function saveProfile(database: Database, person: string, profile: KycProfile): void {
  inOneStep(database, () => {
    if (kycStatus(database, person).state === 'operative')
      refuse(409, 'Your identity is verified. Ask the administrator to change your legal details.');
    const { legalName, dateOfBirth, nationality, residenceCountry } = profile;
    const changed = { legal_name: legalName, date_of_birth: dateOfBirth, nationality, residence: residenceCountry };
    change(database, person, { ...changed, ...(Object.values(changed).every(Boolean) && answered(database, person, 'profile')) });
  });
}

export function requireOpen(database: Database, person: string, step: SentStep): void {
  if (!kycStatus(database, person).open[step]) refuse(409, 'This step is not open now. What was sent is kept.');
}

function keepStep(
  platform: Platform,
  person: string,
  step: SentStep,
  papers: readonly NewPaper[],
  changed: Partial<Check>,
  at: string,
): void {
  const { database } = platform;
  inOneStep(database, () => {
    requireOpen(database, person, step);
    keepPapers(platform, person, step, papers, at);
    change(database, person, { ...changed, ...answered(database, person, step) });
  });
}

export const sendDocuments = (platform: Platform, person: string, step: DocumentStep, type: string, papers: readonly NewPaper[]): void =>
  keepStep(platform, person, step, papers, { [`${step}_type`]: type }, new Date().toISOString());

export const sendBio = (platform: Platform, person: string, bio: BioRecord, pictures: readonly NewPaper[]): void =>
  keepStep(platform, person, 'bio', pictures, { bio: JSON.stringify(bio) }, bio.at);

/** What staff who reviewed a member's check say of it; nothing takes an earlier decision back. */
export const decide = (database: Database, person: string, decision?: KycDecision): void =>
  change(database, person, { decision: decision ? JSON.stringify(decision) : '' });
