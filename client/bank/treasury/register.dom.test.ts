import { beforeEach, expect, test, vi } from 'vitest';
import markup from '../../../pages/bank/index.html?raw';
import { startBank } from '../bank.ts';
import { bank } from '../page.ts';
import type { NetworkAccount, TreasuryBook } from '../rules/treasury.ts';

const record = (id: string) =>
  ({
    id,
    revision: '1',
    label: id,
    country: 'AT',
    currency: 'EUR',
    commonAccountId: 't',
    bankName: 'Bank',
    accountHolder: 'Us',
    accountNumber: `AT${id}`,
  }) as NetworkAccount;
const common = { id: 't', number: 'T-1', name: 'Euro', type: 'common' as const, currency: 'EUR', balance: '0.00' };
const book = {
  ...{ accounts: [common], correspondents: [], networkAccounts: ['one', 'two'].map(record), messages: [], journals: [], audit: [] },
  ...{ currencies: ['EUR'], reconciliations: [], trialBalance: [], auditValid: true },
} as TreasuryBook;

const json = (body: object, status = 200): Response =>
  new Response(JSON.stringify(body), { status, headers: { 'Content-Type': 'application/json' } });
/** What the bank has. */
let kept = book;
let isLineDown = false;
let saves: { body: Record<string, string>; answer(response: Response): void }[] = [];

beforeEach(async () => {
  saves = [];
  kept = book;
  const page = new DOMParser().parseFromString(markup.replace(/\{\{(?:types|currencies|fees)\}\}/g, '[]'), 'text/html');
  const main = page.querySelector('main')!;
  main.dataset.mode = 'back';
  document.body.replaceChildren(main);
  vi.stubGlobal(
    'fetch',
    vi.fn((path: string, { body }: RequestInit = {}) => {
      if (isLineDown) return Promise.reject(new TypeError('Failed to fetch'));
      if (path.endsWith('/network-accounts')) return new Promise((answer) => saves.push({ body: JSON.parse(String(body)), answer }));
      return Promise.resolve(json(path.endsWith('/treasury') ? kept : { accounts: [], users: [], items: [] }));
    }),
  );
  startBank(main);
  const open = (tile: string): void => document.querySelector<HTMLElement>(`[data-tile=${tile}]`)!.click();
  open('treasury');
  await vi.waitFor(() => expect(bank.view.textContent).toContain('2 registered external accounts'));
  Object.assign(globalThis, { openTile: open });
});

const formOf = (id: string): HTMLFormElement => bank.view.querySelector(`[data-form="network ${id}"]`)!;
function write(id: string, label: string): void {
  const input = formOf(id).querySelector<HTMLInputElement>('[name=label]')!;
  input.value = label;
  input.dispatchEvent(new InputEvent('input', { bubbles: true }));
}

test('edits outlive a look elsewhere, and are saved one after another, each once', async () => {
  for (const button of [...bank.view.querySelectorAll('button')].filter(({ textContent }) => textContent === 'Edit')) button.click();
  write('one', 'First');
  write('two', 'Second');
  const open = (globalThis as unknown as { openTile(tile: string): void }).openTile;
  open('ledger');
  await vi.waitFor(() => expect(bank.view.textContent).toContain('JOURNAL'));
  open('treasury');
  expect(formOf('one').querySelector<HTMLInputElement>('[name=label]')!.value).toBe('First');
  for (const id of ['one', 'two']) formOf(id).requestSubmit();
  await vi.waitFor(() => expect(saves.map(({ body }) => body.label)).toEqual(['First']));
  saves[0]!.answer(json({ error: 'Not now' }, 500));
  await vi.waitFor(() => expect(saves.map(({ body }) => body.label)).toEqual(['First', 'Second']));
  expect(formOf('one').querySelector('[role=alert]')!.textContent).toBe('Not now');
  formOf('one').requestSubmit();
  saves[1]!.answer(json({ result: { id: 'two' }, book }));
  await vi.waitFor(() => expect(saves).toHaveLength(3));
  expect(saves[2]!.body.requestId).toBe(saves[0]!.body.requestId);
  expect(formOf('two')).toBeNull();
  saves[2]!.answer(json({ result: { id: 'one' }, book }));
  await vi.waitFor(() => expect(formOf('one')).toBeNull());
});

test('a save that arrived without an answer is nobody else’s: whoever has changed more goes on from it, however long the line was down', async () => {
  [...bank.view.querySelectorAll('button')].find(({ textContent }) => textContent === 'Edit')!.click();
  const press = (label: string): void => {
    write('one', label);
    formOf('one').requestSubmit();
  };
  const told = (): Promise<unknown> =>
    vi.waitFor(() => {
      dispatchEvent(new Event('online'));
      expect(formOf('one').querySelector('[role=alert]')).not.toBeNull();
    });
  press('Mine');
  await vi.waitFor(() => expect(saves).toHaveLength(1));
  kept = { ...book, networkAccounts: [{ ...record('one'), ...saves[0]!.body, revision: '2' }, record('two')] };
  isLineDown = true;
  saves[0]!.answer(json({ error: 'No answer' }, 500));
  await told();
  press('Mine, corrected');
  await told();
  isLineDown = false;
  press('Mine, corrected');
  await vi.waitFor(() => expect(saves).toHaveLength(2));
  expect(saves[1]!.body).toMatchObject({ label: 'Mine, corrected', revision: '2' });
  saves[1]!.answer(json({ result: { id: 'one' }, book }));
  await vi.waitFor(() => expect(formOf('one')).toBeNull());
});

test('whom a colleague overtook sees what the colleague saved, and edits that', async () => {
  [...bank.view.querySelectorAll('button')].find(({ textContent }) => textContent === 'Edit')!.click();
  write('one', 'Mine');
  formOf('one').requestSubmit();
  await vi.waitFor(() => expect(saves).toHaveLength(1));
  const saved = { ...record('one'), label: 'Theirs', revision: '2' };
  kept = { ...book, networkAccounts: [saved, record('two')] };
  saves[0]!.answer(json({ error: 'Somebody else saved this account' }, 409));
  await vi.waitFor(() => expect(bank.view.textContent).toContain('Theirs · EUR'));
  [...formOf('one').querySelectorAll('button')].find(({ textContent }) => textContent === 'Cancel')!.click();
  [...bank.view.querySelectorAll('button')].find(({ textContent }) => textContent === 'Edit')!.click();
  expect(formOf('one').querySelector<HTMLInputElement>('[name=label]')!.value).toBe('Theirs');
  formOf('one').requestSubmit();
  await vi.waitFor(() => expect(saves.at(-1)!.body.revision).toBe('2'));
});
