// What the panel says of each step.
import { KYC_STEP_NAMES, type KycAnalysis, type KycState, type KycStatus, type SentStep } from './kyc-status.ts';

const KYC_STATE_TEXT: Readonly<Record<KycState, string>> = {
  incomplete: 'Complete your identity details to continue.',
  screening: 'Identity screening in progress.',
  review: 'Identity verification is with the review team.',
  operative: 'Identity verified.',
  rejected: 'Review the requested identity changes below.',
};

const KYC_WAIT: Readonly<Record<SentStep, string>> = {
  id: 'Next, once your details are saved.',
  address: 'Next, once your identity document is sent.',
  bio: 'Next, once your proof of address is sent.',
};

export function stateLine({ state = 'incomplete', assisted }: KycStatus): string {
  if (!assisted) return KYC_STATE_TEXT[state] ?? KYC_STATE_TEXT.incomplete;
  if (state === 'operative') return 'Registration accepted.';
  if (state === 'rejected') return 'Review the requested changes below.';
  return assisted.submittedAt ? 'Application sent for review.' : 'Registration in progress.';
}

/** When a step was sent; empty when it was not. */
export const sentAt = ({ documents, bio }: KycStatus, step: SentStep): string =>
  (step === 'bio' ? bio?.at : documents[step]?.files?.[0]?.uploadedAt) ?? '';

export function stepNote(status: KycStatus, step: SentStep, dateOf: (time: string) => string): string {
  const at = sentAt(status, step);
  if (status.open[step]) return at && 'Send it again, as the administrator asks.';
  return at ? `Sent ${dateOf(at)} - kept as it was sent. The administrator opens it again if something must change.` : KYC_WAIT[step];
}

/** What a member whose check was refused is to do; empty for everybody else. */
export function rejectionLine({ state, decision }: KycStatus): string {
  if (state !== 'rejected') return '';
  const steps = (decision?.decision === 'reject' ? (decision.steps ?? []) : []).map((step) =>
    step === 'profile' ? 'Legal details' : KYC_STEP_NAMES[step],
  );
  return `What to do: ${decision?.note || 'ask the administrator.'}${steps.length > 0 ? ` Send again: ${steps.join(', ')}.` : ''}`;
}

export function bioLine({ bio }: KycStatus, momentOf: (time: string) => string): string {
  if (!bio?.at) return 'Face ID or fingerprint, your location, and a short face check with the camera.';
  return `Done ${momentOf(bio.at)}${bio.needsReview ? ' - the administrator looks at it' : ''}`;
}

export function analysisLine({ document, face, liveness, documentPages, documentChecks, livenessSignal }: KycAnalysis): string {
  const [paper, seen, alive] = [document, face, liveness].map((outcome) => outcome || 'unavailable');
  const { mrz, expiry } = documentChecks ?? {};
  return [
    `Analysis: document ${paper}, face ${seen}, liveness ${alive}. The saved evidence is available for identity review.`,
    documentChecks && `Document pages: ${documentPages ?? '—'} · MRZ: ${mrz || '—'} · Expiry: ${expiry || '—'}`,
    livenessSignal && `Presentation-attack check: ${livenessSignal.replaceAll('-', ' ')}`,
  ]
    .filter(Boolean)
    .join(' · ');
}
