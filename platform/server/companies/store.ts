// The register's companies: who owns them, and what is kept of each. Other rooms of the server find, add and change companies here.
import { randomUUID } from 'node:crypto';
import type { CompanyHolder, CompanyRecord } from '#company/rules/records.ts';
import { STOCK_DESIGNS } from '#company-register/rules/certificates.ts';
import { type Database, inOneStep, row, rows, run } from '../base/data/database.ts';
import { refuse } from '../base/refusal.ts';
import { heldTogether, holderTables, partWith, putHolders, removeHolders } from './holders.ts';

export const companyTables = [
  `create table companies (
     id text primary key, no integer not null unique, owner text not null references people on delete cascade,
     record text not null, updated_at integer not null);
   create index companies_of_owner on companies (owner);
   create table company_documents (
     id text primary key, company text not null references companies on delete cascade, kind text not null, kind_label text not null,
     name text not null, content_type text not null, digest text not null, uploaded_at integer not null,
     superseded_by text not null default '', superseded_at integer);
   create index company_documents_of_company on company_documents (company, uploaded_at);`,
  `create table register_numbers (no integer primary key);
   insert into register_numbers select no from companies;`,
  ...holderTables,
  `create index companies_of_listing on companies (json_extract(record, '$.listing.id'));`,
];

/** What may be sent of a company at once: room for thousands of shareholders. */
export const LARGEST_RECORD = 1_000_000;

/** What is kept of a company; the rest of its record follows from it. */
export type Kept = Omit<CompanyRecord, 'id' | 'no' | 'name' | 'steps' | 'ready' | 'holders' | 'documents' | 'updatedAt' | 'owner'>;

export interface Company {
  id: string;
  no: number;
  /** The person whose company it is. */
  owner: string;
  kept: Kept;
  updatedAt: number;
}

interface CompanyRow {
  id: string;
  no: number;
  owner: string;
  record: string;
  updated_at: number;
}

const FIRST_NUMBER = 431;

/** A company of which nothing is known yet. */
export const EMPTY_COMPANY: Kept = {
  symbol: '',
  data: {},
  held: '0',
  holderCount: 0,
  splits: [],
  design: STOCK_DESIGNS[0],
  board: [],
  meetings: [],
  assets: [],
  assetEvents: [],
  lawfirm: {},
  codes: {},
  isin: '',
  cusip: '',
  commonCode: '',
  wkn: '',
  cfi: '',
  fisn: '',
};

const companyIn = ({ record, updated_at, ...found }: CompanyRow): Company => ({
  ...found,
  // Those that were kept before something was added are without it.
  kept: { ...EMPTY_COMPANY, ...JSON.parse(record) },
  updatedAt: updated_at,
});

/** Until its lawyers have accepted another name, a company formed here bears the one that it was formed with. */
export const companyName = ({ kept: { lawfirm, formation, data } }: Pick<Company, 'kept'>): string =>
  (!lawfirm.receivedAt && formation?.name) || (data.issuer ?? '');

/** A member's companies, in the order in which they were registered. */
export const companiesOf = (database: Database, owner: string): Company[] =>
  rows<CompanyRow>(database, 'select * from companies where owner = ? order by no', owner).map(companyIn);

export const allCompanies = (database: Database): Company[] =>
  rows<CompanyRow>(database, 'select * from companies order by no').map(companyIn);

/** Any company, whoever asks: for what the exchange or the register shows of it to everybody. */
export function companyById(database: Database, id: string): Company | undefined {
  const found = row<CompanyRow>(database, 'select * from companies where id = ?', id);
  return found && companyIn(found);
}

/** The company that a request names, when it belongs to the person who asks. Others learn nothing of it, not even that it is there. */
export function ownCompany(database: Database, owner: string, id: string): Company {
  const found = companyById(database, id);
  return found?.owner === owner ? found : refuse(404, 'This company is not among yours.');
}

/** The next number of the register. A company that is still to be formed keeps its own for then. */
export const takeNumber = (database: Database): number =>
  row<{ no: number }>(
    database,
    'insert into register_numbers select coalesce(max(no), ?) + 1 from register_numbers returning no',
    FIRST_NUMBER - 1,
  )!.no;

/** Registers a company, and gives its id. */
export function addCompany(
  database: Database,
  owner: string,
  { holders = [], ...kept }: Partial<Kept> & { holders?: readonly CompanyHolder[] },
  { no = takeNumber(database), at = Date.now() } = {},
): string {
  const id = randomUUID();
  return inOneStep(database, () => {
    run(database, 'insert into companies values (?, ?, ?, ?, ?)', id, no, owner, JSON.stringify({ ...EMPTY_COMPANY, ...kept }), at);
    changeHolders(database, id, { put: holders });
    return id;
  });
}

export function companyOfListing(database: Database, listing: string): Company | undefined {
  const found = row<CompanyRow>(database, `select * from companies where json_extract(record, '$.listing.id') = ?`, listing);
  return found && companyIn(found);
}

/** Writes some of what is kept of a company anew. */
export function changeCompany(database: Database, id: string, changed: Partial<Kept>): void {
  const { kept } = companyById(database, id)!;
  run(database, 'update companies set record = ?, updated_at = ? where id = ?', JSON.stringify({ ...kept, ...changed }), Date.now(), id);
}

/** Writes some of a company's shareholders anew, adds others or takes them out; all else stays, with what `changed` says. */
export function changeHolders(
  database: Database,
  id: string,
  { put = [], gone = [], sold = [] }: { put?: readonly CompanyHolder[]; gone?: readonly string[]; sold?: readonly string[] },
  changed: Partial<Kept> = {},
): void {
  removeHolders(database, id, gone);
  partWith(database, id, sold);
  putHolders(database, id, put);
  changeCompany(database, id, { ...changed, ...heldTogether(database, id) });
}
