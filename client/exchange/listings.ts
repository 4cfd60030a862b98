// The listing data bank: the member's own records, those that wait for counsel, and drafting one from its papers.
import { fileBase64 } from '#page/files/file-data.ts';
import { formAsSent } from '#page/forms/sent-form.ts';
import { typedWords } from '#page/forms/typed-words.ts';
import { beginIn } from '#ui/begin-in.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { goOnAt } from '#windows/keyboard/keep-focus.ts';
import { changeListings, loadListings } from './data-bank.ts';
import { $ } from './dom.ts';
import { drawEditor, editorWorks, keepTyped, type Mode } from './listing-editor.ts';
import {
  does,
  fillPane,
  type Head,
  h,
  messageLine,
  onPress,
  say,
  signIn,
  signInPrompt,
  statusChip,
  table,
  unread,
  whileBusy,
} from './parts.ts';
import type { ListingRecord } from './rules/listing-records.ts';
import { day } from './rules/values.ts';
import { config, kindLabel, listen, state } from './state.ts';

const HEADS: Head[] = [['No.'], ['Symbol'], ['Name'], ['Type'], ['Status'], ['Updated'], ['']];
const recordsTable = (records: readonly ListingRecord[], empty: string): HTMLElement =>
  table(
    HEADS,
    records.map(({ id, no, data, kindLabel: kind, status, updatedAt }) => ({
      key: id,
      cells: [
        String(no),
        h('strong', {}, data.symbol || '—'),
        data.name || '—',
        kind,
        statusChip(status),
        day(updatedAt),
        does('open', 'Open', { of: id, title: `Open listing ${no}` }),
      ],
    })),
    empty,
  );

const openRecord = (records: readonly ListingRecord[]): ListingRecord | undefined => records.find(({ id }) => id === state.openListing);

const termSheet = typedWords<string>('term-sheet');
const termSheetField = (): HTMLTextAreaElement | null => $('#xcListings').querySelector('#xcComposer textarea');
const keepTermSheet = (): void => termSheet.keep(termSheetField()?.value || undefined);

/** Its words and its chosen file stay until they have become a record; the words also when the page closes. */
const composer = (): HTMLElement =>
  h(
    'form',
    { id: 'xcComposer', class: 'xc-composer', novalidate: true },
    h(
      'label',
      { class: 'field' },
      'Term sheet · PDF, Word or text',
      h('input', { type: 'file', name: 'file', accept: '.pdf,.docx,.txt,application/pdf,text/plain', 'aria-label': 'Term sheet' }),
    ),
    h('textarea', {
      class: 'input',
      name: 'text',
      'aria-label': 'Term sheet text',
      placeholder: 'Or paste the term sheet',
      maxlength: 60_000,
      rows: 3,
    }),
    h('button', { class: 'button' }, 'Compose with Z.U.N.T'),
    messageLine(),
  );

const editorPlace = (mode: Mode, record: ListingRecord | undefined): HTMLElement | false =>
  !!record &&
  h('section', {
    class: 'xc-editor',
    'data-kept': true,
    dataset: { key: `editor ${record.id}`, mode },
    'aria-label': `Listing ${record.no}`,
  });

let scrolledTo = '';

/** Leads to its row in the list again, which stands above. */
function closeListing(): void {
  const key = `[data-key="open ${state.openListing}"]`;
  const row = () => document.querySelector<HTMLElement>(key);
  goOnAt(row);
  openListing('');
  row()?.scrollIntoView({ block: 'center' });
}
const letBackClose = stepWhileOpen(closeListing);

function renderListings(): void {
  const bank = state.listings;
  const isRead = !!bank && 'mine' in bank;
  document.querySelector<HTMLElement>('[data-tab=review]')!.hidden = !(isRead && bank.role.counsel);
  const pane = $('#xcListings');
  if (!state.isSignedIn) {
    fillPane(pane, signInPrompt());
    fillPane($('#xcReview'), signInPrompt());
    return;
  }
  if (!isRead) {
    const isMembersOnly = bank?.status === 403;
    for (const place of [pane, $('#xcReview')]) {
      fillPane(
        place,
        isMembersOnly ? h('p', { class: 'quiet xc-empty' }, 'Only a registered user lists here.') : unread(bank?.error, loadListings),
      );
    }
    return;
  }
  const kinds = Object.keys(config.listing.templates);
  const own = openRecord(bank.mine);
  const isFirst = !termSheetField();
  fillPane(
    pane,
    h(
      'div',
      { class: 'xc-new', role: 'group', 'aria-label': 'New listing' },
      kinds.map((kind) => does('new', `+ ${kindLabel(kind)}`, { of: kind, look: 'button' })),
    ),
    h('p', { id: 'xcNewMsg', class: 'xc-message', role: 'status', 'data-kept': true }),
    composer(),
    recordsTable(bank.mine, 'No listings yet.'),
    editorPlace('keeper', own),
  );
  if (isFirst) termSheetField()!.value = termSheet.get() ?? '';
  const waiting = openRecord(bank.review);
  fillPane($('#xcReview'), recordsTable(bank.review, 'Nothing to review.'), editorPlace('counsel', waiting));
  for (const record of [own, waiting]) {
    if (record) drawEditor(document.querySelector(`[data-key="editor ${record.id}"]`)!, record, record === own ? 'keeper' : 'counsel');
  }
  letBackClose(!!(own || waiting));
  const isNew = state.openListing !== scrolledTo;
  scrolledTo = state.openListing;
  if (isNew && state.openListing) {
    requestAnimationFrame(() => document.querySelector(`[data-key="editor ${state.openListing}"]`)?.scrollIntoView({ block: 'nearest' }));
  }
}

/** Of a new record that would have opened before somebody who has gone on writing. */
const IN_LIST = 'The new listing is in the list below.';

async function compose(event: SubmitEvent): Promise<void> {
  const form = event.target as HTMLFormElement;
  if (form.id !== 'xcComposer') return;
  event.preventDefault();
  const [file] = form.querySelector<HTMLInputElement>('[name=file]')!.files ?? [];
  const text = form.querySelector('textarea')!.value;
  const message = form.querySelector('.xc-message')!;
  const button = form.querySelector('button')!;
  if (button.disabled) return;
  if (!file && !text.trim()) return say(message, 'Choose the term sheet or paste it.', true);
  const empty = formAsSent(form);
  say(message, 'Z.U.N.T is reading the papers…');
  try {
    const { open } = await whileBusy(button, async () => {
      const papers = file ? { fileName: file.name, contentBase64: await contentOf(file) } : { text };
      return changeListings('/compose', papers);
    });
    empty();
    keepTermSheet();
    say(message, open ? '' : IN_LIST);
  } catch (failure) {
    say(message, (failure as Error).message, true);
  }
}

const contentOf = (file: File): Promise<string> =>
  fileBase64(file).catch(() => {
    throw new Error('The file could not be read');
  });

function openListing(id: string): void {
  state.openListing = id;
  if (!id) scrolledTo = '';
  renderListings();
}

/** Its sheet comes into sight once the data bank is read, also where it is open already. */
export function leadToListing(id: string): void {
  state.openListing = id;
  scrolledTo = '';
}

export function bindListings(): void {
  listen('listings', renderListings);
  listen('signed-out', () => void loadListings());
  for (const pane of [$('#xcListings'), $('#xcReview')]) {
    for (const type of ['input', 'change']) {
      pane.addEventListener(type, ({ target }) => {
        const editor = (target as Element).closest<HTMLElement>('.xc-editor');
        if (editor) keepTyped(editor);
        else if (target === termSheetField()) keepTermSheet();
      });
    }
    onPress(pane, {
      'sign-in': signIn,
      open: openListing,
      close: closeListing,
      ...editorWorks,
      async new(kind, button) {
        say($('#xcListings').querySelector('#xcNewMsg')!);
        try {
          const { open } = await whileBusy(button, () => changeListings('', { kind }));
          if (!open) say($('#xcListings').querySelector('#xcNewMsg')!, IN_LIST);
          else beginIn($('#xcListings').querySelector('.xc-editor'));
        } catch (failure) {
          say($('#xcListings').querySelector('#xcNewMsg')!, (failure as Error).message, true);
        }
      },
    });
  }
  $('#xcListings').addEventListener('submit', (event) => void compose(event));
}
