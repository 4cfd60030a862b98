// Applications for green certificates, and the certificates issued for them.
import {
  type GreenApplication,
  type GreenCertificateRecord,
  type GreenState,
  type GreenStatus,
  isGreenOpen,
  missingIn,
} from '#company-register/rules/green.ts';
import { changesBetween, withChanges } from '#page/rules/record-changes.ts';
import { type Database, rows, run } from '../base/data/database.ts';
import { type Person, personById } from '../base/people/sessions.ts';
import { refuse } from '../base/refusal.ts';
import { isCounsel } from '../exchange/listings.ts';
import { GREEN_SETTINGS } from './settings.ts';

export const greenTables = [
  `create table green_applications (no integer primary key autoincrement, id text not null unique, owner text not null, status text not null default 'draft',
     application text not null, certificate text, history text not null default '[]', sent_at integer, updated_at integer not null);
   create index green_applications_of_owner on green_applications (owner);
   create table project_presentations (owner text not null, vendor text not null, name text not null, digest text not null, size integer not null, at integer not null, primary key (owner, vendor));`,
];

const ADDRESS = '/exchange/green';
const DAY_MS = 86_400_000;
const YEAR_MS = 365 * DAY_MS;

export interface Kept {
  no: number;
  id: string;
  owner: string;
  status: GreenStatus;
  application: GreenApplication;
  certificate?: { number: string; issuedAt: string; validUntil: string; revokedAt?: string };
  history: GreenCertificateRecord['history'];
  sentAt?: number;
  updatedAt: number;
}
interface Row {
  no: number;
  id: string;
  owner: string;
  status: GreenStatus;
  application: string;
  certificate: string | null;
  history: string;
  sent_at: number | null;
  updated_at: number;
}

function read({ application, certificate, history, sent_at, updated_at, ...found }: Row): Kept {
  const known = certificate ? (JSON.parse(certificate) as Kept['certificate']) : undefined;
  // It names a day, and holds for the whole of it.
  const isOver = found.status === 'certified' && !!known && Date.parse(known.validUntil) + DAY_MS < Date.now();
  return {
    ...found,
    status: isOver ? 'expired' : found.status,
    application: JSON.parse(application) as GreenApplication,
    certificate: known,
    history: JSON.parse(history) as Kept['history'],
    sentAt: sent_at ?? undefined,
    updatedAt: updated_at,
  };
}

const where = (database: Database, condition: string, ...values: (string | number)[]): Kept[] =>
  rows<Row>(database, `select * from green_applications where ${condition} order by no desc`, ...values).map(read);

const applicationById = (database: Database, id: string): Kept =>
  where(database, 'id = ?', id)[0] ?? refuse(404, 'This application is not there.');

export const certificateByNumber = (database: Database, number: string): Kept | undefined =>
  where(database, `json_extract(certificate, '$.number') = ?`, number)[0];

export function newApplication(database: Database, owner: Person, application: GreenApplication, at = Date.now()): string {
  const id = crypto.randomUUID();
  run(
    database,
    'insert into green_applications (id, owner, application, updated_at) values (?, ?, ?, ?)',
    id,
    owner.id,
    JSON.stringify(application),
    at,
  );
  return id;
}

function keep(database: Database, { id, status, application, certificate, history, sentAt }: Kept, at = Date.now()): void {
  run(
    database,
    'update green_applications set status = ?, application = ?, certificate = ?, history = ?, sent_at = ?, updated_at = ? where id = ?',
    status,
    JSON.stringify(application),
    certificate ? JSON.stringify(certificate) : null,
    JSON.stringify(history),
    sentAt ?? null,
    at,
    id,
  );
}

const noted = ({ history }: Kept, action: string, { name }: Person, note = ''): Kept['history'] => [
  ...history,
  { action, at: new Date().toISOString(), by: name, note },
];

/** The answer to a decision was lost, and it comes again. */
const isRepeated = ({ history }: Kept, action: string, { name }: Person, note: string): boolean => {
  const last = history.at(-1);
  return last?.action === action && last.by === name && last.note === note;
};

function own(database: Database, person: Person, id: string): Kept {
  const found = applicationById(database, id);
  if (found.owner !== person.id) refuse(404, 'This application is not there.');
  return isGreenOpen(found.status) ? found : refuse(409, 'This application is with the lawyers and can no longer be changed.');
}

/** With `seen`, the application as the page knew it, only what differs from that is changed. */
export function saveApplication(
  database: Database,
  person: Person,
  id: string,
  application: GreenApplication,
  seen?: GreenApplication,
): void {
  const found = own(database, person, id);
  const changes = seen && changesBetween(seen, application);
  keep(database, { ...found, application: changes ? withChanges(found.application, changes, { insist: true }).record : application });
}

export function submitApplication(database: Database, person: Person, id: string): void {
  const found = own(database, person, id);
  const missing = missingIn(found.application, GREEN_SETTINGS);
  if (missing) refuse(422, missing);
  keep(database, { ...found, status: 'review', sentAt: Date.now(), history: noted(found, 'sent', person) });
}

/** Initials of the company, so that nobody mistakes one number for another. */
const letters = (company: string): string =>
  company
    .normalize('NFD')
    .replace(/[^A-Za-z ]/g, '')
    .split(' ')
    .map((word) => word[0] ?? '')
    .join('')
    .toUpperCase()
    .slice(0, 3) || 'X';

/** Nobody certifies what is their own. */
export function reviewApplication(
  database: Database,
  person: Person,
  id: string,
  { action, checked, note, seen }: { action: 'certify' | 'return'; checked: boolean; note: string; seen?: string },
): void {
  if (!isCounsel(database, person)) refuse(403, 'Only the lawyers check applications.');
  const found = applicationById(database, id);
  if (found.owner === person.id) refuse(403, 'Another lawyer must check your own application.');
  if (isRepeated(found, action === 'return' ? 'returned' : 'certified', person, note)) return;
  if (found.status !== 'review') refuse(409, 'This application was decided already.');
  if (seen !== undefined && seen !== new Date(found.updatedAt).toISOString())
    refuse(409, 'This application has changed since you opened it. Look at it as it is now.');
  if (action === 'return') {
    if (!note.trim()) refuse(422, 'Say what is to be changed');
    keep(database, { ...found, status: 'returned', history: noted(found, 'returned', person, note) });
    return;
  }
  if (!checked) refuse(422, 'Confirm first that you have checked the data');
  const now = Date.now();
  const issuedAt = new Date(now).toISOString();
  const number = `QCH-${issuedAt.slice(0, 4)}-${String(found.no).padStart(6, '0')}-${letters(found.application.data.company ?? '')}`;
  const certificate = { number, issuedAt, validUntil: new Date(now + YEAR_MS).toISOString() };
  keep(database, { ...found, status: 'certified', certificate, history: noted(found, 'certified', person, note) });
}

export function revokeCertificate(database: Database, person: Person, id: string, note: string, isAdmin: boolean): void {
  if (!isAdmin && !isCounsel(database, person)) refuse(403, 'Only the lawyers revoke certificates.');
  const found = applicationById(database, id);
  if (isRepeated(found, 'revoked', person, note)) return;
  if (found.status !== 'certified' || !found.certificate) refuse(409, 'This certificate is not in force.');
  if (!note.trim()) refuse(422, 'Say why it is revoked');
  const certificate = { ...found.certificate!, revokedAt: new Date().toISOString() };
  keep(database, { ...found, status: 'revoked', certificate, history: noted(found, 'revoked', person, note) });
}

function recordOf(
  database: Database,
  { application, certificate, owner, sentAt, updatedAt, no, id, status, history }: Kept,
): GreenCertificateRecord {
  const address = certificate && `${ADDRESS}/${encodeURIComponent(certificate.number)}`;
  return {
    ...application,
    no,
    id,
    status,
    history,
    applicantName: personById(database, owner)?.name ?? '',
    updatedAt: new Date(updatedAt).toISOString(),
    ...(sentAt && { sentAt: new Date(sentAt).toISOString() }),
    ...(certificate && { certificate: { ...certificate, qr: `${address}/code.png`, pdf: `${address}.pdf` } }),
  };
}

/** For so long the lawyers still see what they have revoked. */
const REVOKED_MS = 7 * 86_400_000;

export function greenState(database: Database, person: Person, { admin, open }: { admin: boolean; open?: string }): GreenState {
  const counsel = isCounsel(database, person);
  const shown = (kept: Kept): GreenCertificateRecord => recordOf(database, kept);
  return {
    mine: where(database, 'owner = ?', person.id).map(shown),
    review:
      counsel || admin
        ? where(
            database,
            `owner <> ? and (status in ('review', 'certified') or status = 'revoked' and updated_at > ?)`,
            person.id,
            Date.now() - REVOKED_MS,
          ).map(shown)
        : [],
    counsel,
    admin,
    ...(open && { open }),
  };
}
