import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { OpenPdf } from '#files/services.ts';
import { TRY_HERE } from '#page/sending/request-ids.ts';
import { h } from '#ui/h.ts';
import markup from '../../../pages/bond/index.html?raw';
import type { BondPageData } from '../rules/bond.ts';
import type { TicketPreview } from '../rules/broker-ticket.ts';

const data = {
  EX_TAB_LABELS: [
    { key: 'overview', label: 'Overview' },
    { key: 'documents', label: 'Documents' },
  ],
  EX_DOCS: ['terms', 'prospectus'].map((id) => ({ id, label: id, view: `/${id}.pdf`, download: `/${id}.pdf?download=1` })),
  EX_BOND: { series: 'Green Bond', couponRate: 0.05, coupons: 10, couponsPerYear: 2 },
  EX_NEWS_META: [],
  EX_CHART_SYMBOLS: [],
} satisfies BondPageData;

const PARTS = `
  <div id="exTabs"><button class="ex-tab active" data-tab="overview"></button><button class="ex-tab" data-tab="documents"></button></div><button id="exTabsMore"></button>
  <div id="exCenter"></div><div id="exStockNewsList"></div><input id="exRiskSearch"><input id="exYieldAmount" value="100"><i id="exYieldSemi"></i><i id="exYieldAnnual"></i><i id="exYieldTotal"></i>
  <input id="exPosterToggle" type="checkbox"><i id="exNewsGrid"></i><i id="exNewsPoster"></i><p id="exTradeError"></p><button data-action="buy" data-security="ONE"></button><button data-action="sell" data-security="TWO"></button>
  <button class="ex-doc-item" data-doc="terms"></button><button class="ex-doc-item" data-doc="prospectus"></button><a id="exDocOpen"></a><a id="exDocDownload"></a>
  <button id="exDocPrev"></button><button id="exDocNext"></button><input id="exDocPageJump" type="number"><span id="exDocPageLabel"></span><input id="exDocEndless" type="checkbox">
  <input id="exDocFind"><button id="exDocFindBtn"></button><p id="exDocFindStatus"></p><div id="exDocCanvasWrap" style="height:600px;overflow:auto"></div>`;

const $ = <Found extends HTMLElement = HTMLInputElement>(selector: string): Found => document.querySelector<Found>(selector)!;
const text = (selector: string): string => $(selector).textContent!.trim();
const until = (selector: string, words: string) => vi.waitFor(() => expect(text(selector)).toBe(words));

/** Pages 2 and 7 mention a lien. */
const pdf = (width: number): OpenPdf => ({
  pages: 9,
  page: async (number) => ({
    width,
    height: width,
    layText: async () => {},
    words: async () => (number === 2 || number === 7 ? 'A first Lien on it' : 'Nothing'),
    async draw(canvas, scale) {
      canvas.width = Math.round(width * scale);
      canvas.height = canvas.width;
    },
  }),
});
let openings: Record<string, () => Promise<OpenPdf>>;
let answers: Record<string, () => Promise<Response>>;
const json = (body: object, status = 200) => Promise.resolve(Response.json(body, { status }));
const preview = (symbol: string, account: string): TicketPreview => ({
  isin: '',
  symbol,
  shortName: symbol,
  account,
  quotedIn: '',
  currency: 'USD',
  nominal: '',
  securitiesAccount: account,
});

beforeAll(async () => {
  const page = new DOMParser().parseFromString(markup, 'text/html');
  document.body.innerHTML = PARTS;
  document.body.append(
    page.querySelector('.ex-search')!,
    page.querySelector('#exTicketDialog')!,
    h('script', { type: 'application/json', id: 'pageData' }, JSON.stringify(data)),
  );
  vi.spyOn(globalThis, 'fetch').mockImplementation((address) => {
    const path = String(address instanceof Request ? address.url : address).replace(/^.*\/xchg\/me\//, '');
    return answers[path]?.() ?? json({ articles: [], degraded: true });
  });
  answers = {};
  const { startBondPage } = await import('./page.ts');
  startBondPage((source) => openings[source as string]!());
});
beforeEach(() => {
  openings = { '/terms.pdf': async () => pdf(612), '/prospectus.pdf': async () => pdf(300) };
});

test('the amount that a browser puts back for whoever comes back to the page is what the bond pays on', () => {
  const before = text('#exYieldTotal');
  $('#exYieldAmount').value = '20000';
  dispatchEvent(new PageTransitionEvent('pageshow'));
  expect([before, text('#exYieldTotal')]).toEqual(['$25', '$5,000']);
});

test('the document asked for last is the one that shows', async () => {
  let late = (_: OpenPdf): void => {};
  openings['/terms.pdf'] = () =>
    new Promise((resolve) => {
      late = resolve;
    });
  $('[data-tab="documents"]').click();
  $('[data-doc="prospectus"]').click();
  await until('#exDocPageLabel', 'Page 1 of 9');
  late(pdf(612));
  await new Promise(requestAnimationFrame);
  expect($<HTMLCanvasElement>('#exDocCanvasWrap canvas').width).toBe(600);
  $('[data-doc="terms"]').click();
  openings['/terms.pdf'] = async () => pdf(612);
  $('[data-doc="terms"]').click();
  await vi.waitFor(() => expect($<HTMLCanvasElement>('#exDocCanvasWrap canvas')?.width).toBe(760));
});

test('a search ends the endless scroll and steps from match to match', async () => {
  $('#exDocEndless').click();
  await until('#exDocPageLabel', 'Endless scroll — 9 pages');
  $('#exDocFind').value = ' lien ';
  $('#exDocFindBtn').click();
  await until('#exDocFindStatus', 'Match 1 of 2 (page 2) — press Enter to step through');
  expect($('#exDocEndless').checked).toBe(false);
  for (const [words, page] of [
    ['Match 2 of 2 (page 7)', '7'],
    ['Match 1 of 2 (page 2)', '2'],
  ] as const) {
    $('#exDocFind').dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
    await until('#exDocFindStatus', words);
    await vi.waitFor(() => expect($('#exDocCanvasWrap canvas').dataset.page).toBe(page));
  }
  $('#exDocFind').value = 'debt';
  for (const typed of [new Event('input'), new KeyboardEvent('keydown', { key: 'Enter' })]) $('#exDocFind').dispatchEvent(typed);
  await until('#exDocFindStatus', 'No matches for "debt"');
  $('#exDocPageJump').value = '99';
  $('#exDocPageJump').dispatchEvent(new Event('change'));
  await until('#exDocPageLabel', 'Page 9 of 9');
});

test('a ticket shows the security pressed last, and its account once there is one', async () => {
  let late = (_: Response): void => {};
  answers['tickets/preview?security=ONE'] = () =>
    new Promise((resolve) => {
      late = resolve;
    });
  let account = '';
  answers['tickets/preview?security=TWO'] = () => json(preview('TWO', account));
  const isBusy = () => $('[data-security="ONE"]').ariaBusy;
  $('[data-security="ONE"]').click();
  await vi.waitFor(() => expect(isBusy()).toBe('true'));
  $('[data-security="TWO"]').click();
  expect(isBusy()).toBe(null);
  await vi.waitFor(() => expect($('[data-ticket-name]').value).toBe('TWO'));
  late(Response.json(preview('ONE', 'S-1')));
  await new Promise((resolve) => setTimeout(resolve));
  expect([$('[data-ticket-side]').value, $('[data-ticket-name]').value]).toEqual(['SELL', 'TWO']);
  expect([$('[data-ticket-account]').value, $('#exTicketSubmit').hidden]).toEqual(['No securities account yet', true]);
  answers.securities = () => {
    account = 'S-7';
    return json({}, 201);
  };
  $('#exTicketActivate').click();
  await vi.waitFor(() => expect($('[data-ticket-account]').value).toBe('S-7'));

  $('#exTicketQty').value = '3';
  // The first answer is lost.
  answers.tickets = () => {
    answers.tickets = () => json({ ticket: { no: 'T-9' } }, 201);
    return Promise.reject(new TypeError());
  };
  // Until the next ticket is there, the one on screen is sent, and the next one says of which order it speaks.
  answers['tickets/preview?security=ONE'] = () =>
    new Promise((resolve) => {
      late = resolve;
    });
  $('[data-security="ONE"]').click();
  $('#exTicketSubmit').click();
  await until('#exTicketMessage', 'Order ticket T-9 sent to the broker.');
  expect($('#exTicketQty').value).toBe('');
  const sent = vi.mocked(fetch).mock.calls.filter(([path]) => String(path).endsWith('/tickets'));
  expect(JSON.parse(String(sent[0]![1]!.body))).toEqual({ symbol: 'TWO', side: 'sell', qty: '3', price: '' });
  const keys = sent.map(([, options]) => new Headers(options!.headers).get('Idempotency-Key'));
  expect(keys[0]).toBeTruthy();
  expect(keys[1]).toBe(keys[0]);
  late(Response.json(preview('ONE', 'S-7')));
  await until('#exTicketMessage', 'SELL 3 TWO: Order ticket T-9 sent to the broker.');
  $('[data-security="TWO"]').click();
  await vi.waitFor(() => expect($('[data-ticket-name]').value).toBe('TWO'));
  $('#exTicketQty').value = '5';
  $('#exTicketSubmit').click();
  // Typed in its place, the next one is not its last figures.
  $('#exTicketQty').focus();
  $('#exTicketQty').click();
  document.execCommand('insertText', false, '6');
  expect($('#exTicketQty').value).toBe('6');
  await until('#exTicketMessage', 'SELL 5 TWO: Order ticket T-9 sent to the broker.');

  // Every answer is lost, and the account tells that it arrived.
  $('#exTicketQty').value = '4';
  answers.tickets = () => Promise.reject(new TypeError());
  answers['/marketplace/api/xchg/me'] = () => {
    const [, options] = vi.mocked(fetch).mock.calls.findLast(([path]) => String(path).endsWith('/tickets'))!;
    return json({ answered: { [new Headers(options!.headers).get('Idempotency-Key')!]: { no: 'T-10' } } });
  };
  const hurry = setInterval(() => dispatchEvent(new Event('online')), 20);
  $('#exTicketSubmit').click();
  await until('#exTicketMessage', 'Your order to sell 4 TWO reached the broker as ticket T-10.');
  clearInterval(hurry);
  expect($('#exTicketQty').value).toBe('');
  // Whoever orders more reads it at the press, which sends nothing.
  $('#exTicketQty').value = '5';
  $('#exTicketSubmit').click();
  await until(
    '#exTicketMessage',
    'Your order to sell 4 TWO reached the broker as ticket T-10. What stands here now was not sent: press again to send it as well.',
  );
  expect($('#exTicketQty').value).toBe('5');

  // The line is gone for longer, and the page tells once it is back, also when the dialog was closed.
  const heard = answers['/marketplace/api/xchg/me']!;
  answers['/marketplace/api/xchg/me'] = () => Promise.reject(new TypeError());
  const isBack = setInterval(() => dispatchEvent(new Event('online')), 20);
  $('#exTicketSubmit').click();
  await until('#exTicketMessage', TRY_HERE);
  clearInterval(isBack);
  $('#exTicketClose').click();
  answers['/marketplace/api/xchg/me'] = heard;
  dispatchEvent(new Event('online'));
  await until('#exTradeError', 'Your order to sell 5 TWO reached the broker as ticket T-10.');
  expect($('#exTicketQty').value).toBe('');

  // Whoever has no mailbox reads why they can't trade.
  answers['tickets/preview?security=ONE'] = () => json({ error: 'Only a registered user trades here.' }, 403);
  $('[data-security="ONE"]').click();
  await until('#exTicketMessage', 'Only a registered user trades here.');
  expect([$('#exTicketSubmit').hidden, $('#exTicketActivate').hidden]).toEqual([true, true]);
});
