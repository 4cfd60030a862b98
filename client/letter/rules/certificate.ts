// What a certificate says of a letter, and what the server answers.
import { sha256 } from '#page/rules/sha256.ts';
import type { LetterAuditEntry, LetterSignatureEvent } from './records.ts';

export interface LetterCertification {
  documentName: string;
  templateName: string;
  /** Of what was fingerprinted, not of the PDF. */
  contentBytes: number;
  sha256: string;
  signatures: Pick<LetterSignatureEvent, 'id' | 'signedAt'>[];
  history: LetterAuditEntry[];
}

export interface LetterQrResult {
  value: string;
  /** A PNG as a data address. */
  qrCode: string;
  certificationCode?: string;
}

/** Only so much of what happened goes along. */
export const CERTIFIED_STEPS = 12;
const MOST_QR_CHARACTERS = 50_000;

export const isLetterQr = (picture: string): boolean =>
  picture.length <= MOST_QR_CHARACTERS && /^data:image\/png;base64,[a-z\d+/=]+$/i.test(picture);

interface Fingerprinted {
  html: string;
  template: { id: string; name?: string; version?: number };
  signatures: readonly LetterSignatureEvent[];
}

/** The text whose digest stands for one state of a letter. */
export function fingerprintSource({ html, template, signatures }: Fingerprinted): string {
  const { id, name, version } = template;
  return JSON.stringify({
    html,
    template: { id, name, version: version || 0 },
    signatures: signatures.map(({ id: event, signedAt }) => ({ id: event, signedAt })),
  });
}

export function digestOf(text: string): { contentBytes: number; sha256: string } {
  const bytes = new TextEncoder().encode(text);
  return { contentBytes: bytes.length, sha256: sha256(bytes) };
}

/** A letter that waits for somebody's signature. */
export interface PendingCountersignature {
  /** Of its document. */
  id: string;
  fileName: string;
  reason: string;
  ownerName: string;
}
