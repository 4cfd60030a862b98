// The documents that the register writes for a company: texts with places, which the register, the owner or the assistant fills in.

/** A place in a text. */
export interface PaperPlace {
  /** Its name, such as `Company name`. */
  place: string;
  /** What it asks for. */
  label: string;
  /** Empty while it is open. */
  value: string;
  /** Who filled it in. */
  by: string;
}

export interface CompanyPaper {
  key: string;
  title: string;
  group: string;
  /** How many places it has, and how many of them are open. */
  places: number;
  open: number;
  parts: { heading?: string; pieces: (string | PaperPlace)[] }[];
  /** What its owner fills in. */
  fields: { key: string; label: string; max: number; value: string }[];
}

export interface PaperSet {
  papers: CompanyPaper[];
  /** The person who reads may fill in the fields. */
  owner: boolean;
}

export const ASSISTANT = 'Z.U.N.T';
