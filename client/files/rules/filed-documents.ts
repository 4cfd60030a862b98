// Documents that people file with a category and a project, and that the platform can show to other mailboxes.

export interface CloudDocument {
  /** Its content is at `/api/documents/<id>`. */
  id: string;
  fileName: string;
  projectName?: string;
  projectCode?: string;
  category?: string;
  categoryCode?: string;
  isoReference?: string;
  reason?: string;
  editor?: string;
  contentType?: string;
  size?: number;
  createdAt?: string;
  /** A date in words, where the moment is not known. */
  date?: string;
  /** Museum documents are there for every mailbox. */
  repository: 'museum' | 'private';
  ownerProfileId: string;
  accessProfileIds?: string[];
  qrCodeUrl?: string;
}
export interface DocumentsAnswer {
  documents: CloudDocument[];
}

/** What "Shared" shows: all of them to an administrator; to others what came from, or went to, other mailboxes. */
export const sharedDocuments = (documents: readonly CloudDocument[], profile: string, isAdmin: boolean): CloudDocument[] =>
  documents.filter(
    ({ repository, ownerProfileId, accessProfileIds = [] }) =>
      isAdmin || repository === 'museum' || ownerProfileId !== profile || accessProfileIds.length > 0,
  );

/** 1 KB, 1000 KB, 1.5 MB; nothing for an empty document. */
export function documentSize(size = 0): string {
  if (!size) return '';
  return size > 1_000_000 ? `${(size / 1_000_000).toFixed(1)} MB` : `${Math.max(1, Math.round(size / 1000))} KB`;
}
