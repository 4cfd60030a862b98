import { beforeEach, expect, test, vi } from 'vitest';
import type { ContactServices } from '#contacts/services.ts';
import { mainPage } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { maybeShowContactSyncConsent, resolveContactSyncConsent } from './contact-consent.ts';

const reader = vi.fn<NonNullable<ContactServices['deviceContactsReader']>>();
const importMobileContacts = vi.fn(async () => {});
const sent: string[] = [];
let asked: unknown;

beforeEach(() => {
  document.body.innerHTML = mainPage();
  localStorage.clear();
  sent.length = 0;
  reader.mockReturnValue('app');
  importMobileContacts.mockClear();
  services.contacts = { deviceContactsReader: reader, importMobileContacts } as unknown as ContactServices;
  vi.spyOn(window, 'fetch').mockImplementation(async (_, { method = 'GET', body } = {}) => {
    sent.push(`${method} ${body ?? ''}`.trim());
    return new Response(JSON.stringify({ asked }));
  });
});

const dialog = (): HTMLDialogElement => document.querySelector('#contactSyncConsentDialog')!;
const kept = (): string | null => localStorage.getItem('zunt-contact-sync-consent');

test('a device that reads no contacts is never asked', async () => {
  reader.mockReturnValue('');
  await maybeShowContactSyncConsent();
  expect([sent, kept(), dialog().open]).toEqual([[], null, false]);
});

test('the question comes once, whatever becomes of it', async () => {
  asked = false;
  await maybeShowContactSyncConsent();
  expect([dialog().open, kept(), sent]).toEqual([true, 'later', ['GET', 'PUT {"answer":"later"}']]);
  dialog().close();
  await maybeShowContactSyncConsent();
  expect([dialog().open, sent.length]).toEqual([false, 2]);
});

test.each([true, null, undefined])('who counts as asked (%s) is not asked', async (before) => {
  asked = before;
  await maybeShowContactSyncConsent();
  expect([dialog().open, kept()]).toEqual([false, 'later']);
});

test('a yes tells the server and brings the contacts in', async () => {
  resolveContactSyncConsent(true);
  await expect.poll(() => sent).toEqual(['PUT {"answer":"granted"}']);
  expect(kept()).toBe('granted');
  expect(importMobileContacts).toHaveBeenCalledOnce();
});
