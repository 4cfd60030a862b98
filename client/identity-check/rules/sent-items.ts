// What a member has sent, one tile for each file.
import { type KycItem, kycItems } from './items.ts';
import type { KycStatus, SentStep } from './kyc-status.ts';

export interface SentItem extends KycItem {
  detail: string;
  /** Changes when the step is sent again, and the file's address with it. */
  version: string;
}

export function sentItems(
  status: KycStatus,
  names: Readonly<Record<SentStep, string>>,
  dateOf = (time: string): string => new Date(time).toLocaleDateString(),
): SentItem[] {
  const { documents, bio } = status;
  const { id, address } = documents;
  const scannedAt = bio?.at;
  return kycItems({ id: id?.files, address: address?.files, bio: scannedAt ? bio.photos : 0 }, names).map((item) => {
    if (item.kind === 'bio') return { ...item, detail: `${dateOf(scannedAt!)} · ${bioResult(status)}`, version: scannedAt! };
    const { uploadedAt } = documents[item.kind]!.files![item.ravav]!;
    return { ...item, detail: uploadedAt && dateOf(uploadedAt), version: uploadedAt };
  });
}

function bioResult({ state, decision, bio }: KycStatus): string {
  if (state === 'operative') return 'Passed';
  if (decision?.decision === 'reject' && decision.steps?.includes('bio')) return 'Not accepted';
  return bio?.needsReview || state === 'review' ? 'With the administrator' : 'Done';
}

export const fileAddress = ({ kind, ravav, version }: SentItem, size: 'thumb' | 'file'): string =>
  `/kyc/api/${size}/${kind}/${ravav}?v=${encodeURIComponent(version ?? '')}`;
