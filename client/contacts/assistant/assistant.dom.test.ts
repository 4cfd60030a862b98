import { beforeEach, expect, test, vi } from 'vitest';
import type { Mailbox } from '#mail/rules/records.ts';
import { tellRooms, wireAll } from '#page/add-to-page.ts';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { launchQuery } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.fixture.ts';
import type { ContactAction } from '../rules/assistant.ts';
import { normalizeContact } from '../rules/contact.ts';

document.body.innerHTML = mainPage();
await import('../install.ts');
const { showContactWindow } = await import('../contacts.ts');
wireAll((failure) => {
  throw failure;
});

const contacts = ['Ann Huber', 'Bo Lee'].map((name) => ({ ...normalizeContact({ name, emails: [`${name[0]}@x.example`] }), id: name[0]! }));
let answers: (ContactAction | undefined)[] = [];
let heard: string[] = [];

beforeEach(() => {
  heard = [];
  state.profile = 'A';
  vi.spyOn(window, 'confirm').mockReturnValue(true);
  vi.spyOn(window, 'fetch').mockImplementation(async (input, { body } = {}) => {
    const { pathname } = new URL(String(input), location.href);
    if (pathname === '/api/contacts') return Response.json({ contacts, version: '1' });
    if (pathname !== '/api/ixo/command') return Response.json({});
    heard.push(JSON.parse(String(body)).message);
    return Response.json({ reply: 'Yes', contactAction: answers.shift() });
  });
  showContactWindow();
});

const say = (text: string, ...then: ContactAction[]) => {
  answers = then;
  return services.contacts!.submitContactIxoMessage!(text);
};

test('he greets nobody whom a letter sent here: its own assistant has just said what for', () => {
  const greetings = ['letter', ''].map((sentBy) => {
    launchQuery.set('for', sentBy);
    tellRooms('mailboxChanged', { id: 'A' } as Mailbox);
    return $('#contactIxoLog').textContent;
  });
  expect(greetings).toEqual(['', 'Find or add a contact.']);
});

test('he opens whom he was told of, and nobody else', async () => {
  await services.contacts!.loadContacts();
  await say('find Huber', { tool: 'search_contacts', query: 'Huber' }, { tool: 'select_contact', contactId: 'B' });
  expect(heard).toEqual(['find Huber', expect.stringContaining('[contactId: A]'), expect.stringContaining("couldn't find that contact")]);
  expect($('#contactEditorForm').hidden).toBe(true);
  await say('open', { tool: 'select_contact', contactId: 'A' });
  expect([heard.at(-1), $('#contactEditorHeading').textContent]).toEqual(['Opened Ann Huber. What would you like to change?', 'Ann Huber']);
  // The next sentence is for him, and not for her name.
  expect($('#contactEditorForm').contains(document.activeElement)).toBe(false);
});

test('what was said of one card is written into no other that is opened while he thinks', async () => {
  await services.contacts!.openContactEditor(contacts[0]!);
  const filled = say('her notes are x', { tool: 'fill_fields', fields: { notes: 'x' } });
  services.contacts!.openContactEditor(contacts[1]!);
  await filled;
  expect([heard.at(-1), $('#contactEditorNotes').value]).toEqual([expect.stringContaining('another card has been opened'), '']);
});

test('he fills a new card when none is open, and saves it', async () => {
  $('#contactEditorCancel').click();
  await say('save', { tool: 'save_contact' });
  expect(heard.at(-1)).toContain("There's no contact open");
  await say('Zoe', { tool: 'fill_fields', fields: { firstName: 'Zoe', lastName: 'Quill', country: 'Atlantis' } }, { tool: 'save_contact' });
  expect($('#contactIxoLog').lastElementChild!.textContent).toBe('Shall I save the card?');
  await say('yes', { tool: 'save_contact' });
  expect(heard.at(-1)).toBe('Saved - Zoe Quill is in your contacts now.');
  expect([$('#contactEditorHeading').textContent, $('#contactEditorCountry').value]).toEqual(['Zoe Quill', 'Atlantis']);
});

test('what was refused in a field is taken back once he has filled it', async () => {
  const email = $('#contactEditorEmail');
  const refused = () => email.getAttribute('aria-invalid');
  await services.contacts!.openContactEditor(contacts[0]!);
  email.value = 'ann';
  $('#contactEditorForm').requestSubmit();
  await expect.poll(refused).toBe('true');
  await say('her email is a@x.example', { tool: 'fill_fields', fields: { email: 'a@x.example' } });
  expect([email.value, refused()]).toEqual(['a@x.example', null]);
  $('#contactEditorCancel').click();
});

test('he writes nobody into a card that was begun before', async () => {
  $('#contactAddNew').click();
  $('#contactEditorFirstName').value = 'Half';
  state.profile = 'B';
  showContactWindow();
  expect($('#contactEditorForm').hidden).toBe(true);
  state.profile = 'A';
  await say('Zoe', { tool: 'fill_fields', fields: { lastName: 'Quill' } });
  expect(heard.at(-1)).toContain('begun before');
  expect([$('#contactEditorFirstName').value, $('#contactEditorLastName').value]).toEqual(['Half', '']);
});

test('a mobile number goes to the mobile one, and takes the place of no other', async () => {
  const fill = (mobilePhone: string) => say('number', { tool: 'fill_fields', fields: { mobilePhone } });
  const further = (): string[] =>
    [...document.querySelectorAll<HTMLInputElement>('#contactEditorPhoneExtra .contact-multi-value')].map(({ value }) => value);
  $('#contactEditorCancel').click();
  $('#contactAddNew').click();
  $('#contactEditorPhoneLabel').value = 'work';
  $('#contactEditorPhone').value = '1 234567';
  await fill('664 123456');
  await fill('664 999999');
  expect([$('#contactEditorPhone').value, further()]).toEqual(['1 234567', ['664 999999']]);
  await say('is her number 5?', { tool: 'fill_fields', fields: { mobilePhone: '5' } });
  expect(further()).toEqual(['664 999999']);
  $('#contactEditorCancel').click();
});
