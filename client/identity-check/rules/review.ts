// What staff see of members' identity checks.
import type { DocumentStep, KycProfile, KycState } from './kyc-status.ts';

interface KycLocation {
  latitude?: number;
  longitude?: number;
  /** In metres. */
  accuracy?: number;
  observedAt?: string;
}

interface KycFile {
  /** Its place among the files of its step, in addresses. */
  ravav: number;
  contentType: string;
  name: string;
  /** Of a photo that the identity tools' camera took. */
  capture?: { side: string; capturedAt: string; location: KycLocation };
}

export interface KycFiles {
  id: KycFile[];
  address: KycFile[];
  /** How many pictures the bio scan has. */
  bio: number;
}

export interface KycListItem {
  id: string;
  name: string;
  email: string;
  state: KycState;
  screening: string;
  hits: number;
  updatedAt: string;
  files: KycFiles;
}

export interface KycReview {
  id: string;
  name: string;
  email: string;
  state: KycState;
  profile: Partial<KycProfile> & { dateOfBirthPrecision?: string };
  documents: Record<DocumentStep, { type: string; files: KycFile[] }>;
  bio?: {
    photos: number;
    deviceVerified: boolean;
    location: KycLocation;
    face: { checked: boolean; actions: string[] };
    needsReview: boolean;
    verification?: string | { state: string; at?: string };
    analysis?: {
      document?: { state?: string; checks?: Record<string, unknown>; fields?: Record<string, unknown> };
      face?: { state?: string };
      liveness?: { signal?: string; state?: string };
    };
  };
  screening?: { status: string; listsAt?: string; hits: { source: string; label: string; years: number[] }[] };
  decision?: { decision: string; at: string; note: string; steps: string[] };
  /** The person sent again after a rejection. */
  recheck?: true;
  /** Which state of the check this is: a decision names the one that it was made on. */
  seen: string;
  decisionHistory?: { decision: string; at: string; by: string; note: string }[];
  assisted?: AssistedApplication;
}

/** Of somebody who has no identity documents. */
export interface AssistedApplication {
  id: string;
  submissionId: string;
  reason: string;
  declaration: string;
  residenceDescription: string;
  language: string;
  consentAt: string;
  connection?: { address: string; at: string };
  submittedAt: string;
  messages: { role: string; at: string; text: string }[];
  submissionHistory: AssistedSubmission[];
}

export interface AssistedSubmission {
  submittedAt: string;
  reopenedAt: string;
  by?: string;
  profile: KycReview['profile'];
  reason: string;
  declaration: string;
  residenceDescription: string;
  answers: { questionId: string; at: string; text: string }[];
}

export type BioMode = 'approve' | 'automatic';

export const KYC_STATE: Record<string, string> = {
  incomplete: 'Not complete',
  screening: 'Screening',
  review: 'For review',
  operative: 'Verified',
  rejected: 'Rejected',
  'not started': 'Not started',
};
export const KYC_LABEL: Record<string, string> = { ...KYC_STATE, operative: 'Live' };
export const KYC_FACE: Record<string, string> = { left: 'turn left', right: 'turn right', blink: 'blink', smile: 'smile' };

export function kycBirthLabel({ dateOfBirth, dateOfBirthPrecision }: KycReview['profile']): string {
  if (!dateOfBirth) return dateOfBirthPrecision === 'unknown' ? 'Unknown' : '—';
  return dateOfBirthPrecision === 'estimated' ? `${dateOfBirth} · estimated` : dateOfBirth;
}

/** `when` writes a time as the device does. */
export function kycPlace(location: KycLocation | undefined, when: (time: string) => string): string {
  const { latitude, longitude, accuracy, observedAt } = location ?? {};
  if (![latitude, longitude, accuracy].every(Number.isFinite)) return 'Location not recorded';
  return `${latitude}, ${longitude} (±${accuracy} m)${observedAt ? ` · ${when(observedAt)}` : ''}`;
}

export const sanctionsText = ({ screening, hits }: Pick<KycListItem, 'screening' | 'hits'>): string =>
  screening === 'hit' ? `${hits} possible match${hits === 1 ? '' : 'es'}` : screening || '—';
