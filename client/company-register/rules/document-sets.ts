/** A company's documents as its member's bank shows them. */
export interface DocumentSet {
  id: string;
  company: string;
  no: string;
  /** Kept by the administration, each with an address of its own. */
  managed?: true;
  accepted?: true;
  documents: CorporateDocument[];
}
export interface CorporateDocument {
  key: string;
  title: string;
  /** A certificate is shown by its picture. */
  kind: string;
  href?: string;
  name?: string;
}
