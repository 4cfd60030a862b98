// How far a member's identity check has come, as the server tells it after every step.

export const DOCUMENT_STEPS = ['id', 'address'] as const;
export const SENT_STEPS = [...DOCUMENT_STEPS, 'bio'] as const;
export const STEPS = ['profile', ...SENT_STEPS] as const;
export type DocumentStep = (typeof DOCUMENT_STEPS)[number];
export type SentStep = (typeof SENT_STEPS)[number];
export type StepId = (typeof STEPS)[number];
export type KycState = 'incomplete' | 'screening' | 'review' | 'operative' | 'rejected';

export interface KycProfile {
  legalName: string;
  /** Year, month and day, as in 1988-03-14. */
  dateOfBirth: string;
  nationality: string;
  residenceCountry: string;
}

interface KycDocument {
  type?: string;
  files?: { contentType: string; uploadedAt: string }[];
}

interface KycBio {
  at?: string;
  /** How many pictures are kept. */
  photos?: number;
  /** Somebody must look at it. */
  needsReview?: boolean;
  /** Of the live check against the ID: `ready` to begin, `pending`, or what came of it. */
  verification?: string;
  analysis?: KycAnalysis;
}

/** What the server made of the ID and the live face, in words of its own. */
export interface KycAnalysis {
  document?: string;
  face?: string;
  liveness?: string;
  documentPages?: number;
  documentChecks?: { mrz?: string; expiry?: string };
  livenessSignal?: string;
}

export interface KycDecision {
  decision?: string;
  /** To be sent again. */
  steps?: StepId[];
  note?: string;
}

export interface KycStatus {
  state?: KycState;
  missing: StepId[];
  /** What may be sent now. */
  open: Record<SentStep, boolean>;
  profile?: KycProfile;
  types: Record<DocumentStep, [key: string, label: string][]>;
  documents: Partial<Record<DocumentStep, KycDocument>>;
  bio?: KycBio;
  decision?: KycDecision;
  /** Whether the server can judge the ID and the live face. */
  identityEngine?: { available: boolean };
  /** Of somebody who has no identity documents. */
  assisted?: { submittedAt: string; route: string; messages: { role: string; at: string; text: string }[] };
}

export const KYC_STEP_NAMES: Readonly<Record<SentStep, string>> = {
  id: 'Identity document',
  address: 'Proof of address',
  bio: 'Bio scan',
};

export const KYC_FILE_LIMIT = 10 * 1024 * 1024;
export const KYC_MOST_FILES = 3;
export const FILE_TOO_LARGE = 'A file may be at most 10 MB';
export const TOO_MANY_FILES = `At most ${KYC_MOST_FILES} files`;
