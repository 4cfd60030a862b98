// The listing data bank: the sheets with which securities come to the exchange.
import type { RegisterFieldDef } from '#company/rules/records.ts';

export interface ListingSection {
  title: string;
  fields: RegisterFieldDef[];
}
interface ListingGateway {
  key: string;
  name: string;
  connected: boolean;
}
export interface ListingSettings {
  /** Pairs of status and label, in the order in which they are shown. */
  statuses: [status: string, label: string][];
  /** By kind, in the order in which the kinds are offered. */
  templates: Record<string, ListingSection[]>;
  gateways: ListingGateway[];
  /** Pairs of a document's key and its title. */
  documents: [key: string, title: string][];
}

export interface ListingEvent {
  action: string;
  at: string;
  by: string;
  note: string;
}
export interface ListingRecord {
  id: string;
  no: number;
  kind: string;
  kindLabel: string;
  /** `draft` and `returned` are the keeper's to change; then `review`, `approved`, `live`; or `withdrawn`. */
  status: string;
  statusLabel: string;
  data: Record<string, string>;
  /** What the data bank fills in by itself. */
  auto: Record<string, string>;
  /** Oldest first. */
  history: ListingEvent[];
  documents: { key: string; title: string; href: string }[];
  /** Papers that belong to its registration. */
  files?: { id: string; group: string; name: string; href: string }[];
  icon?: { href: string };
  /** Who wrote it: Z.U.N.T, or nobody when it is the standard one. */
  contract?: { by: string; at: string };
  delivery?: { by: string; at: string };
  composed?: { at: string; filled: number; check: string[] };
  greenLight?: { name: string };
  prospectus?: { by: string };
  distribution?: { name: string; shares: string; to: string }[];
  press?: { slug?: string; pending?: boolean };
  /** The company whose debt it is. */
  debtOf?: string;
  liveAt?: string;
  updatedAt: string;
}
export interface ListingBankState {
  mine: ListingRecord[];
  review: ListingRecord[];
  role: { counsel: boolean; admin: boolean };
  admin: boolean;
  /** The record that was just made or saved. */
  open?: string;
  /** What came of requests for a new one, by their ids. */
  made?: Record<string, string | null>;
}

/** Whether its keeper may still change it. */
export const isEditable = (status: string): boolean => status === 'draft' || status === 'returned';

/** What is typed in the sheets and in counsel's notes and not sent yet, by record. It lies on the device under this name. */
export const TYPED_IN_LISTINGS = 'listings';
export type TypedInListings = Record<string, { fields: Record<string, string>; note: string }>;
