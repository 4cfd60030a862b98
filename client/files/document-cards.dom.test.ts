import { expect, test, vi } from 'vitest';
import { mainPage } from '#page/main-page.fixture.ts';
import { state } from '#page/state.fixture.ts';
import { documentCard, renderDocumentList } from './document-cards.ts';
import { state as files } from './state.ts';

test('who sees a document is changed for the mailboxes on offer, and stays for those of other people', async () => {
  document.body.innerHTML = mainPage();
  state.identity = { isAdmin: true } as typeof state.identity;
  state.mailboxes = ['owner', 'one', 'two'].map((id) => ({ id, displayName: id, mailbox: id, domain: '' }));
  const asked = vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json({}));
  const card = documentCard({
    id: 'd',
    fileName: 'Plan.pdf',
    repository: 'private',
    ownerProfileId: 'owner',
    accessProfileIds: ['elsewhere', 'one'],
  });
  document.body.append(card);
  const [one, two] = card.querySelectorAll('input');
  expect([one!.value, one!.checked, two!.value, two!.checked]).toEqual(['one', true, 'two', false]);
  one!.click();
  two!.click();
  card.querySelector<HTMLElement>('details button')!.click();
  await vi.waitFor(() => expect(asked).toHaveBeenCalled());
  expect(JSON.parse(String(asked.mock.calls[0]![1]!.body))).toEqual({
    accessProfileIds: ['two', 'elsewhere'],
    seen: ['elsewhere', 'one'],
  });
});

test('a picture that this browser cannot show leaves its place to the document’s code', async () => {
  const card = documentCard({
    id: 'd',
    fileName: 'a.heic',
    contentType: 'image/heic',
    repository: 'private',
    ownerProfileId: 'o',
    qrCodeUrl: 'data:,code',
  });
  card.querySelector('img')!.dispatchEvent(new Event('error'));
  expect(card.querySelector('img')!.alt).toBe('QR code of a.heic');
});

test('nothing is shared only once the list has come', () => {
  document.body.innerHTML = mainPage();
  state.profile = 'second';
  const said = (known: string, unread: string): string => {
    Object.assign(files, { documents: [], documentsProfile: known, unreadDocuments: unread });
    renderDocumentList();
    return document.querySelector('#documentList')!.textContent!;
  };
  expect([said('first', ''), said('second', ''), said('first', 'second')]).toEqual([
    'Loading…',
    expect.stringContaining('Nothing shared yet'),
    expect.stringContaining('They could not be loaded.'),
  ]);
});
