// Applications for green certificates, as the page and its server exchange them.
import type { RegisterFieldDef } from '#company/rules/records.ts';

interface GreenCriterion {
  key: string;
  label: string;
  required: boolean;
}

export interface GreenSettings {
  fields: RegisterFieldDef[];
  /** Pairs of key and label. */
  kinds: [key: string, label: string][];
  criteria: GreenCriterion[];
  statuses: Record<string, string>;
  /** The address of an example's PDF. */
  example: string;
}

export interface GreenApplication {
  data: Record<string, string>;
  /** The kinds as which the company says it qualifies. */
  kinds: string[];
  criteria: Record<string, { met: boolean; note: string }>;
  declared: boolean;
}

export type GreenStatus = 'draft' | 'returned' | 'review' | 'certified' | 'revoked' | 'expired';

export interface GreenCertificateRecord extends GreenApplication {
  id: string;
  no: number;
  status: GreenStatus;
  certificate?: { number: string; qr: string; pdf: string; issuedAt: string; validUntil: string; revokedAt?: string };
  history: { action: string; at: string; by: string; note: string }[];
  applicantName: string;
  sentAt?: string;
  updatedAt: string;
}

export interface GreenState {
  mine: GreenCertificateRecord[];
  review: GreenCertificateRecord[];
  counsel: boolean;
  admin: boolean;
  open?: string;
  /** What came of requests for a new one, by their ids. */
  made?: Record<string, string | null>;
  registered?: boolean;
}

export const isGreenOpen = (status: GreenStatus | undefined): boolean => !status || status === 'draft' || status === 'returned';

/** Why an application can't go to the lawyers yet. */
export function missingIn(
  { data, kinds, criteria, declared }: GreenApplication,
  settings: Pick<GreenSettings, 'fields' | 'criteria'>,
): string {
  const fields = settings.fields.filter(({ key, required }) => required && !data[key]?.trim()).map(({ label }) => label);
  if (fields.length > 0) return `Please fill in: ${fields.join(', ')}`;
  if (kinds.length === 0) return 'Choose at least one kind of certificate';
  const unmet = settings.criteria.find(({ key, required }) => required && !criteria[key]?.met);
  if (unmet) return `This requirement must be met: ${unmet.label}`;
  return declared ? '' : 'Declare that the data is true';
}

/** A member's places in the city, and the presentation that each keeps. */
export interface LaunchInfo {
  registered: boolean;
  vendors: {
    id: string;
    number: string;
    name: string;
    buildingName: string;
    presentation?: { name: string; url: string; uploadedAt: string };
  }[];
}

export interface LaunchSettings {
  api: string;
  max: number;
  membership: string;
  slides: { picture: string; title: string }[];
}
