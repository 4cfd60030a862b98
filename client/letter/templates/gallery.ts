// The letterheads of the mailbox as small sheets of paper: to begin a letter on one, and to look after them.
import { api } from '#page/asking/api.ts';
import { requestIds, sendOnce, sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { mayRetry, waitOrOnline } from '#page/waiting/retry.ts';
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { IconName } from '#ui/icon-names.ts';
import { bringDialogToFront, openFloatingWindow } from '#windows/floating/window-stack.ts';
import { $ } from '../dom.ts';
import { letterToGoOnWith } from '../kept/kept-letters.ts';
import { currentLetterMailbox, requireLetterMailbox } from '../mailbox.ts';
import { letterProfile } from '../owner.ts';
import { UNNAMED } from '../rules/document-name.ts';
import { LETTER_TEMPLATE_ACCEPT, type LetterTemplate, type LetterTemplateAnswer, LONGEST_TEMPLATE_NAME } from '../rules/templates.ts';
import { state } from '../state.ts';
import { recordLetterEvent } from '../status.ts';
import { loadManagedLetterTemplates, showLetterhead } from './letterhead.ts';
import { pdfTemplatePayload } from './template-file.ts';
import { letterTemplateThumbnail } from './thumbnails.ts';

/** What a press on a letterhead does. The workspace says it, which itself opens the gallery. */
let choose: (id: string) => unknown = () => {};
export function onLetterheadChosen(chosen: typeof choose): void {
  choose = chosen;
}

const tell = (message: string): void => {
  $('#letterGalleryTemplateStatus').textContent = message;
};

export async function showLetterGallery(): Promise<void> {
  const dialog = $('#letterGalleryDialog');
  openFloatingWindow(dialog);
  bringDialogToFront(dialog);
  tell('');
  offerToGoOn();
  renderLetterGalleryGrid();
  await readLetterheads();
}

const READ_AGAIN_MS = 5000;

/** What the line has lost comes by itself while the gallery stands there. */
async function readLetterheads(): Promise<void> {
  try {
    if (!(await loadManagedLetterTemplates({ applyActive: false }))) return;
    tell('');
    renderLetterGalleryGrid();
  } catch (failure) {
    tell((failure as Error).message);
    if (!mayRetry(failure)) return;
    await waitOrOnline(READ_AGAIN_MS);
    if ($('#letterGalleryDialog').open) await readLetterheads();
  }
}

/** Whoever only closed a letter finds it here. */
function offerToGoOn(): void {
  const letter = letterToGoOnWith(letterProfile(), new Set());
  const button = $('#letterGalleryGoOn');
  button.hidden = !letter;
  button.textContent = letter ? `Go on with “${letter.draft.documentName || UNNAMED}”` : '';
}

function renderLetterGalleryGrid(): void {
  fill($('#letterGalleryGrid'), state.managedLetterTemplates.map(letterTemplateRow), letterTemplateAddTile());
}

/** By letterhead and version; empty where there is none. */
const previews = new Map<string, string>();

/** The sheet of a letterhead: its first page, as soon as that is drawn. */
function sheetOf(template: LetterTemplate): HTMLElement {
  const key = `${template.id}:${template.version ?? 0}`;
  const preview = previews.get(key);
  if (preview === undefined && template.hasPdf)
    void letterTemplateThumbnail(template).then((picture) => {
      previews.set(key, picture ?? '');
      renderLetterGalleryGrid();
    });
  const marks = [1, 2, 3].map(() => h('i', {}));
  const look = template.hasPdf && preview === '' ? ' preview-unavailable' : '';
  return h(
    'span',
    { class: `letter-template-sheet${look}`, style: preview ? `background-image: url(${JSON.stringify(preview)})` : null },
    ...(preview || look ? [] : marks),
  );
}

/** What is dropped beside the button that exchanges a letterhead's file takes no letterhead's place. */
const ADDS_DROPPED = { 'data-drop-for': 'letterGalleryTemplateUpload' };

function letterTemplateRow(template: LetterTemplate): HTMLElement {
  const { id, name, version, pageCount, hasPdf } = template;
  const isDefault = currentLetterMailbox()?.defaultLetterTemplateId === id;
  const rename = (event: Event): void => {
    const field = event.currentTarget as HTMLInputElement;
    void renameLetterTemplate(id, field.value);
  };
  const defaultButton = letterTemplateIconButton('i-check', isDefault ? 'Default template' : 'Set as default', () =>
    setDefaultLetterTemplate(id),
  );
  defaultButton.disabled = isDefault;
  defaultButton.classList.toggle('active', isDefault);
  const remove = letterTemplateIconButton('i-trash-2', 'Delete template', () => deleteLetterTemplate(id));
  remove.classList.add('letter-template-delete');
  return h(
    'div',
    {
      class: `letter-template-row${id === state.activeLetterTemplateId ? ' active' : ''}`,
      'data-key': id,
      'data-template-row': id,
      ...ADDS_DROPPED,
      role: 'button',
      tabindex: '0',
      'aria-label': `Write on ${name}`,
      onclick: (event) => (event.target as Element).closest('input, .letter-template-icons') || choose(id),
      onkeydown: (event) => {
        if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
        event.preventDefault();
        choose(id);
      },
    },
    sheetOf(template),
    h('input', {
      class: 'letter-template-name',
      value: name,
      maxlength: LONGEST_TEMPLATE_NAME,
      'aria-label': 'Template name',
      title: name,
      autocomplete: 'off',
      spellcheck: 'false',
      onchange: rename,
      onkeydown: (event) => event.key === 'Enter' && (event.currentTarget as HTMLElement).blur(),
    }),
    h('span', { class: 'letter-template-meta' }, hasPdf ? `${pageCount || 1} page · v${version || 1}` : 'Built-in template'),
    h('span', { class: 'letter-template-icons', ...ADDS_DROPPED }, defaultButton, exchangeChoice(id), remove),
  );
}

function letterTemplateIconButton(symbol: IconName, label: string, action: () => unknown): HTMLButtonElement {
  return h(
    'button',
    { class: 'icon-button', type: 'button', 'aria-label': label, title: label, onclick: () => void action() },
    icon(symbol),
  );
}

function exchangeChoice(id: string): HTMLElement {
  const taken = (event: Event): void => {
    const chooser = event.currentTarget as HTMLInputElement;
    const file = chooser.files?.[0];
    if (file) void exchangeLetterTemplate(id, file);
    chooser.value = '';
  };
  return h(
    'label',
    { class: 'icon-button', title: 'Exchange file' },
    icon('i-refresh-cw'),
    h('input', { class: 'visually-hidden', type: 'file', accept: LETTER_TEMPLATE_ACCEPT, 'aria-label': 'Exchange file', onchange: taken }),
  );
}

const letterTemplateAddTile = (): HTMLElement =>
  h(
    'button',
    {
      class: 'letter-template-add-tile',
      'data-key': 'add',
      type: 'button',
      'aria-label': 'Add a new template',
      onclick: () => $('#letterGalleryTemplateUpload').click(),
    },
    icon('i-plus'),
    h('span', {}, 'Add template'),
  );

const requests = requestIds();

/** Sends a change of the letterheads. Its answer is nothing to a mailbox that the person has left meanwhile. */
async function send(path: string, method: string, body: Record<string, unknown>): Promise<LetterTemplate | undefined> {
  const profile = letterProfile();
  const sent = { profile, ...body };
  const answer = await sendOnce(requests, [path, sent], (requestId) =>
    api<LetterTemplateAnswer>(path, { method, body: JSON.stringify({ ...sent, requestId }) }),
  );
  return letterProfile() === profile ? answer.template : undefined;
}

/** Does one thing to the letterheads; what it could not do stands in the gallery's line. */
async function change(work: () => Promise<unknown>): Promise<void> {
  try {
    await work();
  } catch (failure) {
    tell((failure as Error).message);
  }
  renderLetterGalleryGrid();
}

const listed = (id: string): LetterTemplate | undefined => state.managedLetterTemplates.find((template) => template.id === id);
const replace = (changed: LetterTemplate): void => {
  state.managedLetterTemplates = state.managedLetterTemplates.map((template) => (template.id === changed.id ? changed : template));
};
const address = (id: string): string => `/api/letter-templates/${encodeURIComponent(id)}`;

export async function addLetterTemplate(file: File | undefined): Promise<void> {
  if (!file || !requireLetterMailbox('upload a PDF template')) return;
  await change(async () => {
    tell('Uploading the PDF template...');
    const template = await send('/api/letter-templates', 'POST', { ...(await pdfTemplatePayload(file)) });
    if (!template) return;
    await loadManagedLetterTemplates({ applyActive: false });
    tell(`"${template.name}" uploaded. Choose it above to start writing.`);
  });
}

async function exchangeLetterTemplate(id: string, file: File): Promise<void> {
  if (!requireLetterMailbox('exchange a PDF template')) return;
  await change(async () => {
    tell('Securing the replacement PDF...');
    const { name: _, ...payload } = await pdfTemplatePayload(file);
    const template = await send(address(id), 'PUT', payload);
    if (!template) return;
    recordLetterEvent(`Template PDF exchanged: ${file.name}`);
    replace(template);
    tell(`${file.name} saved to "${template.name}".`);
  });
}

async function renameLetterTemplate(id: string, typed: string): Promise<void> {
  const name = typed.trim();
  const before = listed(id);
  if (!before || !name || name === before.name || !requireLetterMailbox('rename a PDF template')) return;
  await change(async () => {
    const template = await send(address(id), 'PUT', { name });
    if (!template) return;
    recordLetterEvent(`Template renamed: ${before.name} to ${template.name}`);
    replace(template);
  });
}

async function setDefaultLetterTemplate(id: string): Promise<void> {
  const mailbox = currentLetterMailbox();
  const template = listed(id);
  if (!mailbox || !template) return;
  await change(async () => {
    const path = `/api/mailboxes/${encodeURIComponent(mailbox.id)}/default-letter-template`;
    const body = JSON.stringify({ defaultLetterTemplateId: id });
    const answer = await sendUntilHeard(() =>
      api<{ defaultLetterTemplateId?: string }>(path, { method: 'PUT', body, signal: soonHeard() }),
    );
    mailbox.defaultLetterTemplateId = answer.defaultLetterTemplateId ?? '';
    recordLetterEvent(`Default template set: ${template.name}`);
    tell(`${template.name} is now the default for new letters.`);
  });
  // The button sleeps from now on.
  const row = document.querySelector<HTMLElement>(`[data-template-row="${CSS.escape(id)}"]`);
  if (row?.contains(document.activeElement)) row.focus({ preventScroll: true });
}

async function deleteLetterTemplate(id: string): Promise<void> {
  const template = listed(id);
  const mailbox = template && requireLetterMailbox('delete a PDF template');
  if (!mailbox || !confirm(`Delete "${template.name}"? This cannot be undone.`)) return;
  await change(async () => {
    const path = `${address(id)}?profile=${encodeURIComponent(mailbox.id)}`;
    await sendUntilHeard(() => api(path, { method: 'DELETE', signal: soonHeard() })).catch((failure: { status?: number }) => {
      // The answer was lost, or another window was first.
      if (failure.status !== 404) throw failure;
    });
    if (mailbox.defaultLetterTemplateId === id) mailbox.defaultLetterTemplateId = '';
    if (letterProfile() !== mailbox.id) return;
    recordLetterEvent(`Template deleted: ${template.name}`);
    state.managedLetterTemplates = state.managedLetterTemplates.filter((one) => one !== template);
    if (state.activeLetterTemplateId === id) {
      state.activeLetterTemplateId = mailbox.defaultLetterTemplateId ?? '';
      await showLetterhead();
    }
    tell(`${template.name} deleted.`);
  });
}
