// What a file would bring is shown before any of it is saved.
import './transfer.css';
import { addToPage } from '#page/add-to-page.ts';
import { toast } from '#page/drawing/toast.ts';
import { click } from '#page/wiring.ts';
import { h } from '#ui/h.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { untilHandsRest } from '#windows/keyboard/still-there.ts';
import { loadContacts } from '../address-book.ts';
import { $ } from '../dom.ts';
import { analyzeContactImport, contactImportDisplayName, type ImportAnalysis, importSummary } from '../rules/import-analysis.ts';
import type { ImportInput } from '../rules/import-input.ts';
import { state } from '../state.ts';
import { keepingAwake } from './awake.ts';
import { saveContactsInParts } from './save-in-parts.ts';

const MOST_SHOWN = 20;
/** Photographs take a while to bring along. */
const SOON_MS = 1000;
/** A large file takes a while to read, and whoever writes on a card meanwhile ends their word there. */
const HANDS_REST_MS = 1000;

let contactImportPending: { analysis: ImportAnalysis; profile: string } | undefined;

function renderContactImportReviewList(group: HTMLElement, list: HTMLElement, items: readonly ImportInput[]): void {
  group.hidden = items.length === 0;
  const rest = items.length - MOST_SHOWN;
  const names = items.slice(0, MOST_SHOWN).map(contactImportDisplayName);
  list.replaceChildren(...[...names, ...(rest > 0 ? [`+ ${rest} more`] : [])].map((words) => h('li', {}, words)));
}

export async function openContactImportReview(raw: readonly ImportInput[], isWanted = () => true): Promise<void> {
  const { profile } = state;
  try {
    await loadContacts({ propagate: true });
  } catch {
    // It was told already.
    return;
  }
  const analysis = await keepingAwake(analyzeContactImport(raw, state.contacts));
  await untilHandsRest(HANDS_REST_MS);
  if (state.profile !== profile || !isWanted()) return;
  contactImportPending = { analysis, profile };
  $('#contactImportReviewSummary').textContent = importSummary(analysis, raw.length);
  renderContactImportReviewList($('#contactImportReviewUnsafeGroup'), $('#contactImportReviewUnsafeList'), analysis.unsafe);
  renderContactImportReviewList($('#contactImportReviewInvalidGroup'), $('#contactImportReviewInvalidList'), analysis.invalid);
  renderContactImportReviewList(
    $('#contactImportReviewBatchDuplicatesGroup'),
    $('#contactImportReviewBatchDuplicatesList'),
    analysis.duplicatesInBatch,
  );
  renderContactImportReviewList(
    $('#contactImportReviewDuplicatesGroup'),
    $('#contactImportReviewDuplicatesList'),
    analysis.duplicatesExisting,
  );
  renderContactImportReviewList($('#contactImportReviewCutGroup'), $('#contactImportReviewCutList'), analysis.cut);
  renderContactImportReviewList($('#contactImportReviewNewGroup'), $('#contactImportReviewNewList'), analysis.fresh);
  // What is stored is only changed by who says so for this file.
  $('#contactImportReviewUpdateDuplicates').checked = false;
  $('#contactImportReviewUpdateDuplicates').closest('label')!.hidden = analysis.duplicatesExisting.length === 0;
  $('#contactImportReviewConfirm').disabled = analysis.usable.length === 0;
  openFloatingWindow($('#contactImportReviewDialog'));
}

async function confirmContactImport(): Promise<void> {
  if (!contactImportPending) return;
  const { analysis, profile } = contactImportPending;
  const wanted = $('#contactImportReviewUpdateDuplicates').checked ? analysis.usable : analysis.fresh;
  cancelContactImport();
  if (wanted.length === 0) {
    toast('No contacts were imported', 'error');
    return;
  }
  const longer = setTimeout(() => toast('Importing contacts…'), SOON_MS);
  try {
    const saved = await saveContactsInParts(wanted, profile);
    await loadContacts();
    toast(`${saved} selected ${saved === 1 ? 'contact' : 'contacts'} imported`);
  } catch (failure) {
    await loadContacts();
    toast((failure as Error).message, 'error');
  } finally {
    clearTimeout(longer);
  }
}

function cancelContactImport(): void {
  contactImportPending = undefined;
  $('#contactImportReviewDialog').close();
}

addToPage({
  controls: [
    click('#contactImportReviewConfirm', confirmContactImport),
    click('#contactImportReviewCancel', cancelContactImport),
    click('#contactImportReviewClose', cancelContactImport),
  ],
  mailboxChanged: cancelContactImport,
});
