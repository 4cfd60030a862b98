import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import markup from '../../../pages/bank/index.html?raw';
import { startBank } from '../bank.ts';
import { bank, render } from '../page.ts';
import type { BankAccount, BankCard, BankView, CreditLine } from '../rules/records.ts';

const NUMBER = '9410 7508 3096 4471';
const account = { id: 'one', number: '07-1', type: 'private', currency: 'EUR', status: 'active', balance: '1.00', holderName: 'Anna' };
const card = (id: number) =>
  ({ id: `card-${id}`, accountId: 'one', kind: 'black', last4: '4471', name: 'Anna', state: 'active', blocked: '' }) as BankCard;
const credit = { id: 'c', no: '26-1', cardId: 'card-0', status: 'active', currency: 'EUR', limit: '2,000.00', collateral: { text: '' } };
const running = { ...credit, drawnMinor: 100_000, rate: 95_000, unbookedMicro: 0, plan: [], spendings: [] } as unknown as CreditLine;

async function show(view: Partial<BankView>): Promise<void> {
  const all: BankView = { accounts: [account as BankAccount], statements: {}, ...view };
  vi.stubGlobal(
    'fetch',
    vi.fn(async (path: string) => {
      const body = path.endsWith('/details') ? { number: NUMBER, validThru: '11/29', cvv: '508' } : all;
      return new Response(JSON.stringify(body), { headers: { 'Content-Type': 'application/json' } });
    }),
  );
  startBank(document.querySelector('main')!);
  await vi.waitFor(() => expect(bank.view.querySelector('.bk-account')).not.toBeNull());
}

beforeEach(() => {
  const page = new DOMParser().parseFromString(markup.replace(/\{\{(?:types|currencies|fees)\}\}/g, '[]'), 'text/html');
  document.body.replaceChildren(page.querySelector('main')!);
});
afterEach(() => {
  vi.useRealTimers();
});

test('a card tells its number for 30 seconds, then it is nowhere on the page', async () => {
  await show({ cards: [card(0)] });
  const face = bank.view.querySelector<HTMLElement>('.card-face')!;
  expect(face.title).toBe('Show the card data of Black metal card ending 4471');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  face.click();
  await vi.waitFor(() => expect(face.textContent).toContain(NUMBER));
  // What comes meanwhile turns nothing.
  render();
  vi.advanceTimersByTime(29_000);
  expect([face.isConnected, face.dataset.turned]).toEqual([true, '']);
  vi.advanceTimersByTime(1000);
  expect(face.dataset.turned).toBeUndefined();
  vi.advanceTimersByTime(700);
  expect(document.documentElement.outerHTML).not.toContain(NUMBER);
});

test('large letters leave a card’s limits the whole row below it', async () => {
  await show({ cards: [card(0)] });
  bank.view.style.width = '830px';
  const place = (part: string): DOMRect => bank.view.querySelector(part)!.getBoundingClientRect();
  const isBeside = (): boolean => place('.more').left >= place('.card-face').right;
  expect(isBeside()).toBe(true);
  document.documentElement.style.fontSize = '150%';
  expect(isBeside()).toBe(false);
  document.documentElement.style.fontSize = '';
});

test('with ten cards nobody can order another, whose form closes', async () => {
  await show({ cards: [card(0)] });
  const orders = (): HTMLElement | null => bank.view.querySelector('[name=order]');
  [...bank.view.querySelectorAll('button')].find(({ textContent }) => textContent === '+ Order card')!.click();
  expect(orders()).not.toBeNull();
  bank.data = { ...bank.data!, cards: Array.from({ length: 10 }, (_, id) => card(id)) };
  render();
  expect([orders(), bank.view.querySelector('.cards')!.textContent!.startsWith('CARDS10 cards')]).toEqual([null, true]);
});

test('the interest runs from the bank’s answer on, however often the page is drawn', async () => {
  await show({ cards: [card(0)], credits: [running] });
  vi.useFakeTimers({ toFake: ['Date'], now: bank.dataAt + 86_400_000 });
  render();
  expect(bank.view.querySelector('[data-interest-of]')!.textContent).toBe('EUR 0.260274');
});

test('what was collected into one of one’s own accounts leads the next there, what went to somebody else does not', async () => {
  const second = { ...account, id: 'two', number: '07-2' } as BankAccount;
  await show({ accounts: [account as BankAccount, second] });
  const sent: Record<string, string>[] = [];
  const answered = window.fetch;
  vi.stubGlobal('fetch', (path: string, asked: RequestInit = {}) => {
    if (asked.method === 'POST') sent.push(JSON.parse(String(asked.body)));
    return answered(path, asked);
  });
  document.querySelector<HTMLElement>('[data-tile=money]')!.click();
  const form = await vi.waitFor(() => {
    const found = document.querySelector<HTMLFormElement>('[data-form=collecting]');
    expect(found).not.toBeNull();
    return found!;
  });
  const field = (name: string): HTMLInputElement => form.elements.namedItem(name) as HTMLInputElement;
  for (const [typed, to, next] of [
    ['07-1', '071', '07-1'],
    ['07 2', '072', '07-2'],
    [' Otto@zunt.example', 'otto@zunt.example', '07-2'],
  ] as const) {
    for (const [name, value] of Object.entries({ card: NUMBER, code: '123456', amount: '5', to: typed })) field(name).value = value;
    form.requestSubmit();
    await vi.waitFor(() => expect([field('amount').value, field('to').value]).toEqual(['', next]));
    expect(sent.at(-1)).toMatchObject({ card: NUMBER.replaceAll(' ', ''), amount: '5.00', to });
  }
});
