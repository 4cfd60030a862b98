// The letters that the mailbox has issued lately.
import type { CloudDocument, DocumentsAnswer } from '#files/rules/filed-documents.ts';
import { api } from '#page/asking/api.ts';
import { formatDate } from '#page/drawing/format.ts';
import { toast } from '#page/drawing/toast.ts';
import { services } from '#page/services.ts';
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { newest } from '#ui/newest.ts';
import { onLetterIssued } from '../certify/certification.ts';
import { $ } from '../dom.ts';
import { letterProfile } from '../owner.ts';

const SHOWN = 10;
const reads = newest();

export async function loadLetterRecent(): Promise<void> {
  const profile = letterProfile();
  const wanted = reads();
  const documents = profile
    ? await api<DocumentsAnswer>(`/api/documents?profile=${encodeURIComponent(profile)}`).then(
        (answer) => answer.documents ?? [],
        () => [],
      )
    : [];
  if (wanted() && letterProfile() === profile) renderLetterRecent(issuedBy(documents, profile));
}

const issuedBy = (documents: readonly CloudDocument[], profile: string): CloudDocument[] =>
  documents
    .filter(
      ({ categoryCode, projectCode, ownerProfileId }) =>
        categoryCode === 'CA-009' && projectCode?.startsWith('LTR-') && ownerProfileId === profile,
    )
    .sort((one, other) => (other.createdAt ?? '').localeCompare(one.createdAt ?? ''))
    .slice(0, SHOWN);

function renderLetterRecent(records: readonly CloudDocument[]): void {
  $('#letterRecentCount').textContent = records.length > 0 ? `(${records.length})` : '';
  const rows = records.map((record) => {
    const name = record.fileName || record.projectCode || 'Letter.pdf';
    return h(
      'li',
      { 'data-key': record.id },
      h(
        'button',
        { type: 'button', title: `Open ${name} from DOROVarez`, onclick: () => void openRecentLetter(record) },
        icon('i-file-text'),
        h('b', {}, name.replace(/\.pdf$/i, '')),
        h('small', {}, formatDate(record.createdAt, true)),
      ),
    );
  });
  fill($('#letterRecentList'), rows.length > 0 ? rows : h('li', { class: 'quiet' }, 'No letters issued yet.'));
}

async function openRecentLetter(record: CloudDocument): Promise<void> {
  try {
    await services.files?.previewDocument(record);
  } catch {
    toast('DOROVarez could not open this letter right now', 'error');
  }
}

onLetterIssued(() => void loadLetterRecent());
