// What goes with a security's data sheet, each by a button of its own: its papers, its icon, and the contracts that are written for it.
import type { ListingRecord } from '#exchange/rules/listing-records.ts';
import { fileBase64, fileList } from '#page/files/file-data.ts';
import { h } from '#ui/h.ts';
import { api } from '../api.ts';
import { LISTINGS, reading } from '../page.ts';
import { day, note, sayMeanwhile } from '../parts.ts';
import { projectFile } from '../project-file.ts';

/** What every part of the box needs to send something of it. */
export interface Work {
  tab: string;
  record: ListingRecord | undefined;
  line: HTMLElement;
  isOpen: boolean;
  isAdmin: boolean;
  /** Before something is added: so there is a record to which it belongs. */
  save(): Promise<void>;
  send(path: string, body: object, method?: string): Promise<unknown>;
  /** A button of this record, whose box is drawn anew with it. */
  press(label: string, look: string, work: () => Promise<unknown>, isDone?: () => boolean): HTMLButtonElement;
}

const LARGEST_PDF = 15 * 1024 * 1024;
const LARGEST_ICON = 2 * 1024 * 1024;
const GROUPS = [
  ['company', 'Company documents'],
  ['security', 'Security documents'],
] as const;

/** By tab and group, what was chosen and has not gone: it stays chosen, though the box is drawn anew. */
const unsent = new Map<string, Map<string, readonly File[]>>();

/** A file field that keeps what was chosen until `sent` says that it has gone. */
function unsentFile(tab: string, group: string, input: HTMLInputElement): { sent(left?: readonly File[]): void } {
  const left = unsent.get(tab) ?? new Map<string, readonly File[]>();
  unsent.set(tab, left);
  input.files = fileList(left.get(group) ?? []);
  input.addEventListener('change', () => left.set(group, [...(input.files ?? [])]));
  return { sent: (rest = []) => void left.set(group, rest) };
}

/** What was chosen would not go with the sheet. */
export function requireFilesSent(tab: string): void {
  const waits = [...(unsent.get(tab) ?? [])].filter(([, files]) => files.length > 0).map(([group]) => group);
  if (waits.some((group) => group !== 'product')) throw new Error('Upload the chosen files first');
  if (waits.length > 0) throw new Error('Write the contract first: the product document goes with it');
}

export const forgetFiles = (tab: string): void => void unsent.delete(tab);

export function documents({ tab, record, isOpen, isAdmin, line, save, send, press }: Work): HTMLElement {
  const upload = (group: string, title: string): HTMLElement => {
    const input = h('input', { type: 'file', accept: 'application/pdf', multiple: true, 'aria-label': title });
    const kept = unsentFile(tab, group, input);
    const button = press(`Upload ${title.toLowerCase()}`, '', async () => {
      const files = [...(input.files ?? [])];
      if (files.length === 0) throw new Error('Choose at least one PDF');
      if (files.some(({ size }) => size > LARGEST_PDF)) throw new Error('At most 15 MB per PDF');
      sayMeanwhile(line, 'Sending…');
      const read = await Promise.all(files.map(fileBase64)).catch(() => {
        throw new Error('The file could not be read');
      });
      await save();
      for (const [place, file] of files.entries()) {
        await send('files', { group, name: file.name, contentBase64: read[place] });
        kept.sent(files.slice(place + 1));
      }
    });
    return h('div', { class: 'xr-actions' }, input, button);
  };
  return h(
    'section',
    { class: 'xr-step' },
    h('h3', {}, 'Registration documents'),
    GROUPS.map(([group, title]) =>
      h(
        'div',
        { class: 'xr-files' },
        h('strong', {}, title),
        (record?.files ?? [])
          .filter((file) => file.group === group)
          .map(({ id, name, href }) =>
            h(
              'span',
              {},
              h('a', { class: 'button', href, target: '_blank' }, name),
              isOpen &&
                isAdmin &&
                press('Remove', '', async () => {
                  await save();
                  await send(`files/${encodeURIComponent(id)}`, {}, 'DELETE');
                }),
            ),
          ),
        isOpen && upload(group, title),
      ),
    ),
  );
}

export function currencyIcon({ tab, record, isOpen, save, send, press }: Work): HTMLElement {
  const input = h('input', { type: 'file', accept: 'image/png,image/gif', 'aria-label': 'Currency icon' });
  const kept = unsentFile(tab, 'icon', input);
  return h(
    'section',
    { class: 'xr-step' },
    h('h3', {}, 'Currency icon'),
    record?.icon && h('img', { src: record.icon.href, width: 64, height: 64, alt: 'Currency icon' }),
    isOpen &&
      h(
        'div',
        { class: 'xr-actions' },
        input,
        press('Upload PNG / GIF', '', async () => {
          const [file] = input.files ?? [];
          if (!file) throw new Error('Choose a PNG or GIF');
          if (file.size > LARGEST_ICON) throw new Error('At most 2 MB for the icon');
          const contentBase64 = await fileBase64(file);
          await save();
          await send('icon', { contentBase64 });
          kept.sent();
        }),
      ),
  );
}

/** Opens and closes a text; it is read when it is opened first. */
function reader(read: () => Promise<string>, known = ''): HTMLElement {
  const text = h('pre', { class: 'xr-reader', hidden: !known }, known);
  const press = async (): Promise<void> => {
    text.hidden = !text.hidden;
    button.textContent = text.hidden ? 'Read' : 'Close';
    if (text.hidden || text.textContent) return;
    text.textContent = '…';
    text.textContent = await read().catch((failure: Error) => failure.message);
  };
  const button = h('button', { class: 'button', type: 'button', 'data-reads': '', onclick: () => void press() }, known ? 'Close' : 'Read');
  return h('div', { class: 'xr-step' }, button, text);
}

export function smartContract({ record, isOpen, line, save, send, press }: Work): HTMLElement {
  const { contract, id = '' } = record ?? {};
  const read = async (): Promise<string> => {
    const { terms, code } = await api<{ terms: string; code: string }>(`${LISTINGS}/${encodeURIComponent(id)}/contract`);
    return `${terms}\n\n${code}`;
  };
  return h(
    'section',
    { class: 'xr-step' },
    h('h3', {}, 'Smart contract'),
    note(
      contract
        ? `${contract.by === 'Z.U.N.T' ? 'Drafted by Z.U.N.T' : 'The standard contract'} · ${day(contract.at)} · not deployed`
        : 'Not drafted yet.',
    ),
    isOpen &&
      press(contract ? 'Draft it again' : 'Draft the smart contract', '', async () => {
        sayMeanwhile(line, 'Z.U.N.T is drafting the smart contract…');
        await save();
        await send('contract', {});
      }),
    contract && reader(read),
  );
}

export function delivery({ tab, record, isOpen, line, save, send, press }: Work, example = ''): HTMLElement {
  const { delivery: written, id = '' } = record ?? {};
  const product = h('input', { type: 'file', accept: '.pdf,.docx,.txt,application/pdf,text/plain' });
  const kept = unsentFile(tab, 'product', product);
  const words = written
    ? `${written.by === 'Z.U.N.T' ? 'Completed by Z.U.N.T' : 'The standard template'} · ${day(written.at)}`
    : reading()
      ? "The example's contract"
      : 'Not written yet.';
  const read = async (): Promise<string> => (await api<{ text: string }>(`${LISTINGS}/${encodeURIComponent(id)}/delivery-contract`)).text;
  return h(
    'section',
    { class: 'xr-step' },
    h('h3', {}, 'Programmed delivery contract'),
    note(words),
    isOpen && h('label', { class: 'field' }, h('span', {}, 'Product document · PDF, Word or text'), product),
    isOpen &&
      press(written ? 'Write it again' : 'Write the contract', '', async () => {
        const document = await projectFile(product, false, 'product document');
        sayMeanwhile(line, 'Z.U.N.T is completing the contract…');
        await save();
        await send('delivery-contract', document ? { product: document } : {});
        kept.sent();
      }),
    written ? reader(read) : reading() && example && reader(async () => example, example),
  );
}
