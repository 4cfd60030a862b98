// What the server tells the register page at its start, in one JSON block.
import type { CompanyApplication, CorporateState, Officer } from '#company/rules/records.ts';
import type { ListingSettings } from '#exchange/rules/listing-records.ts';
import type { ExchangeWallet, WalletPosition } from '#exchange/rules/records.ts';
import type { GreenCertificate } from './certificates.ts';
import type { GreenApplication, GreenSettings, LaunchSettings } from './green.ts';
import type { CompanyPaper } from './papers.ts';

export interface RegisterPageConfig {
  /** The one to open. */
  tab: string;
  tabs: [key: string, label: string][];
  signedIn: boolean;
  /** On whose behalf steps are kept; empty for a visitor. */
  draftOwner: string;
  /** What readers see in the forms. */
  demo: {
    plc: ExampleApplication;
    reform: Pick<ExampleApplication, 'data' | 'holders'>;
    /** Its number and dates are made up on the page. */
    green: Omit<GreenCertificate, 'certificate'>;
    greenApplication: GreenApplication;
    portfolio: PortfolioWallet;
  };
  green: GreenSettings;
  launch: LaunchSettings;
  /** Registering securities, by tab or by kind. */
  sheets: {
    kinds: Record<string, string>;
    templates: ListingSettings['templates'];
    standards: Record<string, Record<string, string>>;
    statuses: ListingSettings['statuses'];
    contractKinds: string[];
    deliveryKinds: string[];
    demo: Record<string, Record<string, string> | undefined>;
  };
  /** What readers see of the register, and the fees until a member's own answer is there. */
  company: CorporateState & { templates: CompanyPaper[] };
  /** The paper that certificates are written on: addresses of its pictures. */
  certificates: { stockFront: string; stockReverse: string; greenFront: string; greenReverse: string };
  /** The designs of stock certificates to choose from. */
  designs?: { id: string }[];
  /** What is said of each robot, by its role. */
  robotProfiles?: OfficerProfile[];
  books: { team: { accountant: OfficerProfile; auditors: OfficerProfile[] }; reports: [kind: string, label: string][] };
  platform: PlatformDescription;
  invitation: { subject: string; message: string; points: string[]; send: string; image: string; picture: string };
  /** The script of the provider of card payments. */
  cardPayment: string;
}

/** What the portfolio tab shows of somebody's account at the exchange. */
export interface PortfolioWallet extends Pick<ExchangeWallet, 'securitiesAccount' | 'cash'> {
  positions: Pick<
    WalletPosition,
    'account' | 'shortName' | 'isin' | 'cusip' | 'name' | 'qty' | 'nominal' | 'price' | 'quotedIn' | 'currency' | 'value' | 'keeper'
  >[];
}

export interface ExampleApplication {
  savedAt: string;
  applicant: CompanyApplication['applicant'];
  companyEmail: string;
  data: Record<string, string>;
  holders: { name: string; address: string; email?: string; shares: string }[];
}

/** A robot of a company's crew. */
export interface OfficerProfile {
  /** Its role; profiles of one role are one robot's. */
  aicr: string;
  name: string;
  title: string;
  focus?: string;
  summary: string;
  character: string;
  traits: string;
  reportsTo: string;
  owner: string;
  honours: string;
  functions: string[];
  acting: string[];
  protects: [title: string, text: string][];
  outputs: string;
  measures: string;
  image: string;
}

/** Somebody of a board, before their profile is laid over it. */
export type BoardRecord = Officer;

interface Chapter {
  heading: string;
  lead: string;
  text: string[];
}

export interface PlatformDescription {
  kicker: string;
  lead: string;
  title: string;
  subtitle: string;
  claim: string;
  vision: Chapter & { highlight?: string; more?: string[]; statement?: string; close?: string };
  ecosystems: {
    number: string;
    name: string;
    lead: string;
    text: string[];
    solutions: { number: string; name: string; text: string[]; highlight?: string; after?: string[] }[];
    close?: string;
  }[];
  master: Chapter & { journey: string[] };
  philosophy: { heading: string; lines: string[] };
  closing: string;
}

/** A company in which the member holds shares. */
export interface Shareholding {
  id: string;
  no: string;
  name: string;
  shares: string;
  ownership: string;
  downloadable: boolean;
}
