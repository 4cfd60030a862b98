import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { TYPED_IN_LISTINGS, type TypedInListings } from '#exchange/rules/listing-records.ts';
import { wireAll } from '#page/add-to-page.ts';
import { sayAtField } from '#page/forms/say-at-field.ts';
import { typedWords } from '#page/forms/typed-words.ts';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { companyAudit } from './books/audits.ts';
import { answers, companyWith, held, hold, type Sent, sent } from './company.fixture.ts';
import type { CompanyBooks } from './rules/books.ts';
import type { CompanyPayroll, PayrollEmployee } from './rules/payroll.ts';
import { type CompanyDocument, type CompanyRecord, RESOLUTION } from './rules/records.ts';
import { toggleViewing } from './section.ts';
import { companyEmployees } from './staff/employees.ts';

document.body.innerHTML = mainPage();
services.contacts = { leaveContactList() {} } as typeof services.contacts;
await import('./install.ts');
wireAll(() => {});
const dialog = $('#contactIncubatorDialog');
dialog.show();

const open = () => services.company!.openCompanyPanel();
const button = (name: string) =>
  [...document.querySelectorAll<HTMLButtonElement>('#contactCompanyPanel button')].find(
    (one) => one.checkVisibility() && one.textContent.trim() === name,
  )!;
const press = (name: string) => userEvent.click(button(name));
const field = <Found extends HTMLInputElement | HTMLSelectElement = HTMLInputElement>(label: string, place = 0) =>
  [...document.querySelectorAll<Found>(`[aria-label="${label}"], [name="${label}"]`)].filter((one) => one.checkVisibility())[place]!;
const toasts = () => [...document.querySelectorAll('.toast')].map(({ textContent }) => textContent);
const written = (): Sent[] => sent.filter(({ method }) => method !== 'GET');

beforeEach(async () => {
  sent.length = 0;
  Object.assign(answers, { refusedWith: 400, lostAt: undefined, contracts: undefined });
  $('#toastRegion').replaceChildren();
  answers.register = { companies: [companyWith({ id: crypto.randomUUID() })] };
  answers.years = { 2025: 1, 2026: 2 };
  await open();
  await vi.waitFor(() => expect(document.querySelector('.journal-line')).not.toBeNull());
});

test('late answers leave a journal entry, its added lines and the caret as they are', async () => {
  const late = [hold('/marketplace/api/corporate'), hold('/payroll')];
  const reading = open();
  await press('Line');
  const text = document.querySelector<HTMLInputElement>('.journal-form [placeholder="Description"]')!;
  await userEvent.type(text, 'Notary');
  text.setSelectionRange(2, 2);
  answers.register.companies![0]!.data.domicile = 'DE';
  for (const answer of late) answer();
  await reading;
  await vi.waitFor(() => expect(sent.filter(({ path }) => path.endsWith('/payroll')).length).toBeGreaterThan(1));
  await vi.waitFor(() => expect(held()).toBe(0));
  expect([text.value, document.activeElement, text.selectionStart, document.querySelectorAll('.journal-line').length]).toEqual([
    'Notary',
    text,
    2,
    3,
  ]);
});

test('an entry that does not balance is sent and stays; one that was posted leaves an empty form', async () => {
  await userEvent.type(field('Debit'), '100');
  await userEvent.type(field('Credit', 1), '99.99');
  expect(document.querySelector('.journal-sum')!.textContent).toBe('Debits 100.00 · credits 99.99 · not balanced');
  answers.refusal = 'The entry does not balance.';
  await press('Post');
  await vi.waitFor(() => expect(toasts()).toEqual(['The entry does not balance.']));
  expect(field('Debit').value).toBe('100');
  await userEvent.selectOptions(field<HTMLSelectElement>('Year'), '2025');
  await vi.waitFor(() => expect(document.querySelector('.kyc-step:has(.journal) .company-note')!.textContent).toContain('1 entry'));
  await press('Post');
  await vi.waitFor(() => expect(field('Debit').value).toBe(''));
  const [first, second] = written();
  expect(first!.body.lines).toEqual([
    { account: '', debit: '100', credit: '' },
    { account: '', debit: '', credit: '99.99' },
  ]);
  expect(second!.body.requestId).toBe(first!.body.requestId);
});

test('what another window or device books is read anew, for the year that is shown here, and so is what a conflict tells of', async () => {
  await userEvent.selectOptions(field<HTMLSelectElement>('Year'), '2025');
  await vi.waitFor(() => expect(sent.at(-1)!.path).toMatch(/\/books$/));
  const note = () => document.querySelector('.kyc-step:has(.journal) .company-note')!.textContent;
  await vi.waitFor(() => expect(note()).toContain('1 entry'));
  answers.years[2025] = 7;
  const other = new BroadcastChannel('zunt-windows');
  other.postMessage({ type: 'record-saved', record: `company/${answers.register.companies![0]!.id}` });
  await vi.waitFor(() => expect(note()).toContain('7 entries'));
  other.close();

  answers.years[2025] = 8;
  answers.refusal = 'Reversed already';
  answers.refusedWith = 409;
  await press('Post');
  await vi.waitFor(() => expect(note()).toContain('8 entries'));

  // On another device.
  answers.years[2025] = 9;
  dispatchEvent(new Event('focus'));
  await vi.waitFor(() => expect(note()).toContain('9 entries'));
});

test('of two years asked for one after the other the last one is shown', async () => {
  const answer = hold('/books');
  await userEvent.selectOptions(field<HTMLSelectElement>('Year'), '2025');
  await userEvent.selectOptions(field<HTMLSelectElement>('Year'), '2026');
  await userEvent.selectOptions(field<HTMLSelectElement>('Year'), '2025');
  answer();
  await vi.waitFor(() => expect(document.querySelector('.kyc-step:has(.journal) .company-note')!.textContent).toContain('1 entry'));
  expect(field<HTMLSelectElement>('Year').value).toBe('2025');
});

test.each([
  [false, false],
  [false, true],
  [true, false],
  [true, true],
])(
  'a year stays that is chosen as an entry is posted, before (%s) or after, though its read (%s) be answered first',
  async (isChosenFirst, isReadFirst) => {
    const note = () => document.querySelector('.kyc-step:has(.journal) .company-note')!.textContent;
    await userEvent.fill(field('Date'), '2026-12-23');
    const [posted, read] = [hold('/entries'), hold('/books')];
    const choose = () => userEvent.selectOptions(field<HTMLSelectElement>('Year'), '2025');
    if (isChosenFirst) await choose();
    await press('Post');
    if (!isChosenFirst) await choose();
    for (const answer of isReadFirst ? [read, posted] : [posted, read]) {
      answer();
      await vi.waitFor(() => expect(held()).toBeLessThan(2));
    }
    await vi.waitFor(() => expect([held(), toasts()]).toEqual([0, ['Posted']]));
    await vi.waitFor(() => expect(note()).toContain('1 entry'));
    expect(field<HTMLSelectElement>('Year').value).toBe('2025');
  },
);

test.each([
  ['/debt', 'Prepare the issue', ['amount', 'coupon'], 'Issue prepared'],
  ['/futures', 'Define the contract', ['commodity', 'reference'], 'Contract defined'],
])('what %s has made without an answer is not written over by the next one', async (path, button, [first, second], done) => {
  const [company] = answers.register.companies!;
  Object.assign(answers, { lostAt: path, contracts: [], listings: [] });
  window.dispatchEvent(new Event('focus'));
  await open();
  const write = async (text: string) => {
    await userEvent.fill(field(first!), text);
    await userEvent.fill(field(second!), '4');
    await press(button);
  };
  const ids = () => written().map(({ body }) => body.requestId);
  // What is refused was not made: it goes again as the same.
  Object.assign(answers, { refusal: 'No', refusedWith: 400 });
  await write('1000');
  await vi.waitFor(() => expect(toasts()).toEqual(['No']));
  await press(button);
  // Nor is the same one another that somebody writes again, since they hear nothing.
  await userEvent.fill(field(first!), '1000');
  const hurry = setInterval(() => dispatchEvent(new Event('online')), 20);
  const listed = {
    id: 'made',
    updatedAt: '1',
    status: 'draft',
    statusLabel: 'Draft',
    data: {},
    history: [],
    documents: [],
    debtOf: company!.id,
  };
  answers.listings = [listed];
  answers.contracts = [{ id: 'made', root: 'M', commodity: '1000', status: 'draft', series: [] }];
  await vi.waitFor(() => expect(toasts()).toContain(done));
  clearInterval(hurry);
  expect([new Set(ids()).size, field(first!).value]).toEqual([1, '']);
  answers.lostAt = undefined;
  await write('500');
  await vi.waitFor(() => expect(new Set(ids()).size).toBe(2));
});

test('a board meeting whose answer is lost is held once, and the next one on the same is another', async () => {
  const [company] = answers.register.companies!;
  company!.formation = { zone: 'Pier' } as CompanyRecord['formation'];
  await open();
  answers.lostAt = '/board/meetings';
  const hurry = setInterval(() => dispatchEvent(new Event('online')), 20);
  const ids = () => new Set(written().map(({ body }) => body.requestId)).size;
  const agenda = field('Agenda');
  await userEvent.fill(agenda, 'Open a shop');
  await press('Hold the meeting');
  await vi.waitFor(() => expect(toasts()).toHaveLength(1));
  // Something else has changed since.
  company!.updatedAt = 'later';
  await open();
  company!.meetings = [{ id: 'one', agenda: 'Open a shop', outcome: 'carried', at: '2026-12-24', votes: [], documentId: '' }];
  await press('Hold the meeting');
  await vi.waitFor(() => expect(toasts()).toContain('Minutes written'));
  clearInterval(hurry);
  expect([ids(), agenda.value]).toEqual([1, '']);
  answers.lostAt = undefined;
  for (const toast of document.querySelectorAll('.toast')) toast.remove();
  await userEvent.fill(agenda, 'Open a shop');
  await press('Hold the meeting');
  await vi.waitFor(() => expect(toasts()).toEqual(['Minutes written']));
  expect([ids(), agenda.value]).toEqual([2, '']);
});

test('a save keeps what was typed since, and shows a new shareholder once', async () => {
  await press('Shareholder');
  await userEvent.keyboard('Marta');
  await userEvent.fill(field('holderShares', 1), '5');
  await userEvent.fill(field('issuer'), 'Harbour');
  const answer = hold('/marketplace/api/corporate/');
  await press('Save');
  await vi.waitFor(() => expect(written()).toHaveLength(1));
  await userEvent.fill(field('issuer'), 'Harbour Tea');
  await userEvent.fill(field('city'), 'Graz');
  await userEvent.click(field('holderEmail', 1));
  await userEvent.keyboard('marta@');
  answer();
  await vi.waitFor(() => expect(toasts()).toEqual(['Saved']));
  // Her row stands among the saved ones now, and whoever writes in it goes on there.
  await userEvent.keyboard('x.example');
  expect([field('holderEmail', 1).value, document.activeElement]).toEqual(['marta@x.example', field('holderEmail', 1)]);
  expect([field('issuer').value, field('city').value]).toEqual(['Harbour Tea', 'Graz']);
  expect([...document.querySelectorAll<HTMLInputElement>('[name=holderName]')].map(({ value }) => value)).toEqual(['Anna', 'Marta']);
  await press('Save');
  await vi.waitFor(() => expect(written()).toHaveLength(2));
  expect(written()[1]!.body.changes).toEqual([
    { path: ['data', 'issuer'], from: 'Harbour', to: 'Harbour Tea' },
    { path: ['data', 'city'], from: 'Vienna', to: 'Graz' },
    { path: ['holders', expect.any(String), 'email'], from: '', to: 'marta@x.example' },
  ]);
});

test('each company keeps what was typed there; a converted one sends no locked fields', async () => {
  const [one, other] = [
    companyWith({ id: 'one', splits: [{ from: '1', to: '2', nominalBefore: '2', nominalAfter: '1', at: '' }] }),
    companyWith({ id: 'other' }),
  ];
  answers.register = { companies: [one, other] };
  await open();
  await userEvent.selectOptions($('#companyChoice'), 'one');
  await userEvent.fill(field('city'), 'Linz');
  await userEvent.selectOptions($('#companyChoice'), 'other');
  expect(field('city').value).toBe('Vienna');
  await userEvent.selectOptions($('#companyChoice'), 'one');
  expect(field('city').value).toBe('Linz');
  await press('Save');
  await vi.waitFor(() => expect(written()).toHaveLength(1));
  expect(written()[0]).toMatchObject({ method: 'PUT', body: { changes: [{ path: ['data', 'city'], from: 'Vienna', to: 'Linz' }] } });
});

test.each([
  ['opens for whoever waits for it', false],
  ['is not put under the hands of whoever writes on', true],
])('a new company that is begun while another one is on its way has a form of its own, which %s', async (_, writesOn) => {
  const [there] = answers.register.companies!;
  const begin = $('#companyNew') as HTMLButtonElement;
  await press('New company');
  await userEvent.fill(field('issuer'), 'Harbour');
  const answer = hold('/marketplace/api/corporate');
  await press('Save');
  await vi.waitFor(() => expect(written()).toHaveLength(1));
  await userEvent.selectOptions($('#companyChoice'), there!.id);
  await press('New company');
  await vi.waitFor(() => expect(begin.disabled).toBe(true));
  if (writesOn) await userEvent.fill(field('issuer'), 'Pier');
  answer();
  await vi.waitFor(() => expect(begin.disabled).toBe(false));
  expect([($('#companyChoice') as HTMLSelectElement).value, field('issuer').value]).toEqual(writesOn ? [there!.id, 'Pier'] : ['new', '']);
});

test('a file of 10 MB goes up, and one byte more is not sent', async () => {
  const most = 10 * 1024 * 1024;
  const choice = [...document.querySelectorAll<HTMLInputElement>('[type=file]')].findLast((one) => one.checkVisibility())!;
  const send = async (size: number) => {
    const files = new DataTransfer();
    files.items.add(new File([new Uint8Array(size)], 'a.pdf'));
    choice.files = files.files;
    await userEvent.click(choice.parentElement!.querySelector('button')!);
  };
  await send(most + 1);
  expect([toasts(), written()]).toEqual([['A file may be at most 10 MB'], []]);
  await send(most);
  await vi.waitFor(() => expect(toasts()).toContain('Uploaded'));
  expect(written()[0]!.body.contentBase64).toHaveLength(Math.ceil(most / 3) * 4);
});

test('a stored code stands in its field, also when another one comes while somebody writes', async () => {
  const [company] = answers.register.companies!;
  company!.wkn = 'A0LNTN';
  await open();
  await userEvent.type(field('ISIN'), 'AT');
  company!.commonCode = '123456789';
  await open();
  expect(['ISIN', 'CUSIP', 'Common Code', 'WKN'].map((label) => field(label).value)).toEqual(['AT', '', '123456789', 'A0LNTN']);
});

test('who is not registered sees why there is nothing', async () => {
  answers.register = { companies: [], registered: false };
  await open();
  expect($('#companyState').textContent).toBe('Register first: companies are kept by registered users.');
  expect([$('#companyNew').hidden, $('#companyFormNew').hidden, $('#companyBody').querySelector(':not([hidden])')]).toEqual([
    true,
    true,
    null,
  ]);
});

const NOTARISED = ['Data', 'Holders', 'Conversion', 'Register', 'Resolution', 'Law firm'].map((label, at) => ({ label, done: at < 5 }));

test.each<[button: string, path: string, some?: Partial<CompanyRecord>]>([
  ['Write the formation documents', '/formation/documents', { formation: { zone: 'Zone', name: 'Lantern' } }],
  ['Convert', '/split'],
  ['Sent', '/lawfirm/sent', { steps: NOTARISED }],
  ['Open the account', '/account'],
  ['Post', '/entries'],
  ['Run the payroll', '/runs'],
])('“%s” is for the company as it stands on the screen, and does nothing where that is refused', async (name, path, some) => {
  Object.assign(answers.register.companies![0]!, some);
  answers.years = { 2026: 0 };
  dispatchEvent(new Event('focus'));
  await press('Payroll');
  await vi.waitFor(() => expect([held(), button(name)?.disabled]).toEqual([0, false]));
  document.querySelector<HTMLInputElement>('.company-part .tick input')!.checked = true;
  await userEvent.fill(field('city'), 'Graz');
  answers.refusal = 'No such city';
  await press(name);
  await vi.waitFor(() => expect(toasts()).toEqual(['No such city']));
  expect(written().map(({ method }) => method)).toEqual(['PUT']);
  await press(name);
  await vi.waitFor(() => expect(written().map((one) => one.method)).toEqual(['PUT', 'PUT', 'POST']));
  expect(written()[2]!.path).toContain(path);
});

test('a step that is pressed during a save waits for it, and sends nothing again', async () => {
  await press('Shareholder');
  await userEvent.keyboard('Marta');
  const answer = hold('/marketplace/api/corporate/');
  await press('Save');
  await press('Convert');
  answer();
  await vi.waitFor(() => expect(written().map(({ method }) => method)).toEqual(['PUT', 'POST']));
});

test('a contract goes to counsel as it is written, and stays where that is refused', async () => {
  answers.contracts = [{ id: 'oil', root: 'LOI', commodity: 'Lamp oil', size: '25', reference: '80', status: 'draft', series: [] }];
  dispatchEvent(new Event('focus'));
  await vi.waitFor(() => expect(button('Change')).toBeDefined());
  await press('Change');
  expect(document.activeElement).toHaveProperty('name', 'commodity');
  await userEvent.fill(field('reference'), '800');
  answers.refusal = 'At most 500';
  await press('Send to counsel');
  await vi.waitFor(() => expect(toasts()).toEqual(['At most 500']));
  await userEvent.fill(field('reference'), '500');
  await press('Send to counsel');
  const sentOn = () => written().map(({ path, body }) => [path.split('/').at(-1), body.reference]);
  await vi.waitFor(() =>
    expect(sentOn()).toEqual([
      ['oil', '800'],
      ['oil', '500'],
      ['submit', undefined],
    ]),
  );
});

test('what is written to change a contract stands there again after the address book was closed, until it is given up', async () => {
  const { companies } = answers.register;
  answers.contracts = [{ id: 'oil', root: 'LOI', commodity: 'Lamp oil', status: 'draft', series: [] }];
  dispatchEvent(new Event('focus'));
  const change = async () => {
    await vi.waitFor(() => expect(button('Change')).toBeDefined());
    await press('Change');
  };
  await change();
  await userEvent.fill(field('quality'), 'Clear');
  dispatchEvent(new Event('pagehide'));
  answers.register.companies = [companyWith({ id: 'other' })];
  await open();
  answers.register.companies = companies;
  await open();
  await change();
  await vi.waitFor(() => expect(field('quality').value).toBe('Clear'));
  await press('Cancel');
  await change();
  await new Promise((takenUp) => setTimeout(takenUp));
  expect(field('quality').value).toBe('');
});

test('once the law firm has the papers, the data is the register’s alone', async () => {
  await userEvent.fill(field('city'), 'Graz');
  await press('Shareholder');
  await userEvent.keyboard('Marta');
  answers.register.companies![0]!.lawfirm = { receivedAt: '2026-12-01T10:00:00Z', receivedBy: 'Reviewer' };
  await open();
  expect([
    field('city').value,
    field('city').disabled,
    field('holderName').disabled,
    document.querySelectorAll('.company-holder').length,
  ]).toEqual(['Vienna', true, true, 1]);
  expect([button('Shareholder'), document.querySelector<HTMLElement>('.company-form [type=submit]')!.hidden]).toEqual([undefined, true]);
});

test('the last day of an employment follows the date on a page that stays open over night, unless somebody chose one', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 23, 23, 59, 30) });
  const { node, show } = companyEmployees();
  const employees = ['Elena', 'Jonas'].map((name) => ({ id: name, name, end: '', contract: '' }) as PayrollEmployee);
  show(companyWith({}), {
    currency: 'EUR',
    today: '2026-12-23',
    contractTypes: [],
    employees,
  } as Partial<CompanyPayroll> as CompanyPayroll);
  const days = [...node.querySelectorAll<HTMLInputElement>('.company-last input')];
  days[1]!.value = '2026-12-31';
  vi.advanceTimersByTime(60_000);
  vi.useRealTimers();
  expect(days.map(({ value }) => value)).toEqual(['2026-12-24', '2026-12-31']);
});

test('a listing’s document opens and closes by one button, which keeps the keyboard and leaves the listing’s steps as they are', async () => {
  const papers = [{ key: 'terms', title: 'Terms', href: 'about:blank' }];
  answers.listings = [{ id: 'one', updatedAt: '1', status: 'draft', statusLabel: 'Draft', data: {}, history: [], documents: papers }];
  answers.register = { companies: [companyWith({ id: crypto.randomUUID(), listing: { id: 'one' } as CompanyRecord['listing'] })] };
  await open();
  await vi.waitFor(() => expect(button('View')).toBeDefined());
  expect(document.querySelector('.company-listing a')!.getAttribute('href')).toBe('/exchange/market?tab=list&listing=one');
  const [view, send] = [button('View'), button('Send to counsel')];
  await press('View');
  expect([view.textContent, document.activeElement === view, button('Send to counsel') === send]).toEqual(['Close', true, true]);
  await press('Close');
  expect([view.textContent, document.querySelector('.company-listing iframe')]).toEqual(['View', null]);

  // What was written in its sheet at the exchange goes to counsel with it.
  const typed = typedWords<TypedInListings>(TYPED_IN_LISTINGS);
  const lamps = { one: { fields: { name: 'Lamps' }, note: '' } };
  const meanwhile = { two: { fields: { name: 'Chairs' }, note: '' } };
  typed.keep(lamps);
  const save = hold('/xchg/listings/one');
  await press('Send to counsel');
  typed.keep({ ...lamps, ...meanwhile });
  save();
  await vi.waitFor(() => expect(toasts()).toEqual(['With counsel']));
  const [saved, submitted] = written();
  expect([saved!.body, submitted!.path.split('/').at(-1), typed.get()]).toEqual([{ data: { name: 'Lamps' } }, 'submit', meanwhile]);
});

test('papers that came back go with a reference of their own', async () => {
  const [company] = answers.register.companies!;
  company!.steps = NOTARISED;
  await open();
  await userEvent.fill(field('Courier reference'), 'DX 1');
  for (const lawfirm of [{ sentAt: '2026-12-01', reference: 'DX 1' }, { returnedAt: '2026-12-02' }]) {
    company!.lawfirm = lawfirm;
    await open();
  }
  expect(field('Courier reference').value).toBe('');
});

test('the owner reads the whole reason why a valuation was rejected', async () => {
  const note = 'The statement names another carrying value than the one that was entered. '.repeat(4);
  const valuations = [{ id: 'one', stage: 'rejected', asOf: '2026-12-01', carryingValue: '5.00', note }];
  const bond = { id: 'bond', issuer: 'Pier', instrumentId: 'AT1', currency: 'EUR', valuations } as CompanyRecord['assets'][number];
  answers.register.companies![0]!.assets = [bond];
  await open();
  const fold = [...document.querySelectorAll('summary')].find(({ textContent }) => textContent === 'Valuations · 1')!;
  await userEvent.click(fold);
  const { scrollWidth, clientWidth } = fold.parentElement!.querySelector('.company-document > span')!;
  expect(scrollWidth).toBe(clientWidth);
});

test('a reviewer who closes the address book finds their note there again, until it was sent', async () => {
  const company = companyWith({ id: 'sent', lawfirm: { sentAt: '2026-12-01' } });
  const shows = async (...review: CompanyRecord[]) => {
    answers.register.review = review;
    await open();
  };
  await shows(company);
  await userEvent.fill(field('What is wrong'), 'The seal is missing');
  dispatchEvent(new Event('pagehide'));
  await shows();
  await shows(company);
  await vi.waitFor(() => expect(field('What is wrong').value).toBe('The seal is missing'));
  await press('Send back');
  await vi.waitFor(() => expect(field('What is wrong').value).toBe(''));
  expect(toasts()).toEqual(['Sent back']);
});

test('whoever has companies to review gets to them past all sections of their own', async () => {
  const way = () => button('For the law firm');
  expect(way()).toBeUndefined();
  const resolution = { kind: RESOLUTION, name: 'resolution.pdf', uploadedAt: '2026-12-01' };
  const documents = ['second', ''].map((supersededBy) => ({ ...resolution, id: supersededBy || 'first', supersededBy }));
  answers.register.review = [
    companyWith({ id: 'received', lawfirm: { sentAt: '2026-12-01', receivedAt: '2026-12-02' } }),
    companyWith({ id: 'sent', lawfirm: { sentAt: '2026-12-01' }, documents: documents as CompanyDocument[] }),
  ];
  await open();
  // What was replaced is not read for what holds now.
  expect(document.querySelectorAll('.company-review .company-document')).toHaveLength(1);
  await userEvent.click(way());
  expect(document.activeElement).toHaveProperty('textContent', 'View');
  const [list, body] = ['.company-review', '#companyBody'].map((one) => document.querySelector(one)!.getBoundingClientRect());
  expect(list!.top).toBeLessThan(body!.bottom);
});

test('the report of an audit opens at the button that was pressed', async () => {
  const { node, show } = companyAudit();
  const audit = { id: 'one', at: '', by: '', opinion: '', summary: 'In order', checks: [], text: 'The whole report' };
  await toggleViewing('audit:one');
  show(companyWith({}), { audits: [audit] } as Partial<CompanyBooks> as CompanyBooks);
  await toggleViewing('audit:one');
  expect(node.querySelector('header + *')!.textContent).toBe('The whole report');
});

test('words at an amount that was refused leave the fields beside it as they were', () => {
  const places = () => ['Account', 'Debit', 'Credit'].map((name) => field(name).getBoundingClientRect().toJSON());
  const before = places();
  const takeBack = sayAtField(field('Debit'), 'Write the amount with a point, such as 1250.00');
  expect(places()).toEqual(before);
  takeBack();
});
