import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { wireAll } from '#page/add-to-page.ts';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.fixture.ts';
import { normalizeContact } from '../rules/contact.ts';

document.body.innerHTML = mainPage();
await import('../install.ts');
await import('../contacts.ts');
const { importVcard } = await import('./files.ts');
const { openContactForward } = await import('../forward/forward.ts');
wireAll((failure) => {
  throw failure;
});

const stored = [{ ...normalizeContact({ name: 'Ann', emails: ['ann@x.example'] }), id: 'ann' }];
let sent: { path: string; body: { profile: string; contacts?: { name: string }[] } }[] = [];
let refusedAt = 0;
let onRead: () => void = () => {};

beforeEach(() => {
  sent = [];
  refusedAt = 0;
  onRead = () => {};
  state.profile = 'A';
  vi.spyOn(window, 'fetch').mockImplementation(async (input, { method = 'GET', body } = {}) => {
    const { pathname: path } = new URL(String(input), location.href);
    if (method === 'GET') {
      if (path === '/api/contacts') onRead();
      return Response.json(path === '/api/contacts' ? { contacts: stored } : {});
    }
    sent.push({ path, body: JSON.parse(String(body)) });
    if (path === '/api/contact-forward/card') return Response.json({ contact: { name: 'Ann' }, vcard: 'BEGIN:VCARD' });
    return sent.length === refusedAt ? Response.json({ error: 'The server is full.' }, { status: 507 }) : Response.json({});
  });
});

const toast = (text: string) => vi.waitUntil(() => document.body.textContent.includes(text));
const table = (rows: string[]) => new File([['Name,Email', ...rows].join('\n')], 'people.csv');
const many = table(Array.from({ length: 1001 }, (_, index) => `Bo ${index},bo${index}@x.example`));
const confirmReview = async () => userEvent.click($('#contactImportReviewConfirm'));
const sizes = () => sent.map(({ body }) => body.contacts?.length);

test('a phone’s contacts come also into a window of the page, which may not ask for them itself', async () => {
  const contacts = { select: async () => [{ name: ['Cy'], tel: ['0664 1234567'] }] };
  Object.defineProperty(top!.navigator, 'contacts', { configurable: true, value: contacts });
  await services.contacts!.toggleContactSyncMenu!(true);
  await services.contacts!.importMobileContacts!();
  Reflect.deleteProperty(top!.navigator, 'contacts');
  expect(sent.map(({ body }) => body.contacts![0]!.name)).toEqual([['Cy']]);
  // The list has its room back.
  expect($('#contactSyncMenu').hidden).toBe(true);
});

test('the menu gives the list its room back once files were chosen', async () => {
  await services.contacts!.toggleContactSyncMenu!(true);
  await userEvent.upload($('#contactVcardFile'), table(['Bo,bo@x.example']));
  await vi.waitUntil(() => $('#contactImportReviewDialog').open);
  expect($('#contactSyncMenu').hidden).toBe(true);
});

test('new contacts are saved in parts; one that is refused ends it and tells how many are there', async () => {
  await importVcard([many]);
  const mayEnd = () => dispatchEvent(new Event('beforeunload', { cancelable: true }));
  $('#contactImportReviewConfirm').click();
  // Who leaves now is asked first: the rest would stay away.
  expect(mayEnd()).toBe(false);
  await toast('1001 selected contacts imported');
  expect(mayEnd()).toBe(true);
  expect(sizes()).toEqual([500, 500, 1]);
  sent = [];
  refusedAt = 2;
  await importVcard([many]);
  await confirmReview();
  await toast('500 of 1001 contacts were saved. The server is full.');
  expect(sizes()).toEqual([500, 500]);
});

test('who is stored changes only when the person says so, each time anew', async () => {
  const file = table(['Other Ann,ann@x.example']);
  for (const update of [true, false]) {
    await importVcard([file]);
    if (update) await userEvent.click($('#contactImportReviewUpdateDuplicates'));
    await confirmReview();
    await toast(update ? '1 selected contact imported' : 'No contacts were imported');
  }
  expect(sent.map(({ body }) => body.contacts)).toMatchObject([[{ name: 'Other Ann' }]]);
});

test('of two files that were picked the later one is reviewed, whichever is read first', async () => {
  const slow = table(['Wrong,wrong@x.example']);
  let arrive = (): void => {};
  const bytes = await slow.arrayBuffer();
  slow.arrayBuffer = async () => {
    await new Promise<void>((resolve) => (arrive = resolve));
    return bytes;
  };
  const wrong = importVcard([slow]);
  await importVcard([table(['Right,right@x.example'])]);
  arrive();
  await wrong;
  expect($('#contactImportReviewNewList').textContent).toBe('Right');
});

test('a review ends with its mailbox', async () => {
  const { tellRooms } = await import('#page/add-to-page.ts');
  await importVcard([many]);
  tellRooms('mailboxChanged', state.mailboxes[0]!);
  expect($('#contactImportReviewDialog').open).toBe(false);
});

test("the phone's contacts are added where they can be told apart, and to no mailbox that was opened meanwhile", async () => {
  let permission = 'denied';
  const contacts = [
    { name: { display: 'Cid' }, phones: [{ number: '1' }] },
    { phones: [{ number: '2' }] },
    { emails: [{ address: 'ann@x.example' }] },
  ];
  window.zuntPhone = {
    platform: 'android',
    plugins: { ZuntContacts: { requestPermission: async () => ({ contacts: permission }), all: async () => ({ contacts }) } },
  };
  await services.contacts!.importMobileContacts!();
  await toast('Contacts permission was not granted');
  permission = 'limited';
  onRead = () => {
    state.profile = 'B';
  };
  await services.contacts!.importMobileContacts!();
  await toast('Not synchronised - another mailbox was opened.');
  expect(sent).toEqual([]);
  onRead = () => {};
  await services.contacts!.importMobileContacts!();
  await toast('1 contact added · 1 already there · 1 skipped');
  expect(sent).toMatchObject([{ body: { profile: 'B', contacts: [{ name: 'Cid' }] } }]);
  delete window.zuntPhone;
});

test('a contact goes to a member from the mailbox that it was opened in, and from no other', async () => {
  state.messageDirectory = [
    { id: 'bo', name: 'Bo', address: 'bo@x.example' },
    { id: 'no', name: 'Blocked', address: 'no@x.example', blocked: true },
  ];
  Object.assign(state, { mailboxes: [{ id: 'A', mailbox: 'jonas@x.example', displayName: 'Jonas Weber' }] });
  state.editingContact = undefined;
  await openContactForward();
  await toast('Open a saved contact first, then forward it.');
  expect(document.activeElement?.closest('.contact-forward .search')).toBeTruthy();
  state.editingContact = stored[0];
  await openContactForward();
  const members = () => [...document.querySelectorAll<HTMLElement>('.contact-forward-members > button')];
  expect(members().map((button) => button.querySelector('.avatar + span')!.textContent)).toEqual(['Bo']);
  expect(document.querySelector('.contact-forward-name')!.textContent).toBe('Goes out as Jonas Weber');
  members()[0]!.click();
  await toast('Sent to Bo in Chat IXO.');
  expect(sent.at(-1)).toMatchObject({ path: '/api/messages', body: { profile: 'A', target: 'direct:bo', contact: { name: 'Ann' } } });
  state.profile = 'B';
  members()[0]!.click();
  expect([sent.length, document.querySelector<HTMLDialogElement>('.contact-forward')!.open]).toEqual([2, false]);
});
