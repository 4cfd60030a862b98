import { beforeEach, expect, test, vi } from 'vitest';
import markup from '../../pages/bank/index.html?raw';
import { startBank } from './bank.ts';
import { render } from './page.ts';
import { DEMO_MARKETS } from './rules/portfolio-demo.ts';

const MEMBER = 'a'.repeat(32);
const OTHER = 'b'.repeat(32);

/** Opens the page as if it was loaded anew in the same tab. */
async function openExample(person: { owner?: string; anonymous?: string }): Promise<string[]> {
  const words: Record<string, string> = {
    mode: 'demo',
    division: 'holvant',
    types: '[["private","Private"],["business","Business"]]',
    currencies: '["EUR","USD","GBP"]',
    fees: '[]',
    number: '07',
    building: 'Hall',
    owner: '',
    publicSite: '',
    anonymous: '',
    ...person,
  };
  const page = new DOMParser().parseFromString(markup, 'text/html').querySelector('main')!;
  for (const { name, value } of [...page.attributes])
    page.setAttribute(
      name,
      value.replace(/\{\{(\w+)\}\}/, (_, word: string) => words[word]!),
    );
  document.body.replaceChildren(page);
  startBank(page);
  await vi.waitFor(() => expect(page.querySelector('[data-view] h2')).not.toBeNull());
  return [...page.querySelectorAll('.bk-account .balance')].map((balance) => balance.textContent!);
}

beforeEach(() => {
  sessionStorage.clear();
  localStorage.clear();
});

test('a visitor finds their own example again, and nobody else’s is left', async () => {
  const left = [`zunt-bank-demo-holvant-${OTHER}`, `zunt-portfolio-demo-holvant-${OTHER}`];
  for (const key of left) for (const storage of [sessionStorage, localStorage]) storage.setItem(key, '{}');
  localStorage.setItem('zunt-text-size', '1.1');
  expect(await openExample({ anonymous: 'true' })).toEqual(['EUR 12,450.00', 'USD 48,200.00']);
  const kept = Object.keys(sessionStorage).sort();
  const owner = sessionStorage.getItem('zunt-bank-demo-tab-owner');
  expect([kept, Object.keys(localStorage)]).toEqual([[`zunt-bank-demo-holvant-${owner}`, 'zunt-bank-demo-tab-owner'], ['zunt-text-size']]);
  sessionStorage.setItem(kept[0]!, sessionStorage.getItem(kept[0]!)!.replace('1000000', '1000001'));
  expect((await openExample({ anonymous: 'true' }))[0]).toBe('EUR 12,450.01');
});

test('somebody signed in tries an empty bank, and the visitor’s before them goes', async () => {
  sessionStorage.setItem(`zunt-bank-demo-holvant-${MEMBER}`, '{}');
  expect(await openExample({ owner: MEMBER })).toEqual([]);
  expect(document.querySelector('[data-view]')!.textContent).toContain('No account in this building yet.');
  expect(Object.keys(sessionStorage)).toEqual([`zunt-bank-demo-holvant-own-${MEMBER}`]);
});

test('an order sends what stands in its form, also after the page was drawn again', async () => {
  await openExample({ anonymous: 'true' });
  const find = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;
  find('[data-tile="portfolio"]').click();
  await vi.waitFor(() => expect(find('.sec-order')).not.toBeNull());
  const sell = async (quantity: string, security: string) => {
    const row = [...document.querySelectorAll<HTMLElement>('.sec-table tr')].find(({ textContent }) => textContent!.includes(security))!;
    row.click();
    const field = find<HTMLInputElement>('.sec-order [name="qty"]');
    field.value = quantity;
    field.dispatchEvent(new InputEvent('input', { bubbles: true }));
    [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'SELL')!.click();
    await vi.waitFor(() => expect(find('[data-status]').textContent).toContain('executed'));
    expect(field.value).toBe('');
    find('[data-status]').textContent = '';
  };
  // The price moves while somebody is about to write their own: what they have selected stays.
  const price = find<HTMLInputElement>('.sec-order [name="price"]');
  const before = price.value;
  price.select();
  const market = DEMO_MARKETS.find(({ symbol }) => symbol === find<HTMLSelectElement>('.sec-order [name="security"]').value)!;
  const { ask } = market;
  market.ask = '1.23';
  render();
  expect([price.value, price.selectionStart, price.selectionEnd]).toEqual([before, 0, before.length]);
  price.blur();
  render();
  expect(price.value).toBe('1.23');
  market.ask = ask;
  await sell('42.1', 'SOVEREIGN');
  await sell('0.0952', 'SOVEREIGN');
  expect(find('.sec-table').textContent).not.toContain('SOVEREIGN');
});

test('a transfer to a sponsor account begins with the one that was opened last', async () => {
  await openExample({ anonymous: 'true' });
  const find = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;
  find('[data-tile="sponsor"]').click();
  const shown = (name: string) => find<HTMLSelectElement>(`[data-form=funding] [name=${name}]`)?.selectedOptions[0]?.textContent;
  for (const [name, currency, begins = [currency, name]] of [
    ['Lena', 'EUR'],
    ['Tom', 'EUR'],
    // Nothing can be paid in pounds here.
    ['Kim', 'GBP', ['EUR', 'Tom']],
    ['Aiko', 'USD'],
  ] as const) {
    await vi.waitFor(() => expect(find('.bk-bar button')).not.toBeNull());
    find('.bk-bar button').click();
    // Whoever opens the form without a mouse passes nothing by.
    expect(document.activeElement).toBe(find('[data-form=sponsor] [name=type]'));
    Object.assign(find('[data-form=sponsor] [name=name]'), { value: name });
    Object.assign(find('[data-form=sponsor] [name=email]'), { value: `${name}@elsewhere.example` });
    Object.assign(find('[data-form=sponsor] [name=currency]'), { value: currency });
    find('[data-form=sponsor] [name=open]').click();
    await vi.waitFor(() =>
      expect([find('[data-form=sponsor]'), shown('from'), shown('to')]).toEqual([
        null,
        ...begins.map((word) => expect.stringContaining(word)),
      ]),
    );
  }
});
