import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser, cdp, userEvent } from 'vitest/browser';
import { type CorporateState, type RegisterFieldDef, STEP } from '#company/rules/records.ts';
import type { ListingRecord } from '#exchange/rules/listing-records.ts';
import { changeOnce } from './api.ts';
import '#ui/look.css';
import './company-register.css';
import { cardPicker } from './card-picker.ts';
import { whenBack } from './coming-back.ts';
import { lawFirmStep } from './company-steps.ts';
import { field } from './fields.ts';
import { floatWindow } from './floating.ts';
import { showValues, valuesOf } from './form-values.ts';
import { greenLink } from './listings/green-link.ts';
import { contactRow } from './owner-picker.ts';
import { cardRow } from './owner-rows.ts';
import { drawWith, newState, page } from './page.ts';
import { pageRead } from './page-read.ts';
import { readInto } from './papers.ts';
import { act, message } from './parts.ts';
import type { IncubatorCard } from './rules/cards.ts';
import type { RegisterPageConfig } from './rules/page-config.ts';
import { openSheets, sheet, sheets } from './sheets.ts';
import { tabRead } from './tab-reads.ts';

const press = (element: Element | null | undefined): void => (element as HTMLElement).click();
const shownWindows = (): (string | null)[] =>
  [...document.querySelectorAll('.xr-float:not([hidden]) h2')].map(({ textContent }) => textContent);

beforeEach(() => {
  document.body.replaceChildren();
  page.config = { signedIn: true, company: { isic: [], currencies: ['CHF'] } as unknown as CorporateState } as RegisterPageConfig;
  page.state = newState('plc');
});

test.each([
  [1000, '780px', '110px'],
  [500, '476px', '12px'],
])('in a view %i wide a window has its width and place, and there is one at a time', async (width, wide, left) => {
  await browser.viewport(900, 800);
  const kept = floatWindow('Kept', document.createElement('input'), true);
  kept.show();
  // As when a phone is turned with the window open.
  await browser.viewport(width, 800);
  const place = getComputedStyle(kept.element);
  expect([place.width, place.left, place.top]).toEqual([wide, left, '24px']);
  kept.element.querySelector('input')!.value = 'typed';
  floatWindow('Passing', document.createElement('p')).show();
  expect(shownWindows()).toEqual(['Passing']);
  kept.show();
  expect(shownWindows()).toEqual(['Kept']);
  expect(kept.element.querySelector('input')!.value).toBe('typed');
  // What only passes leaves the page.
  expect(document.querySelectorAll('.xr-float')).toHaveLength(1);
});

test('the buttons in a window’s head stay off its paper', async () => {
  const devtools = cdp() as unknown as { send(method: string, values: object): Promise<unknown> };
  const print = act('Print', 'primary', message(), async () => {});
  floatWindow('Certificate', document.createElement('p'), false, 980, print).show();
  dispatchEvent(new Event('beforeprint'));
  await devtools.send('Emulation.setEmulatedMedia', { media: 'print' });
  const printed = [...document.querySelectorAll('.xr-float button')].map((button) => getComputedStyle(button).display);
  await devtools.send('Emulation.setEmulatedMedia', { media: '' });
  dispatchEvent(new Event('afterprint'));
  expect(printed).toEqual(['none', 'none']);
});

const FIELDS: RegisterFieldDef[] = [
  { key: 'issuer', label: 'Name', type: 'text', required: true },
  { key: 'shares', label: 'Shares', type: 'shares' },
  { key: 'currency', label: 'Currency', type: 'currency' },
  { key: 'phone', label: 'Phone', type: 'phone' },
  { key: 'cfi', label: 'CFI', type: 'readonly' },
  { key: 'kind', label: 'Kind', type: 'text', options: ['one', ['two', 'Second']] },
];

test('a form shows numbers and phones in its own way and gives them back as they are kept; what is locked stays out', () => {
  const values = { issuer: 'Acme', shares: '100000', currency: 'CHF', phone: '+43 660 12 34 56', kind: 'two' };
  const drawn = FIELDS.map((definition) =>
    field(definition, values[definition.key as keyof typeof values], { disabled: definition.key === 'issuer', auto: { cfi: 'ESVUFR' } }),
  );
  document.body.append(...drawn);
  const shown = [...document.querySelectorAll<HTMLInputElement>('body [name]')].map(({ name, value }) => `${name} ${value}`);
  expect(shown).toEqual([
    'issuer Acme',
    'shares 100.000',
    'currency CHF',
    'phonePrefix AT',
    'phone 660 12 34 56',
    'cfi ESVUFR',
    'kind two',
  ]);
  expect(valuesOf(document.body, FIELDS)).toEqual({ shares: '100000', currency: 'CHF', phone: '+43 660 12 34 56', kind: 'two' });
});

test('a number that the page has grouped can be corrected digit by digit, also where a keyboard composes them', async () => {
  const label = field(FIELDS[1]!, '1000');
  document.body.append(label);
  const input = label.querySelector('input')!;
  const correct = (...steps: [command: string, words?: string][]): string => {
    input.focus();
    input.setSelectionRange(5, 5);
    for (const [command, words] of steps) document.execCommand(command, false, words);
    input.blur();
    return input.value;
  };
  expect([correct(['insertText', '0']), correct(['delete']), correct(['insertText', '.000'])]).toEqual(['10.000', '1.000', '1.000.000']);
  input.value = '1.000';
  expect(correct(['insertText', ','], ['delete'], ['insertText', '0'])).toBe('10.000');
  input.value = '1.000';
  expect(correct(['insertText', '.'], ['delete'], ['insertText', '0'])).toBe('10.000');

  const devtools = cdp() as unknown as { send(method: string, values: object): Promise<unknown> };
  input.focus();
  input.setSelectionRange(6, 6);
  await devtools.send('Input.imeSetComposition', { text: '5', selectionStart: 1, selectionEnd: 1 });
  const heard = vi.fn(() => input.value);
  document.body.addEventListener('input', heard);
  await devtools.send('Input.insertText', { text: '5' });
  document.body.removeEventListener('input', heard);
  // Totals and drafts are told of the whole number.
  expect(heard).toHaveLastReturnedWith('100005');
  input.blur();
  expect(input.value).toBe('100.005');

  // Some build the whole number anew; whoever writes another one means their own point.
  const rebuild = async (...steps: string[]): Promise<string> => {
    input.value = '1.000';
    input.focus();
    input.select();
    for (const text of steps)
      await devtools.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
    await devtools.send('Input.insertText', { text: steps.at(-1)! });
    const rebuilt = input.value;
    input.blur();
    return `${rebuilt} ${input.value}`;
  };
  expect(await rebuild('1.0000')).toBe('10000 10.000');
  expect(await rebuild('1.00')).toBe('100 100');
  expect(await rebuild('1.000')).toBe('1.000 1.000');
  expect(await rebuild('2', '2.', '2.5')).toBe('2.5 2,5');
});

test.each([390, 700, 1280])('in a view %i wide an owner’s shares are read whole', async (width) => {
  await browser.viewport(width, 800);
  document.body.append(
    contactRow(
      () => [],
      { name: 'Anna Berg', shares: '1000000000' },
      () => {},
    ),
  );
  const shares = document.querySelector('[name=holderShares]')!;
  expect(shares.scrollWidth).toBe(shares.clientWidth);
});

test.each(['Tab', 'Enter'])('whoever types an owner’s name and goes on to the shares by %s has chosen them', async (key) => {
  const anna = { id: 'anna', name: 'Anna Berg', organization: 'Berg', email: '', address: '' } as IncubatorCard;
  document.body.append(
    contactRow(
      () => [anna],
      { shares: '600' },
      () => {},
    ),
  );
  await userEvent.click(document.querySelector('.who')!);
  await userEvent.keyboard(`anna berg{${key}}400`);
  const said = [...document.querySelectorAll('input')].map(({ value }) => value);
  expect(said).toEqual(['Anna Berg', 'anna', '', '', '400']);
  // Firefox would stop there on the way to the shares.
  expect(document.querySelector('.xr-found')!.getAttribute('tabindex')).toBe('-1');
  // Nobody has to go on there.
  const row = cardRow(
    () => [anna],
    { id: '', chosen: { contactId: '', company: false, kept: '', name: 'anna berg' }, shares: '' },
    () => {},
  );
  expect(row.owner()).toMatchObject({ contactId: 'anna' });
  // Of two people of one name nobody is taken unasked.
  const two = contactRow(
    () => [anna, { ...anna, id: 'other' }],
    undefined,
    () => {},
  );
  document.body.replaceChildren(two);
  await userEvent.click(two.querySelector('.who')!);
  await userEvent.keyboard('anna berg{Enter}');
  expect(document.activeElement?.className).toBe('xr-card');
  await userEvent.keyboard('400{Enter}');
  expect([...two.querySelectorAll('input')].map(({ value }) => value)).toEqual(['anna berg', '', '', '', '400']);
});

test('whoever types the name of a card chooses it by Enter, or goes on to the fields with it', async () => {
  const cards = ['Anna Berg', 'Bo'].map((name) => ({ id: name, name, organization: '', email: '', address: '' }) as IncubatorCard);
  const next = document.createElement('input');
  const chosen: string[] = [];
  const picker = cardPicker(cards, 'Cards', ({ id }) => chosen.push(id));
  document.body.append(picker, next);
  await userEvent.click(picker.querySelector('input')!);
  await userEvent.keyboard('anna{Enter}{Tab}');
  expect(document.activeElement).toBe(next);
  await userEvent.clear(picker.querySelector('input')!);
  await userEvent.keyboard('{Enter}bo{Tab}');
  await userEvent.fill(picker.querySelector('input')!, 'anna berg');
  await userEvent.click(next);
  // Whoever comes by later chooses nobody again.
  await userEvent.click(picker.querySelector('input')!);
  await userEvent.keyboard('{Tab}');
  expect(chosen).toEqual(['Anna Berg', 'Bo', 'Anna Berg']);
  // Of two people of one name nobody is taken unasked.
  cards.push({ ...cards[1]!, id: 'Other' });
  await userEvent.fill(picker.querySelector('input')!, 'bo');
  await userEvent.keyboard('{Enter}');
  expect([chosen.length, document.activeElement?.textContent]).toEqual([3, 'Bo—']);
});

test('undo takes back what was corrected in a number, and a number that comes in under somebody can be corrected as well', async () => {
  document.body.append(field(FIELDS[1]!, '1234'));
  const input = document.querySelector('input')!;
  const typed = async (place: number, keys: string): Promise<string> => {
    input.focus();
    input.setSelectionRange(place, place);
    await userEvent.keyboard(keys);
    return input.value;
  };
  expect([await typed(5, '0'), await typed(5, '{Control>}z{/Control}')]).toEqual(['12340', '1234']);
  input.blur();
  expect([await typed(5, '{Backspace}'), await typed(3, '{Control>}z{/Control}')]).toEqual(['123', '1234']);
  input.blur();
  // A point alone takes no digit along.
  expect(await typed(2, '{Backspace},')).toBe('1,234');

  input.value = '';
  input.blur();
  input.focus();
  showValues(document.body, FIELDS, { shares: '5000' });
  expect(await typed(5, '0')).toBe('50000');
  // A 0 that waits for its number gives way to it, wherever the field is pressed.
  input.value = '0';
  await userEvent.click(input, { position: { x: 4, y: 4 } });
  await userEvent.keyboard('1');
  expect(input.value).toBe('1');
});

test('a sheet says what is filled in and what is missing, and one is open at a time', () => {
  const draw = (definition: RegisterFieldDef, value = ''): HTMLElement => field(definition, value);
  document.body.append(
    sheets(
      sheet('Company', draw(FIELDS[0]!), draw(FIELDS[1]!, '100000'), draw(FIELDS[2]!, 'CHF'), draw(FIELDS[5]!, 'two')),
      sheet('Empty', draw(FIELDS[1]!)),
    ),
  );
  const [company, none] = document.querySelectorAll<HTMLElement>('.xr-sheet');
  const says = (tile: HTMLElement | undefined): (string | null | undefined)[] => [
    tile?.querySelector('small')?.textContent,
    tile?.dataset.state,
  ];
  expect([says(company), says(none)]).toEqual([
    ['100.000 · CHF · Second', 'missing'],
    ['—', ''],
  ]);
  press(company);
  const issuer = document.querySelector<HTMLInputElement>('[name=issuer]')!;
  issuer.value = 'A'.repeat(100);
  issuer.dispatchEvent(new Event('input', { bubbles: true }));
  expect(says(company)).toEqual([`${'A'.repeat(60)} · 100.000 · CHF`, 'done']);
  const closed = vi.fn();
  document.body.addEventListener('closed', closed, { capture: true });
  press(none);
  expect([company!.ariaExpanded, none!.ariaExpanded, closed.mock.calls.length]).toEqual(['false', 'true', 1]);
});

test('the open sheet is open again in the next drawing, and its tile has the keyboard, though the browser has translated the page', () => {
  const draw = (): void => document.body.replaceChildren(sheets(sheet('Company'), sheet('Project')));
  draw();
  const project = document.querySelectorAll<HTMLElement>('.xr-sheet')[1]!;
  press(project);
  project.focus();
  project.querySelector('strong')!.textContent = 'Projekt';
  const openAgain = openSheets(document.body);
  draw();
  openAgain();
  expect([...document.querySelectorAll('.xr-sheet')].map(({ ariaExpanded }) => ariaExpanded)).toEqual(['false', 'true']);
  expect(document.activeElement?.textContent).toContain('Project');
});

test('after lost answers the tab shows what was done, and its error goes, though the browser has translated it', async () => {
  let status = 'draft';
  const fetched = vi.spyOn(globalThis, 'fetch').mockImplementation(async (_, options) => {
    if (options?.method !== 'POST') return Response.json({ status });
    status = 'review';
    throw new TypeError('lost');
  });
  const application = tabRead<{ status: string }>('/green');
  application.get();
  await vi.waitFor(() => expect(application.get()).toEqual({ status }));
  const line = message();
  const said: (string | null)[] = [];
  new MutationObserver(() => {
    said.push(line.textContent);
    if (line.firstChild) line.firstChild.nodeValue = 'Der Dienst war nicht zu erreichen.';
  }).observe(line, { childList: true });
  const hurry = setInterval(() => dispatchEvent(new Event('online')), 20);
  press(act('Send', '', line, () => application.change(() => changeOnce('/green/submit', {}))));
  await vi.waitFor(() => expect(said).toEqual([expect.stringContaining('could not be reached'), '']));
  expect(application.get()).toEqual({ status: 'review' });
  clearInterval(hurry);
  fetched.mockRestore();
});

test('a certificate that was linked to a security is said to be', async () => {
  const line = message();
  const record = { id: 'one', data: { greenNumber: 'QCH-2026-000001-HH' } } as unknown as ListingRecord;
  document.body.append(greenLink(record, { line, about: () => '', send: async () => {} }), line);
  press(document.querySelector('button'));
  await expect.poll(() => line.textContent).toBe('The certificate is linked.');
});

test('a document that could not be read is read when it is opened again, and then stays', async () => {
  const reader = document.createElement('pre');
  const fetched = vi
    .spyOn(window, 'fetch')
    .mockResolvedValueOnce(new Response('', { status: 404 }))
    .mockResolvedValue(new Response('Articles'));
  const said = [];
  for (let opened = 0; opened < 3; opened += 1) {
    await readInto(reader, '/articles.txt');
    said.push(reader.textContent);
  }
  expect(said).toEqual(['The document is not available', 'Articles', 'Articles']);
  fetched.mockRestore();
});

test('of two changes at the same time the one that is answered last hides nothing of the other', async () => {
  const kept: Record<string, string> = {};
  const held = new Map<string, () => void>();
  const fetched = vi.spyOn(globalThis, 'fetch').mockImplementation(async (_, options) => {
    const { name } = JSON.parse((options?.body as string) ?? '{}');
    if (name) kept[name] = 'saved';
    // As it was when it was asked.
    const answer = Response.json(kept);
    if (name) await new Promise<void>((resolve) => held.set(name, resolve));
    return answer;
  });
  const list = tabRead<Record<string, string>>('/listings');
  const [first, second] = ['first', 'second'].map((name) => list.change(() => changeOnce('/listings', { name })));
  await vi.waitFor(() => expect(held.size).toBe(2));
  held.get('second')!();
  await second;
  held.get('first')!();
  await first;
  expect(list.get()).toEqual({ first: 'saved', second: 'saved' });
  fetched.mockRestore();
});

test('an address book that is read again while its first answer is late stays the newer one', async () => {
  const answers: ((answer: Response) => void)[] = [];
  const fetched = vi.spyOn(globalThis, 'fetch').mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  const drawn = vi.fn();
  drawWith(drawn);
  const book = pageRead<{ cards: string }>('/contacts');
  book.now();
  book.outdate();
  book.now();
  await vi.waitFor(() => expect(answers.length).toBe(2));
  for (const [turn, cards] of ['newer', 'older'].entries()) {
    answers.pop()!(Response.json({ cards }));
    await vi.waitFor(() => expect(drawn).toHaveBeenCalledTimes(turn + 1));
  }
  expect(book.now().answer).toEqual({ cards: 'newer' });
  fetched.mockRestore();
});

test('whoever comes back after a while waits with a press until the page has caught up, and sends nothing from a step that has changed', async () => {
  let caughtUp = (): void => {};
  whenBack(
    () =>
      new Promise<void>((resolve) => {
        caughtUp = resolve;
      }),
  );
  const send = vi.fn(async () => {});
  const line = message();
  const [kept, changed] = [act('Kept', '', line, send), act('Changed', '', line, send)];
  document.body.append(kept, changed, line);
  const now = Date.now();
  const clock = vi.spyOn(Date, 'now').mockReturnValue(now + 21_000);
  kept.dispatchEvent(new PointerEvent('pointermove', { bubbles: true }));
  press(kept);
  press(changed);
  changed.remove();
  await new Promise((resolve) => setTimeout(resolve));
  expect(send).not.toHaveBeenCalled();
  caughtUp();
  await vi.waitFor(() => expect(line.textContent).toContain('changed on another device'));
  expect(send).toHaveBeenCalledOnce();
  clock.mockRestore();
});

test('papers that are sent again after they came back are another step, though the first answers were lost', async () => {
  const ids: string[] = [];
  let isLost = true;
  const fetched = vi.spyOn(globalThis, 'fetch').mockImplementation(async (_, options) => {
    if (options?.method !== 'POST') return Response.json(page.state.corporate);
    ids.push(JSON.parse(options.body as string).requestId);
    if (isLost) throw new TypeError('lost');
    return Response.json(page.state.corporate);
  });
  const company = { id: 'c', updatedAt: 'first', lawfirm: {}, steps: { [STEP.filing]: { done: true }, [STEP.resolution]: { done: true } } };
  const register = { companies: [company], lawFirm: 'Corvin' } as unknown as CorporateState;
  page.state.corporate = register;
  const line = message();
  document.body.append(lawFirmStep({ company: register.companies![0]!, register, line })!);
  const sent = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Sent')!;
  const hurry = setInterval(() => dispatchEvent(new Event('online')), 20);
  press(sent);
  await vi.waitFor(() => expect(sent.disabled).toBe(false));
  page.state.corporate = { ...register, companies: [{ ...register.companies![0]!, updatedAt: 'came back' }] };
  isLost = false;
  press(sent);
  await vi.waitFor(() => expect(sent.disabled).toBe(false));
  clearInterval(hurry);
  expect(new Set(ids).size).toBe(2);
  expect(line.textContent).toBe('On the way to Corvin.');
  // Once they are back, nobody says so any more.
  lawFirmStep({ company: register.companies![0]!, register, line });
  expect(line.textContent).toBe('');
  fetched.mockRestore();
});
