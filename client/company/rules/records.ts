// What the corporate register answers about a member's companies. Texts that hold numbers: a share count is whole digits, however many;
// money and nominal values are digits with an optional point.
import type { APPLICATION_KEYS, CAPITAL_KEYS } from './application-fields.ts';

/** The answer of the register, and of every call that changes it. */
export interface CorporateState {
  companies: CompanyRecord[];
  applications: CompanyApplication[];
  /** Others may read, and keep nothing. */
  registered: boolean;
  /** The company that this very call made; empty otherwise. */
  created: string;
  /** The application that this very call made; empty otherwise. */
  open: string;
  /** The form of a company's data. */
  sections: FormSection[];
  isic: IsicSection[];
  currencies: string[];
  /** Who receives the signed papers. */
  lawFirm: string;
  /** What a company's assets can be, as key and label. */
  assetKinds: [key: string, label: string][];
  /** What a member may upload, as key and label. */
  documentKinds: [key: string, label: string][];
  /** For the law firm's reviewers: what waits for them. */
  review: CompanyRecord[];
  formation: { zone: FormationZone; board: Officer[]; maxFounders: number };
  /** In euro. */
  fees: { form: Fees; transform: Fees; set: boolean };
  paying: { transfer: BankDetails | null; card: boolean };
}

interface Fees {
  once: string;
  monthly: string;
}

interface BankDetails {
  beneficiary: string;
  iban: string;
  bic: string;
  bank: string;
}

export interface FormSection {
  title: string;
  fields: RegisterFieldDef[];
}

/** One field of a register's form. */
export interface RegisterFieldDef {
  key: string;
  label: string;
  type: FieldType;
  /** The most characters. */
  max?: number;
  required?: boolean;
  /** A plain choice is its own label. */
  options?: (string | [value: string, label: string])[];
  /** The fields that hold a postal code's country and city. */
  postal?: { country: string; city: string };
  placeholder?: string;
}

export type FieldType =
  | 'text'
  | 'textarea'
  | 'date'
  | 'email'
  | 'readonly'
  | 'country'
  | 'currency'
  | 'isic'
  | 'phone'
  | 'int'
  | 'amount'
  | 'decimal'
  | 'shares'
  | 'nominal'
  | 'green'
  | 'select';

export interface IsicSection {
  code: string;
  title: string;
  divisions: { code: string; title: string }[];
}

/** Where companies are formed. */
export interface FormationZone {
  name: string;
  register: string;
  address: string;
  postalCode: string;
  city: string;
  countryName: string;
}

/** Somebody of the Managing Board. */
export interface Officer {
  /** The role, such as `cfo`. */
  aicr: string;
  title: string;
  name: string;
  focus: string;
}

export interface CompanyRecord {
  id: string;
  /** Of the form that made it. */
  requestId?: string;
  /** Its number in the register. */
  no: string;
  /** On the exchange; empty until it has one. */
  symbol: string;
  name: string;
  /** The values of the data form, by field. */
  data: Record<string, string>;
  steps: CompanyStep[];
  /** Every step is done: it may be listed. */
  ready: boolean;
  /** The first of them; the others are read as somebody scrolls to them. */
  holders: CompanyHolder[];
  holderCount: number;
  /** The shares that the holders hold together. */
  held: string;
  splits: CompanySplit[];
  /** Oldest first. */
  documents: CompanyDocument[];
  /** Of its stock certificates. One that was formed here has that of its application. */
  design: string;
  /** Only of a company that was formed here. */
  formation?: CompanyFormation;
  board: Officer[];
  /** Oldest first. */
  meetings: CompanyMeeting[];
  lawfirm: LawFirmPapers;
  /** When identifiers were applied for. */
  codes: { appliedAt?: string };
  isin: string;
  cusip: string;
  commonCode: string;
  wkn: string;
  cfi: string;
  fisn: string;
  /** `status` as the exchange names it. */
  listing?: { id: string; at: string; status?: string };
  project?: { documentId: string; by: string; at: string };
  projectSale?: ProjectSale;
  stockValue?: { currency: string; total: string; perShare: string };
  beneficialOwner?: { name: string };
  /** At the exchange, once it was opened. */
  account?: CompanyXchgAccount;
  assets: CompanyAsset[];
  assetEvents: AssetEvent[];
  updatedAt: string;
  /** Only in `review`: whose company it is. */
  owner?: string;
}

export interface CompanyStep {
  label: string;
  done: boolean;
}

/** The steps by their place, which every client relies on. */
export const STEP = { data: 0, holders: 1, conversion: 2, filing: 3, resolution: 4, lawFirm: 5 } as const;

/** So many shareholders come with their company. */
export const FIRST_HOLDERS = 100;

/** Some of a company's shareholders, of all whose name or email holds a text. */
export interface HoldersAnswer {
  holders: CompanyHolder[];
  count: number;
}

export interface CompanyHolder {
  id: string;
  name: string;
  email: string;
  address: string;
  shares: string;
}

interface CompanySplit {
  from: string;
  to: string;
  nominalBefore: string;
  nominalAfter: string;
  at: string;
}

export interface CompanyDocument {
  id: string;
  kind: string;
  kindLabel: string;
  name: string;
  /** `text/plain` for what the register wrote, else a PDF or a picture. */
  contentType: string;
  uploadedAt: string;
  /** The newer version; empty while it is current. */
  supersededBy: string;
  supersededAt: string;
  /** There is a picture of its first page. */
  preview: boolean;
}

/** The kinds of document that prove a conversion. Each has a section of its own. */
export const FILING = 'register-filing';
export const RESOLUTION = 'notarised-resolution';
/** What proves that somebody owns the project that they sell to their company. */
export const PROOF = 'ownership-proof';

interface CompanyFormation {
  zone: string;
  /** As it was formed: another name holds once its lawyers have accepted it. */
  name?: string;
  /** The documents that hold them, once written. */
  articles?: string;
  resolution?: string;
}

export interface CompanyMeeting {
  id: string;
  agenda: string;
  at: string;
  /** `carried`, or another word for a motion that was not. */
  outcome: string;
  votes: { name: string; vote: string }[];
  /** The minutes. */
  documentId: string;
}

/** The way of the notarised resolution on paper. */
interface LawFirmPapers {
  sentAt?: string;
  /** The courier's. */
  reference?: string;
  receivedAt?: string;
  receivedBy?: string;
  returnedAt?: string;
  /** Why they were sent back. */
  note?: string;
}

interface ProjectSale {
  title: string;
  currency: string;
  value: string;
  invoiceNo: string;
  at: string;
  bookedAt?: string;
  /** In the company's books. */
  entry?: number;
}

/** A company that a member asks to be formed. */
export interface CompanyApplication {
  id: string;
  /** Of the form that made it. */
  requestId?: string;
  no: string;
  companyNumber: string;
  status: 'applied' | 'saved' | 'paid' | 'formed';
  data: Record<(typeof APPLICATION_KEYS)[number], string>;
  applicant: {
    name: string;
    email: string;
    street: string;
    postalCode: string;
    city: string;
    country: string;
    phones: { label: string; value: string }[];
  };
  /** A new address is held for the company until its fees are paid. */
  email: { address: string; held?: boolean };
  /** Absent until its owners are named. */
  capital?: Record<(typeof CAPITAL_KEYS)[number], string>;
  /** Once its lawyers have accepted the company, with the number of each one's certificate: others come and go. */
  holders: (CompanyHolder & { place?: number })[];
  /** How many they are by now: of many only the first are named. */
  holderCount?: number;
  /** A card payment is under way. */
  paying?: boolean;
  /** `booking` is the transfer that paid the fees without naming the application. */
  paid?: { amount: string; at: string; booking?: number };
  design: string;
  /** Whether the applicant's copy of the design was changed, and how many changes are left. `copied` is the design of one that waits. */
  designer: { own: boolean; left: number; copied?: string };
  zone: FormationZone;
  acceptedAt?: string;
  /** What its company says otherwise by now, and holds once its lawyers have accepted it. */
  proposed?: Pick<CompanyApplication, 'data' | 'capital' | 'holders' | 'holderCount' | 'zone' | 'email'>;
  savedAt?: string;
  formedAt?: string;
  updatedAt: string;
  companyId?: string;
}

/** A company's account at the exchange: its securities, a bank account that the bank still has to activate, and its books outside. */
export interface CompanyXchgAccount {
  entity: { issuer: string; legalForm: string; registerAuthority: string; companyNumber: string; domicile: string; lei: string };
  contract: { terms: string; acceptedAt: string };
  operators: { name: string; role: string }[];
  bank: { currency: string };
  portfolio: { account: string; stock?: StockRecord; history: StockRecord[] };
  erp: { status: string; reference: string };
  reconciliation?: { state: 'not booked' | 'matches' | 'differs'; books: string; register: string };
  /** What the register says otherwise than when the account was opened. */
  changed: string[];
  /** What of the shares changed since they were recorded. */
  issueChanged: string[];
}
export interface StockRecord {
  shares: string;
  kind: string;
  currency: string;
  nominal: string;
  capital: string;
  isin?: string;
  recordedAt: string;
}

export interface AssetFigures {
  carryingValue: string;
  faceValue: string;
  asOf: string;
  maturity?: string;
  restrictions?: string;
  /** What is owed against it; it is kept apart. */
  liability?: { creditor: string; amount: string };
}
export interface AssetValuation extends AssetFigures {
  id: string;
  /** The document that it is read from. */
  documentId: string;
  stage: string;
  note?: string;
}
export interface CompanyAsset {
  id: string;
  kindLabel: string;
  issuer: string;
  instrumentId: string;
  series?: string;
  currency: string;
  /** Those of its latest posted valuation. */
  current?: AssetFigures & { account: string };
  valuations: AssetValuation[];
}
/** A posting on its way to those who keep it. */
export interface AssetEvent {
  assetId: string;
  asOf: string;
  deliveries: Record<string, { status: string; reference?: string }>;
}
