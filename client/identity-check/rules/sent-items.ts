// What a member has sent, one tile for each file.
import type { KycStatus, SentStep } from './kyc-status.ts';

export interface SentItem {
  kind: SentStep;
  /** Its place among the files of its step. */
  ravav: number;
  pdf: boolean;
  title: string;
  detail: string;
  /** Changes when the step is sent again, and the file's address with it. */
  version: string;
  /** A further picture of the bio scan, which has no tile of its own. */
  more: boolean;
}

export function sentItems(
  status: KycStatus,
  names: Readonly<Record<SentStep, string>>,
  dateOf = (time: string): string => new Date(time).toLocaleDateString(),
): SentItem[] {
  const { documents, bio } = status;
  const papers = (['id', 'address'] as const).flatMap((kind) => {
    const files = documents?.[kind]?.files ?? [];
    return files.map(({ contentType, uploadedAt }, ravav): SentItem => {
      const title = files.length > 1 ? `${names[kind]} · ${ravav + 1}` : names[kind];
      const pdf = contentType === 'application/pdf';
      return { kind, ravav, pdf, title, detail: uploadedAt && dateOf(uploadedAt), version: uploadedAt, more: false };
    });
  });
  const at = bio?.at;
  if (!at) return papers;
  const detail = `${dateOf(at)} · ${bioResult(status)}`;
  const pictures = Array.from({ length: bio.photos ?? 0 }, (_, ravav): SentItem => {
    return { kind: 'bio', ravav, pdf: false, title: names.bio, detail, version: at, more: ravav > 0 };
  });
  return [...papers, ...pictures];
}

function bioResult({ state, decision, bio }: KycStatus): string {
  if (state === 'operative') return 'Passed';
  if (decision?.decision === 'reject' && decision.steps?.includes('bio')) return 'Not accepted';
  return bio?.needsReview || state === 'review' ? 'With the administrator' : 'Done';
}

export const fileAddress = ({ kind, ravav, version }: SentItem, size: 'thumb' | 'file'): string =>
  `/kyc/api/${size}/${kind}/${ravav}?v=${encodeURIComponent(version ?? '')}`;
