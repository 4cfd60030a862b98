import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { tellRooms, wireAll } from '#page/add-to-page.ts';
import { sayAtField } from '#page/forms/say-at-field.ts';
import { mainPage } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.fixture.ts';
import { normalizeContact, type StoredContact } from './rules/contact.ts';

document.body.innerHTML = mainPage();
await import('./install.ts');
const { fillOpenCard } = await import('./contact-form.ts');
const { openContactEditor, showContactWindow } = await import('./contacts.ts');
const { saveOpenCard } = await import('./editor.ts');
const { $ } = await import('#page/main-page.fixture.ts');
wireAll((failure) => {
  throw failure;
});

/** The server's book, and what it was told. */
let book: StoredContact[] = [];
let told: { method: string; path: string; body: { contact?: object; contacts?: object[]; [field: string]: unknown } }[] = [];
let held: Promise<unknown> | undefined;
const domains = { domains: ['a.example', 'b.example'], lights: { 'b.example': { ready: true, step: '' } } };

async function answer(input: RequestInfo | URL, { method = 'GET', body }: RequestInit = {}): Promise<Response> {
  const { pathname } = new URL(String(input), location.href);
  if (method !== 'GET') {
    const sent = JSON.parse(String(body));
    if (pathname.startsWith('/api/contacts')) told.push({ method, path: pathname, body: sent });
    await held;
    if ((sent.contact ?? sent.contacts?.[0])?.notes === 'Refused') return Response.json({ error: 'No.' }, { status: 400 });
    const id = pathname.split('/')[3]!;
    if (method === 'PUT' && book.every((one) => one.id !== id)) return Response.json({ error: 'It is gone.' }, { status: 404 });
    if (method === 'PUT') book = book.map((one) => (one.id === id ? { ...normalizeContact(sent.contact), id } : one));
    if (method === 'DELETE') {
      book = book.filter((one) => one.id !== id);
      // As when the answer to a first request was lost.
      return Response.json({ error: 'No such contact' }, { status: 404 });
    }
    return Response.json({});
  }
  if (pathname === '/api/domains') return Response.json(domains);
  return Response.json(pathname === '/api/contacts' ? { contacts: book } : { accounts: [] });
}

const contact = (id: string, record: object): StoredContact => ({ ...normalizeContact({ name: id, ...record }), id });
const rows = () => [...document.querySelectorAll('.contact-row .title')].map((title) => title.textContent);
const open = async (name: string) =>
  userEvent.click([...document.querySelectorAll('.contact-row-open')].find((row) => row.textContent.startsWith(name))!);
const press = (id: string) => userEvent.click(document.getElementById(id)!);
const saved = () => vi.waitUntil(() => $('#contactEditorForm').hidden);

/** Only the first save fails, whatever the book asks for by itself meanwhile. */
function refuseFirstSave(words: object, status: number): void {
  let isFirst = true;
  vi.mocked(window.fetch).mockImplementation(async (input, options) => {
    if (!isFirst || (options?.method ?? 'GET') === 'GET') return answer(input, options);
    isFirst = false;
    const { body } = options!;
    told.push({ method: options!.method!, path: String(input), body: JSON.parse(String(body)) });
    return Response.json(words, { status });
  });
}

async function fill(...contacts: StoredContact[]): Promise<void> {
  book = contacts;
  await services.contacts!.loadContacts();
}

beforeEach(() => {
  told = [];
  held = undefined;
  state.profile = 'A';
  vi.spyOn(window, 'fetch').mockImplementation(answer);
  vi.spyOn(window, 'confirm').mockReturnValue(true);
  showContactWindow();
});

test('a long list comes sixty at a time, and a search finds in all of it', async () => {
  await fill(...Array.from({ length: 130 }, (_, index) => contact(`c${index}`, { organization: index === 129 ? 'Last & Sons' : '' })));
  const more = () => document.querySelector<HTMLElement>('.letter-asset-more');
  expect([rows().length, more()?.textContent]).toEqual([60, 'Load 60 more contacts']);
  more()!.click();
  expect([rows().length, more()?.textContent]).toEqual([120, 'Load 10 more contacts']);
  more()!.click();
  expect([rows().length, more()]).toEqual([130, null]);
  await services.contacts!.loadContacts();
  expect(rows().length).toBe(130);
  await userEvent.fill($('#contactSearch'), 'c129 last');
  expect(rows()).toEqual(['c129']);
  await userEvent.keyboard('{Enter}');
  expect($('#contactEditorFirstName').value).toBe('c129');
  await userEvent.fill($('#contactSearch'), 'nobody');
  expect($('#contactList').textContent).toBe('No contacts match this search.');
  await userEvent.clear($('#contactSearch'));
});

test('a save keeps a number as it was written, and what was deleted stays deleted', async () => {
  await fill(
    contact('Greta', { country: 'Germany', phones: ['+49 171 1234567'] }),
    contact('Toni', { emails: ['toni@x.example'], phones: ['0664 123', '01/555'], birthday: '1980-02-30' }),
  );
  await open('Greta');
  await open('Toni');
  expect($('#contactEditorBirthdayDay').value).toBe('30');
  await userEvent.clear($('#contactEditorEmail'));
  await userEvent.fill($('#contactEditorNotes'), 'Sings');
  await press('contactEditorSave');
  await saved();
  expect(book[1]).toMatchObject({ name: 'Toni', notes: 'Sings', email: '', birthday: '1980-02-30' });
  expect(book[1]!.phones.map(({ value }) => value)).toEqual(['0664 123', '01555']);

  await open('Toni');
  await userEvent.selectOptions($('#contactEditorBirthdayMonth'), '02');
  await userEvent.selectOptions($('#contactEditorCountry'), 'Italy');
  await press('contactEditorSave');
  await saved();
  expect(book[1]).toMatchObject({ birthday: '1980-02-29', mobilePhone: '0664 123', country: 'Italy' });
});

test('whoever fills a card by the Tab key writes in its fields, and not on the buttons between them', async () => {
  await fill(contact('Greta', { phones: ['+49 171 1234567'] }));
  await open('Greta');
  $('#contactEditorPhone').focus();
  await userEvent.keyboard('{Tab}Long Road 5');
  expect($('#contactEditorStreet').value).toBe('Long Road 5');
  await press('contactEditorSave');
  await saved();
});

test('a save that the line swallows is sent again', async () => {
  await fill(contact('Ann', {}));
  await open('Ann');
  await userEvent.fill($('#contactEditorNotes'), 'Sings');
  const patience = vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(AbortSignal.abort(new DOMException('', 'TimeoutError')));
  let isSwallowed = false;
  vi.mocked(window.fetch).mockImplementation((input, init) => {
    if ((init?.method ?? 'GET') === 'GET' || isSwallowed) return answer(input, init);
    isSwallowed = true;
    return Promise.reject(init!.signal!.reason);
  });
  await press('contactEditorSave');
  await saved();
  patience.mockRestore();
  expect(book[0]!.notes).toBe('Sings');
});

test('a new card is sent as new, with one request id however often; a half-typed address is not sent at all', async () => {
  await fill();
  await press('contactAddNew');
  await userEvent.fill($('#contactEditorFirstName'), 'Ann');
  await userEvent.fill($('#contactEditorEmail'), 'ann@');
  await press('contactEditorSave');
  expect(told).toEqual([]);
  await userEvent.fill($('#contactEditorEmail'), 'ann@x.example');
  refuseFirstSave({ error: 'The book is closed.' }, 500);
  await press('contactEditorSave');
  await vi.waitUntil(() => document.querySelector('#toastRegion')!.textContent.includes('The book is closed.'), { timeout: 10_000 });
  expect($('#contactEditorFirstName').value).toBe('Ann');
  await press('contactEditorSave');
  await saved();
  const [first, second] = told.map(({ body }) => body);
  expect(first).toMatchObject({ asNew: true, allowConsent: true, contacts: [{ name: 'Ann' }] });
  expect(second).toEqual(first);
});

test('what cannot be kept is told at its field, and nothing is sent', async () => {
  const emails = Array.from({ length: 8 }, (_, index) => `ann${index}@x.example`);
  await fill(contact('Ann', { phones: ['0664 123456'], emails }));
  await open('Ann');
  for (const [id, typed, kept] of [
    ['contactEditorPhone', 'ask Bo', '0664 123457'],
    ['contactEditorPhone', '0664 12 ext 5', '0664 123457'],
    ['contactEditorWebsite', 'ftp://files.example', 'files.example'],
  ] as const) {
    await userEvent.fill($(`#${id}`), typed);
    await press('contactEditorSave');
    const words = document.getElementById($(`#${id}`).getAttribute('aria-describedby')!)!;
    expect([document.activeElement, words.textContent]).toEqual([$(`#${id}`), expect.stringContaining(typed)]);
    await userEvent.fill($(`#${id}`), kept);
    expect(words.isConnected).toBe(false);
  }
  await press('contactEditorAddEmail');
  await userEvent.type(document.activeElement!, 'ninth@x.example');
  await press('contactEditorSave');
  expect([told, $('#contactEditorForm').textContent]).toEqual([[], expect.stringContaining('A contact has room for 8 email addresses.')]);
  await press('contactEditorCancel');
});

test('a save tells what was changed; what somebody else changed as well is asked about, and going back loses nothing', async () => {
  await fill(contact('Ann', { firstName: 'Ann', notes: 'Old', city: 'Wien' }));
  await open('Ann');
  await userEvent.fill($('#contactEditorNotes'), 'Mine');
  const notes = { path: ['notes'], from: 'Old', to: 'Mine' };
  refuseFirstSave({ error: 'x', code: 'changed_meanwhile', conflicts: [{ ...notes, theirs: 'Theirs' }] }, 409);
  await press('contactEditorSave');
  const question = await vi.waitUntil(() => document.querySelector<HTMLDialogElement>('dialog[aria-label="Changed twice"]'));
  expect(question.querySelector('fieldset')!.textContent).toBe('NotesYours: MineTheirs: Theirs');
  question.close();
  await vi.waitUntil(() => !$('#contactEditorSave').disabled);
  expect([$('#contactEditorForm').hidden, $('#contactEditorNotes').value]).toEqual([false, 'Mine']);
  await press('contactEditorSave');
  await saved();
  expect(told.at(-1)!.body.changes).toEqual([notes]);
});

test('a contact that is opened from elsewhere asks for what is half typed, and leaves the open one as it is', async () => {
  await fill(contact('Ann', {}), contact('Bo', {}));
  await open('Ann');
  await userEvent.fill($('#contactEditorNotes'), 'Half a');
  vi.mocked(window.confirm).mockReturnValue(false);
  for (const wanted of book) openContactEditor(wanted);
  expect([$('#contactEditorHeading').textContent, $('#contactEditorNotes').value]).toEqual(['Ann', 'Half a']);
  expect(window.confirm).toHaveBeenCalledOnce();
  await press('contactEditorCancel');
});

test('a deletion on a slow line shows that it is under way, beside the contact that goes alone', async () => {
  await fill(contact('Ann', {}), contact('Bo', {}));
  await open('Ann');
  let end = (): void => {};
  held = new Promise<void>((resolve) => {
    end = resolve;
  });
  const button = $('#contactRailDelete');
  await press('contactRailDelete');
  expect([button.textContent, button.disabled]).toEqual(['Deleting…', true]);
  await open('Bo');
  expect([button.textContent, button.disabled]).toEqual(['Delete', false]);
  end();
  await vi.waitUntil(() => rows().join() === 'Bo');
  await press('contactEditorCancel');
});

test('what was typed about a contact that somebody else deleted can be saved as a new one', async () => {
  await fill(contact('Ann', { firstName: 'Ann', city: 'Wien' }));
  await open('Ann');
  await userEvent.fill($('#contactEditorNotes'), 'Sails');
  book = [];
  await press('contactEditorSave');
  await vi.waitUntil(() => document.querySelector('#toastRegion')!.textContent.includes('It is gone. Save again to add it anew.'));
  await press('contactEditorSave');
  await saved();
  expect(told.at(-1)).toMatchObject({ method: 'POST', body: { asNew: true, contacts: [{ name: 'Ann', city: 'Wien', notes: 'Sails' }] } });
});

test('what is half typed stays with its mailbox, and stands there again when one comes back to it', async () => {
  const actAs = async (profile: string) => {
    state.profile = profile;
    tellRooms('mailboxChanged', state.mailboxes[0]!);
    await fill(contact('Ann', {}));
  };
  await fill(contact('Ann', {}));
  await open('Ann');
  await userEvent.fill($('#contactEditorNotes'), 'Half a');
  await actAs('B');
  expect($('#contactEditorForm').hidden).toBe(true);
  await open('Ann');
  expect($('#contactEditorNotes').value).toBe('');
  await press('contactAddNew');
  await userEvent.fill($('#contactEditorNotes'), 'Begun');
  // In the combined list the next mail may be another mailbox's.
  state.profile = 'A';
  await press('contactEditorSave');
  await saved();
  expect(told.at(-1)!.body.profile).toBe('B');
  await fill(contact('Ann', { notes: 'Theirs', city: 'Wien' }));
  await open('Ann');
  expect([$('#contactEditorNotes').value, $('#contactEditorCity').value]).toEqual(['Half a', 'Wien']);
  await press('contactEditorSave');
  await saved();
  // Without a note when that was begun; the server asks whose counts.
  expect(told.at(-1)!.body.changes).toEqual([{ path: ['notes'], from: '', to: 'Half a' }]);
});

test('a slow save closes no card that was opened meanwhile', async () => {
  await fill(contact('Ann', {}), contact('Bo', {}));
  let arrive = () => {};
  held = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  await open('Ann');
  await userEvent.fill($('#contactEditorNotes'), 'Late');
  await press('contactEditorSave');
  vi.mocked(confirm).mockClear();
  openContactEditor(book[1]!);
  expect(confirm).not.toHaveBeenCalled();
  await userEvent.fill($('#contactEditorNotes'), 'Half a');
  arrive();
  await vi.waitUntil(() => document.querySelector('#toastRegion')!.textContent.includes('Ann saved'));
  expect([$('#contactEditorHeading').textContent, $('#contactEditorNotes').value]).toEqual(['Bo', 'Half a']);
  await press('contactEditorCancel');
});

test('a second contact is saved while the first is on its way; what was refused meanwhile stands there again', async () => {
  await fill(contact('Ann', {}), contact('Bo', {}));
  let arrive = () => {};
  held = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  await open('Ann');
  await userEvent.fill($('#contactEditorNotes'), 'Refused');
  await press('contactEditorSave');
  held = undefined;
  await open('Bo');
  await userEvent.fill($('#contactEditorNotes'), 'Quick');
  await press('contactEditorSave');
  await vi.waitUntil(() => document.querySelector('#toastRegion')!.textContent.includes('Bo saved'));
  arrive();
  await vi.waitUntil(() => document.querySelector('#toastRegion')!.textContent.includes('Ann is not saved: No.'));
  await open('Ann');
  expect($('#contactEditorNotes').value).toBe('Refused');
  await press('contactEditorCancel');
});

test('new cards that were refused one after the other wait one after the other', async () => {
  await fill();
  let arrive = () => {};
  held = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  for (const name of ['One', 'Two']) {
    await press('contactAddNew');
    await userEvent.fill($('#contactEditorFirstName'), name);
    await userEvent.fill($('#contactEditorNotes'), 'Refused');
    await press('contactEditorSave');
  }
  const search = document.querySelector<HTMLInputElement>('.zunt-address-search input')!;
  search.value = 'Ring 1, Wien';
  await press('contactAddNew');
  expect(search.value).toBe('');
  arrive();
  await vi.waitUntil(() => /One is not saved.*Two is not saved/s.test(document.querySelector('#toastRegion')!.textContent));
  for (const name of ['One', 'Two', '']) {
    await press('contactEditorCancel');
    await press('contactAddNew');
    expect($('#contactEditorFirstName').value).toBe(name);
  }
  await press('contactEditorCancel');
});

test('a number without a calling code is one of the contact’s country, also one that the assistant was told', async () => {
  const phones = [
    { label: 'home', value: '+34 911 222 333' },
    { label: 'work', value: '612 345 678' },
  ];
  await fill(contact('Ann', { country: 'Spain', phones, messengers: [{ service: 'whatsapp', handle: '612 345 678' }] }));
  await open('Ann');
  const opened = vi.spyOn(window, 'open').mockReturnValue(null);
  $('#contactEditorPhoneExtra').querySelector<HTMLElement>('.contact-ways')!.click();
  document.querySelector<HTMLElement>('.phone-ways-menu > button')!.click();
  $('#contactEditorMessengerExtra').querySelector<HTMLElement>('.contact-ways')!.click();
  for (const [address] of opened.mock.calls) expect(address).toBe('https://wa.me/34612345678');
  expect(opened).toHaveBeenCalledTimes(2);
  fillOpenCard({ mobilePhone: '699 111 222' });
  await press('contactEditorSave');
  await saved();
  expect(told[0]!.body.contact).toMatchObject({ phones: [...phones, { label: 'mobile', value: '+34 699 111 222' }] });
});

test('found contacts lie over the fields below only while somebody chooses one, and then goes on where they searched', async () => {
  const martas = ['one', 'two'].map((id) => contact(id, { name: 'Marta' }));
  await fill(contact('Ann', {}), contact('Bo', {}), ...martas);
  await open('Ann');
  const matches = $('#contactEditorTeamMemberMatches');
  const search = $('#contactEditorTeamMemberSearch');
  await userEvent.fill(search, 'Bo');
  await userEvent.keyboard('{ArrowDown}');
  expect([matches.hidden, matches.contains(document.activeElement)]).toEqual([false, true]);
  await userEvent.keyboard('{Tab}');
  expect([matches.hidden, matches.contains(document.activeElement)]).toEqual([true, false]);
  await userEvent.fill(search, 'Bo');
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect([matches.hidden, document.activeElement]).toEqual([true, search]);
  $('#contactEditorTeamMember').value = '';
  await userEvent.keyboard('bo{Tab}');
  expect([$('#contactEditorTeamMember').value, document.activeElement]).toEqual(['Bo', $('#contactEditorEmailLabel')]);
  $('#contactEditorTeamMember').value = '';
  // Of two people of one name nobody is dropped by the save: it leads to them.
  await userEvent.fill(search, 'marta');
  await press('contactEditorSave');
  expect([search.value, document.activeElement, matches.childElementCount, matches.hidden]).toEqual(['marta', search, 2, false]);
  // Whatever saves takes whom the name means alone, such as the assistant.
  await userEvent.fill(search, 'bo');
  await saveOpenCard();
  expect(told[0]!.body.contact).toMatchObject({ teamMemberId: 'Bo' });
});

test('what was copied is ticked no more', async () => {
  await fill(contact('Ann', {}), contact('Bo', {}));
  document.querySelector<HTMLElement>('.contact-row-copy-select > input')!.click();
  $('#contactCopySelected').click();
  await vi.waitUntil(() => document.querySelector('#toastRegion')!.textContent.includes('copied'));
  expect(told[0]!.body.contacts).toMatchObject([{ name: 'Copy of Ann' }]);
  expect(document.querySelector('.contact-row-copy-select > :checked')).toBeNull();
});

test('two cards of one person become one: the open one stays and takes what it lacks', async () => {
  await fill(
    contact('Ann', { emails: ['ann@x.example'], phones: ['111111'] }),
    contact('Other', { emails: ['ann@x.example'], phones: ['222222'], city: 'Wien' }),
    contact('directory:ann', { name: 'Member', emails: ['ann@x.example'] }),
  );
  await open('Member');
  expect($('#contactDuplicateBanner').hidden).toBe(true);
  await open('Ann');
  expect($('#contactDuplicateBannerText').textContent).toBe('1 Duplicate Found');
  for (const _ of 'ab') $('#contactDuplicateBannerAction').click();
  await vi.waitUntil(() => document.querySelector('#toastRegion')!.textContent.includes('Contacts merged'));
  expect($('#contactDuplicateBanner').hidden).toBe(true);
  expect(told.map(({ method, path }) => `${method} ${path}`)).toEqual(['PUT /api/contacts/Ann', 'DELETE /api/contacts/Other']);
  expect(book[0]).toMatchObject({ name: 'Ann', city: 'Wien', phones: [{ value: '111111' }, { value: '222222' }] });
  await press('contactEditorCancel');
});

test('what somebody writes on a card while it is merged comes along', async () => {
  const other = contact('Other', { emails: ['ann@x.example'], city: 'Wien' });
  await fill(contact('Ann', { emails: ['ann@x.example'] }), other);
  await open('Ann');
  const asks = vi.mocked(window.fetch).getMockImplementation()!;
  vi.mocked(window.fetch).mockImplementation(async (input, init) => {
    const { merged } = JSON.parse(String(init?.body ?? '{}'));
    if (init?.method !== 'DELETE' || merged.notes) return asks(input, init);
    book = book.map((one) => (one.id === 'Other' ? { ...other, notes: 'Moves in May' } : one));
    return Response.json({ error: 'Changed.', code: 'changed_meanwhile' }, { status: 409 });
  });
  $('#contactDuplicateBannerAction').click();
  const nickname = $('#contactEditorNickname');
  nickname.value = 'Annie';
  nickname.focus();
  nickname.setSelectionRange(3, 3);
  await vi.waitUntil(() => book.length === 1 && !$('#contactDuplicateBannerText').textContent);
  expect(book[0]).toMatchObject({ name: 'Ann', city: 'Wien', notes: 'Moves in May' });
  await vi.waitUntil(() => $('#contactEditorCity').value === 'Wien');
  expect([nickname.value, document.activeElement, nickname.selectionStart]).toEqual(['Annie', nickname, 3]);
  await press('contactEditorCancel');
});

test('whoever talks with the assistant goes on there when he opens a card for them', async () => {
  const lacking = contact('Felix', { city: 'Hamburg' });
  await fill(lacking);
  const words = document.createElement('input');
  const panel = document.createElement('div');
  panel.className = 'ixo-panel';
  panel.append(words);
  document.body.append(panel);
  words.focus();
  $('#contactIncubatorDialog').close();
  showContactWindow();
  for (const forLetter of [false, true]) {
    openContactEditor(lacking, { forLetter });
    expect(document.activeElement).toBe(words);
  }
  panel.remove();
});

test('while a letter is written, a contact becomes its recipient once the address is whole', async () => {
  const takeRecipient = vi.fn();
  services.letter = { takeRecipient, isOpen: () => true } as unknown as NonNullable<typeof services.letter>;
  const address = { street: 'Ring 1', city: 'Wien', country: 'Austria' };
  await fill(contact('Ann', { ...address, postalCode: '1010' }), contact('Bo', address));
  await open('Ann');
  expect(takeRecipient).toHaveBeenCalledWith(book[0]);
  await open('Bo');
  expect(document.activeElement).toBe($('#contactEditorPostalCode'));
  expect($('#contactEditorForm').textContent).toContain("Bo's address isn't fully on file");
  delete services.letter;
});

test('a domain that is not ready is shown and cannot be chosen; an administrator learns what is missing, and hears of changes', async () => {
  state.identity = { id: 'p', name: 'P', emails: [], isAdmin: true };
  $('#contactEditorAliasDomainField').hidden = false;
  const options = () => [...$('#contactEditorAliasDomain').options].map(({ text, disabled }) => [text, disabled]);
  postMessage({ source: 'zunt-admin', type: 'refresh-contact-domains' }, location.origin);
  await vi.waitUntil(() => options().length > 0);
  expect(options()).toEqual([
    ['🔴 a.example - Not in Admin → Domains', true],
    ['🟢 b.example', false],
  ]);
  expect($('#contactEditorAliasDomain').value).toBe('b.example');
  expect($('#contactEditorAliasDomainNote').querySelector('a')!.getAttribute('href')).toBe('/admin?page=domains&domain=a.example');
});

test('a managing member is picked or typed, once each', async () => {
  const martas = ['one', 'two'].map((id) => contact(id, { name: 'Marta', emails: [`${id}@x.example`] }));
  await fill(
    contact('Ann', { emails: ['ann@x.example'] }),
    contact('Clea', {}),
    contact('Cleo', { emails: ['cleo@x.example'] }),
    contact('Do', {}),
    contact('Dora', { emails: ['dora@x.example'] }),
    ...martas,
  );
  const search = $('#contactEditorManagerSearch');
  for (const typed of ['Ann@X.example', 'bo@x.example', 'BO@x.example', 'cl', 'bo@']) {
    search.value = typed;
    search.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', cancelable: true }));
  }
  expect([...$('#contactEditorManagerChips').children].map((chip) => chip.textContent)).toEqual(['Ann', 'bo@x.example', 'Cleo']);
  expect(search.value).toBe('bo@');
  sayAtField(search, 'Ann has left.');
  $('#contactEditorManagerChips').querySelector('button')!.click();
  expect(search.ariaInvalid).toBeNull();
  // After a Tab, too, the next name may follow.
  for (const id of ['#contactProvision', '#contactEditorDomainField'] as const) $(id).hidden = false;
  await userEvent.fill(search, 'ann');
  await userEvent.keyboard('{Tab}eva@x.example{Tab}d');
  const managers = () => [$('#contactEditorManagerChips').textContent, search.value];
  expect(managers()).toEqual(['bo@x.exampleCleoAnneva@x.example', 'd']);
  // Of two people of one name nobody is taken unasked, also where the next name follows at once.
  await userEvent.fill(search, 'Marta');
  await userEvent.keyboard('{Enter}d{Enter}');
  expect(managers()).toEqual(['bo@x.exampleCleoAnneva@x.example', 'Martad']);
  // Whoever has no address is nobody with a longer name.
  await userEvent.fill(search, 'do');
  await userEvent.keyboard('{Enter}');
  expect(managers()).toEqual(['bo@x.exampleCleoAnneva@x.example', 'do']);
  // Whoever is named is taken by the save, too.
  await userEvent.fill(search, 'dora');
  (await import('./provisioning/undone.ts')).requireNothingUndone();
  expect(managers()).toEqual(['bo@x.exampleCleoAnneva@x.exampleDora', '']);
});

test('a chosen face stays whatever search for faces answers late, and whether or not its own answer is heard', async () => {
  const [old, chosen] = ['/avatars/old.webp', '/avatars/new.webp'];
  let kept: Record<string, string> = { 'contact:Ann': old };
  let isLost = false;
  let endSearch = (): void => {};
  const avatars = [
    { key: 'old', label: 'Old', image: old },
    { key: 'new', label: 'New', image: chosen },
  ];
  const answers = vi.spyOn(window, 'fetch').mockImplementation(async (path, { method = 'GET', body } = {}) => {
    const seen = { ...kept };
    if (String(path).endsWith('/mount')) await new Promise<void>((resolve) => (endSearch = resolve));
    if (method !== 'PUT') return Response.json({ avatars, faces: String(path).endsWith('/mount') ? seen : kept, byAddress: {} });
    kept = { 'contact:Ann': avatars.find(({ key }) => key === JSON.parse(String(body)).avatar)!.image };
    setTimeout(() => dispatchEvent(new Event('online')));
    if (isLost) throw new TypeError('Failed to fetch');
    return Response.json({ faces: kept, byAddress: {} });
  });
  const { chooseContactFace, mountContactFaces } = await import('./faces.ts');
  const search = mountContactFaces(['contact:Ann']);
  await vi.waitUntil(() => answers.mock.calls.some(([path]) => String(path).endsWith('/mount')));
  await chooseContactFace(state.profile, 'contact:Ann', 'new');
  endSearch();
  await search;
  expect(state.contactFaces).toEqual({ 'contact:Ann': chosen });
  isLost = true;
  await chooseContactFace(state.profile, 'contact:Ann', 'old');
  expect(state.contactFaces).toEqual({ 'contact:Ann': old });
  answers.mockRestore();
});
