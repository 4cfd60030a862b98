// The signature composer: a living preview in which the signature itself is written, the same words as plain fields below it, and its
// artwork, sizes and colour. It never talks to the server; whoever shows it says how a signature is saved and used.
import './signature.css';
import { restrictedMarkup } from '#page/drawing/restricted-markup.ts';
import { toast } from '#page/drawing/toast.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { showBeside } from '#windows/keyboard/writing-on.ts';
import { readAddress, readImage } from './picture.ts';
import { SIGNATURE_FONT, STANDARD_ARTWORK, signatureHtml } from './rules/block.ts';
import {
  LARGEST_ARTWORK,
  LARGEST_TEXT,
  LONGEST,
  normalizedDraft,
  occupationHtml,
  type SignatureAccount,
  type SignatureDraft,
  SMALLEST_ARTWORK,
  SMALLEST_TEXT,
  STANDARD_ASPECT,
} from './rules/draft.ts';
import type { SignatureComposer, SignatureHost } from './services.ts';
import { blockText, plainText } from './text.ts';

export const normalize = (signature: Partial<SignatureDraft> = {}, account: SignatureAccount = {}): SignatureDraft =>
  normalizedDraft(signature, account, restrictedMarkup);

const tell = (failure: unknown): void => toast(failure instanceof Error ? failure.message : String(failure), 'error');
/** Whoever pastes brings words, not the looks of another page. */
const PLAIN = 'plaintext-only';
/** Older browsers know only text with looks. */
function letWrite(field: HTMLElement): HTMLElement {
  if (field.contentEditable !== 'inherit') return field;
  field.contentEditable = 'true';
  field.addEventListener('beforeinput', pasteWords);
  return field;
}

export function createSignatureComposer(host: SignatureHost): SignatureComposer {
  if (!host.root) throw new Error('Signature composer root is required');
  const dialog = host.root.closest('dialog');
  let account = host.account ?? {};
  let draft = normalize(host.signature, account);
  /** Another mailbox's signature may stand here when an answer comes. */
  let shown = 0;

  const written = (name: string, label: string, contenteditable: string): HTMLElement =>
    letWrite(
      h('div', { class: name, contenteditable, role: 'textbox', 'aria-label': label, spellcheck: 'false', oninput: () => render() }),
    );
  const slider = (name: string, label: string, min: number, max: number, step: number): HTMLInputElement =>
    h('input', { class: name, type: 'range', min, max, step, 'aria-label': label, oninput: () => render() });
  const row = (label: string, field: HTMLInputElement): HTMLElement => h('label', {}, h('span', {}, label), field);
  const rowField = (name: string, maxlength: number, oninput: () => void, type = 'text'): HTMLInputElement =>
    h('input', { class: name, type, maxlength, autocomplete: 'off', oninput });

  // The signature as it looks.
  const name = written('signature-display-name', 'Signature display name', PLAIN);
  const lines = written('signature-text-editor', 'Signature position and roles', 'true');
  const phone = written('signature-phone', 'Mobile or WhatsApp number', PLAIN);
  const email = h('span', { class: 'signature-email' });
  const websites = h('div', { class: 'signature-websites' });
  const artwork = h('img', { class: 'signature-artwork-preview', alt: 'QUORLEN signature artwork' });
  const artworkSize = slider('signature-image-size', 'Artwork size', SMALLEST_ARTWORK, LARGEST_ARTWORK, 2);
  const textSize = slider('signature-font-size', 'Signature text size', SMALLEST_TEXT, LARGEST_TEXT, 0.5);
  const copy = h(
    'div',
    { class: 'signature-copy-content', translate: 'no' },
    name,
    lines,
    h(
      'div',
      { class: 'signature-contacts' },
      h('div', { class: 'signature-contact-line' }, h('span', {}, 'M / WA'), phone),
      h('div', { class: 'signature-contact-line' }, h('span', {}, 'Email'), email),
    ),
    websites,
  );
  copy.style.fontFamily = SIGNATURE_FONT;

  /** Positions beyond those that have a field. */
  let further: readonly string[] = [];
  const positionsInRows = (): string[] => [...rows.positions.map(({ value }) => value.trim()), ...further];

  // The same words as fields.
  const rows = {
    name: rowField('signature-row-name', LONGEST.name, () => {
      name.textContent = rows.name.value;
      render();
    }),
    positions: [1, 2, 3, 4].map(() =>
      rowField('signature-row-position', 150, () => {
        lines.innerHTML = occupationHtml(positionsInRows().join('\n'));
        render();
      }),
    ),
    phone: rowField(
      'signature-row-phone',
      LONGEST.phone,
      () => {
        phone.textContent = rows.phone.value;
        render();
      },
      'tel',
    ),
    email: h('input', { class: 'signature-row-email', readonly: true, title: 'The mailbox’s own address' }),
    websites: [1, 2].map(() => rowField('signature-row-website', LONGEST.website, () => render())),
  };

  // What else there is to choose.
  const label = h('input', {
    class: 'signature-label input',
    maxlength: LONGEST.label,
    required: true,
    'aria-label': 'Signature name',
    placeholder: 'Name',
    autocomplete: 'off',
  });
  const colour = h('input', {
    class: 'signature-text-color',
    type: 'color',
    tabindex: -1,
    'aria-label': 'Signature text color',
    oninput: () => render(),
  });
  const colourButton = h('button', { class: 'button signature-color', type: 'button', onclick: () => openColours(colour) }, 'Color');
  const file = h('input', {
    class: 'signature-image-input',
    type: 'file',
    accept: 'image/png,image/jpeg,image/gif,image/webp',
    hidden: true,
    onchange: () => void takeFile(),
  });
  const source = h(
    'select',
    { class: 'signature-select input', 'aria-label': 'Select signature artwork', onchange: () => void chooseArtwork() },
    h('option', { value: '' }, 'Select'),
    h('option', { value: 'standard' }, 'QUORLEN standard'),
    h('option', { value: 'cloud' }, 'DOROVarez image'),
    h('option', { value: 'upload' }, 'Local image'),
  );
  // Safari opens no chooser for a choice in a list, only for the press of a button.
  const pick = h('button', { class: 'button', type: 'button', hidden: true, onclick: () => file.click() }, 'Choose image');
  const save = h(
    'button',
    { class: 'button signature-save', type: 'button', onclick: () => void persist(false).catch(tell) },
    'Save',
    h('span', { 'aria-hidden': 'true' }, '▼'),
  );
  const use = h(
    'button',
    { class: 'button primary signature-apply', type: 'button', onclick: () => void persist(true).catch(tell) },
    'Use & Close',
  );
  const header = h(
    'header',
    { class: 'bar signature-composer-header' },
    h('h2', {}, 'Signature Composer'),
    h(
      'button',
      { class: 'icon-button signature-close', type: 'button', title: 'Close', 'aria-label': 'Close Signature Composer', onclick: close },
      icon('i-x'),
    ),
  );

  host.root.replaceChildren(
    h(
      'section',
      { class: 'zunt-signature-composer' },
      header,
      h(
        'div',
        { class: 'signature-tools' },
        h('div', { class: 'signature-file-row' }, source, pick, file, label, save),
        h('div', { class: 'signature-action-row' }, colourButton, colour, use),
      ),
      h(
        'div',
        { class: 'signature-stage' },
        h(
          'table',
          { class: 'signature-canvas', role: 'presentation' },
          h('colgroup', {}, h('col', { class: 'signature-artwork-track' }), h('col', { class: 'signature-copy-track' })),
          h(
            'tbody',
            {},
            h(
              'tr',
              {},
              h(
                'td',
                { class: 'signature-artwork-column' },
                h(
                  'button',
                  {
                    class: 'signature-artwork-button',
                    type: 'button',
                    'aria-label': 'Select signature artwork',
                    onclick: () => file.click(),
                  },
                  artwork,
                ),
                artworkSize,
              ),
              h('td', { class: 'signature-copy-column' }, copy, textSize),
            ),
          ),
        ),
      ),
      h(
        'div',
        { class: 'signature-rows', role: 'group', 'aria-label': 'Signature rows' },
        row('Name', rows.name),
        rows.positions.map((field, index) => row(`Position ${index + 1}`, field)),
        row('M / WA', rows.phone),
        row('Email', rows.email),
        rows.websites.map((field, index) => row(`Website ${index + 1}`, field)),
      ),
    ),
  );
  lines.addEventListener('beforeinput', pasteWords);
  dialog?.addEventListener('click', ({ target }) => target === dialog && close());

  /** The record as the screen holds it. */
  function current(): SignatureDraft {
    return {
      ...draft,
      label: (label.value.trim() || draft.label || 'Standard signature').slice(0, LONGEST.label),
      name: plainText(name).slice(0, LONGEST.name),
      phone: plainText(phone).slice(0, LONGEST.phone),
      textHtml: restrictedMarkup(lines.innerHTML),
      occupation: blockText(lines).slice(0, LONGEST.occupation),
      imageSize: Number(artworkSize.value) || SMALLEST_ARTWORK,
      fontSize: Number(textSize.value) || SMALLEST_TEXT,
      color: colour.value,
      websiteLines: rows.websites.map(({ value }) => value.trim().slice(0, LONGEST.website)),
    };
  }

  function render(): void {
    draft = current();
    artwork.src = draft.image || STANDARD_ARTWORK;
    artwork.style.width = `${draft.imageSize}px`;
    copy.style.color = draft.color;
    copy.style.fontSize = `${draft.fontSize}px`;
    colourButton.style.setProperty('--signature-colour', draft.color);
    syncRows();
    host.preview?.(draft);
  }

  /** The field that somebody types in keeps what they typed, unless it now shows another mailbox's. */
  function syncRows(isOther = false): void {
    const set = (field: HTMLInputElement, value = ''): void => {
      // A field has one line, and would join the words of two.
      const line = value.replace(/\n+/g, ' ');
      if ((isOther || !field.matches(':focus')) && field.value !== line) field.value = line;
    };
    const positions = draft.occupation
      .split('\n')
      .map((line) => line.trim())
      .filter(Boolean);
    set(rows.name, draft.name);
    // A field that is emptied to be written anew leaves the others where they are.
    if (isOther || positionsInRows().filter(Boolean).join('\n') !== positions.join('\n')) {
      further = positions.slice(rows.positions.length);
      for (const [index, field] of rows.positions.entries()) set(field, positions[index]);
    }
    set(rows.phone, draft.phone);
    rows.email.value = draft.email;
    for (const [index, field] of rows.websites.entries()) set(field, draft.websiteLines[index]);
    websites.replaceChildren(...draft.websiteLines.filter(Boolean).map((line) => h('div', {}, line)));
  }

  function load(record: Partial<SignatureDraft> = host.signature ?? {}, whose?: SignatureAccount): void {
    if (whose) {
      account = whose;
      shown++;
    }
    draft = normalize(record, account);
    label.value = draft.label;
    name.textContent = draft.name;
    phone.textContent = draft.phone;
    email.textContent = draft.email;
    lines.innerHTML = draft.textHtml;
    artworkSize.value = String(draft.imageSize);
    textSize.value = String(draft.fontSize);
    colour.value = draft.color;
    for (const [index, field] of rows.websites.entries()) field.value = draft.websiteLines[index] ?? '';
    render();
    if (whose) syncRows(true);
  }

  async function chooseArtwork(): Promise<void> {
    const choice = source.value;
    const asked = shown;
    // The same entry can be chosen again.
    source.value = '';
    pick.hidden = choice !== 'upload';
    if (choice === 'upload') file.click();
    if (choice === 'standard') takeArtwork('', STANDARD_ASPECT);
    if (choice !== 'cloud') return;
    try {
      if (!host.pickCloudImage) throw new Error('DOROVarez is not available here');
      const picked = await host.pickCloudImage();
      const read = picked ? await readAddress(picked) : undefined;
      if (read && asked === shown) takeArtwork(read.dataUrl, read.aspect);
    } catch (failure) {
      tell(failure);
    }
  }

  async function takeFile(): Promise<void> {
    pick.hidden = true;
    const [chosen] = file.files ?? [];
    file.value = '';
    if (!chosen) return;
    const asked = shown;
    try {
      const { dataUrl, aspect } = await readImage(chosen);
      if (asked === shown) takeArtwork(dataUrl, aspect);
    } catch (failure) {
      tell(failure);
    }
  }

  function takeArtwork(image: string, imageAspect: number): void {
    draft = { ...draft, image, imageAspect };
    render();
  }

  function close(): void {
    if (host.close) host.close();
    else dialog?.close();
  }

  async function persist(andApply: boolean): Promise<SignatureDraft> {
    draft = current();
    if (!draft.label || !draft.name || !draft.occupation) throw new Error('Complete the signature name, name and position');
    save.disabled = use.disabled = true;
    try {
      const sent = draft;
      const asked = shown;
      const stored = (await host.save(sent, { apply: andApply })) ?? sent;
      if (asked !== shown) return sent;
      // What was written while the answer was on its way is not in it.
      const isWhole = JSON.stringify(current()) === JSON.stringify(sent);
      if (isWhole) load(stored);
      else if (andApply) return await persist(true);
      if (andApply) {
        await host.apply?.(draft);
        close();
      }
      return draft;
    } finally {
      save.disabled = use.disabled = false;
    }
  }

  load(host.signature);
  return {
    load,
    open(record, whose) {
      if (record || whose) load(record ?? draft, whose);
      if (dialog && !dialog.open) showBeside(dialog);
    },
    close,
    value: current,
    html: () => signatureHtml(current()),
    save: persist,
  };
}

function openColours(field: HTMLInputElement): void {
  if (field.showPicker) field.showPicker();
  else field.click();
}

function pasteWords(event: InputEvent): void {
  if (event.inputType !== 'insertFromPaste' && event.inputType !== 'insertFromDrop') return;
  event.preventDefault();
  const words = event.dataTransfer?.getData('text/plain');
  if (words) document.execCommand('insertText', false, words);
}
