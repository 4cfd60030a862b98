import { DOCUMENT_STEPS, KYC_STEP_NAMES, type SentStep } from './kyc-status.ts';

/** One file of a check, as members and staff see it listed. */
export interface KycItem {
  kind: SentStep;
  /** Its place among the files of its step, in addresses. */
  ravav: number;
  pdf: boolean;
  title: string;
  /** A further picture of the bio scan, which is shown only beside the first. */
  more: boolean;
}

interface Files extends Partial<Record<(typeof DOCUMENT_STEPS)[number], readonly { contentType: string; ravav?: number }[]>> {
  /** How many pictures the bio scan has. */
  bio?: number;
}

export function kycItems(files: Files = {}, names: Readonly<Record<SentStep, string>> = KYC_STEP_NAMES): KycItem[] {
  const documents = DOCUMENT_STEPS.flatMap((kind) =>
    (files[kind] ?? []).map(({ contentType, ravav }, place, all): KycItem => {
      const title = all.length > 1 ? `${names[kind]} · ${place + 1}` : names[kind];
      return { kind, ravav: ravav ?? place, pdf: contentType === 'application/pdf', title, more: false };
    }),
  );
  const pictures = Array.from({ length: files.bio ?? 0 }, (_, ravav): KycItem => {
    return { kind: 'bio', ravav, pdf: false, title: names.bio, more: ravav > 0 };
  });
  return [...documents, ...pictures];
}
