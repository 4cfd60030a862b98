import { beforeEach, expect, test, vi } from 'vitest';
import type { Mailbox } from '#mail/rules/records.ts';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.fixture.ts';
import { discardLetterDraft, saveLetterDraft } from './kept/drafts.ts';
import { keepWrittenLetter, keptLetters } from './kept/kept-letters.ts';
import { beginNewLetter, openLetterList } from './kept/letter-list.ts';
import { openReceivedAttachmentInLetterCreator } from './kept/received-pdf.ts';
import { bindLetterProfile } from './mailbox.ts';
import { letterProfile } from './owner.ts';
import { letterPageBodies, letterPages } from './pages/pages.ts';
import { insertLetterImage } from './pictures/placed-assets.ts';
import { invalidateLetterCertification } from './revision.ts';
import { changeLetterTemplate, openLetterCreator } from './workspace.ts';

const mailbox = (id: string) => ({ id, domain: `${id}.example` }) as Mailbox;
const showLogin = vi.fn();
services.shell = { showLogin } as unknown as typeof services.shell;

/** A page that was just loaded, with a mailbox that no test before has written in. */
let number = 0;
let own = '';
let other = '';
beforeEach(() => {
  document.body.innerHTML = mainPage();
  number += 1;
  own = `own${number}`;
  other = `other${number}`;
  Object.assign(state, {
    identity: undefined,
    mailboxes: [mailbox(own), mailbox(other)],
    letterReservedPages: 1,
    letterTemplatePageImages: [],
  });
  workAs(own);
  localStorage.clear();
});

function workAs(profile: string): void {
  state.profile = profile;
  openLetterCreator();
}
function write(words: string): void {
  letterPageBodies()[0]!.insertAdjacentHTML('beforeend', `<p>${words}</p>`);
  invalidateLetterCertification();
}
const text = () => letterPageBodies().map((body) => body.textContent!.replace(/^.*Reference\s/, ''));
const status = () => $('#letterAiStatus').textContent;

test('a letter that was not saved comes back with its mailbox, before the saved one; a save ends that', () => {
  write('Saved.');
  expect(saveLetterDraft()).toBe(true);
  write('And not saved.');
  letterPages()[0]!.insertAdjacentHTML('beforeend', '<div class="letter-placed-asset">Stamp</div>');
  Object.assign(state, { letterFilingKey: 'LTR-1', letterSelectedRecipientId: 'marta' });
  workAs(other);
  const kept = () => [$('.letter-placed-asset')?.textContent, state.letterFilingKey, state.letterSelectedRecipientId];
  expect([text(), kept(), $('#letterOfficeDomain').textContent, status()]).toEqual([[''], [undefined, '', ''], `${other}.example`, '']);
  workAs(own);
  expect([text(), kept()]).toEqual([['Saved.And not saved.'], ['Stamp', 'LTR-1', 'marta']]);
  expect(status()).toMatch(/^Restored the draft saved .*\d/);
  saveLetterDraft();
  expect(Object.keys(localStorage)).toEqual([expect.stringMatching(`^zunt-letter-draft::${own}:`)]);
});

test('whoever else reads the mailbox on this device has letters of their own; older ones are its owner’s', () => {
  const marta = { identity: { id: 'marta' }, mailboxes: [{ ...mailbox(own), isOthers: true }] };
  const words = () => keptLetters(own).map(({ draft }) => draft.pages.join().replace(/<[^>]*>/g, ''));
  Object.assign(state, { identity: { id: 'anna' } });
  write('Anna’s.');
  keepWrittenLetter();
  const [key, text] = Object.entries(localStorage)[0]!;
  localStorage.setItem(key.replace('anna:', ''), text);
  expect(words()).toHaveLength(1);
  Object.assign(state, marta);
  expect(words()).toEqual([]);
  localStorage.removeItem(key);
  expect(words()).toEqual([]);
  Object.assign(state, { identity: { id: 'anna' }, mailboxes: [mailbox(own)] });
  expect(words()).toEqual([expect.stringContaining('Anna’s.')]);
});

test('a letter stays while nobody is signed in, and a press that needs a mailbox asks for it', () => {
  write('Mine.');
  state.profile = '';
  bindLetterProfile();
  expect(saveLetterDraft()).toBeUndefined();
  expect([text(), status()]).toEqual([['Mine.'], 'Sign in and select an authorized mailbox to save a letter draft.']);
  expect(showLogin).toHaveBeenLastCalledWith(status());
  workAs(own);
  expect(text()).toEqual(['Mine.']);
});

test('a letter stays in its mailbox, and so does what is begun from it, whichever mail is read beside it', () => {
  state.profile = other;
  write('Mine.');
  saveLetterDraft();
  $('#letterAiInstruction').value = 'Thank her';
  beginNewLetter();
  expect($('#letterAiInstruction').value).toBe('');
  write('Another of mine.');
  keepWrittenLetter();
  expect([keptLetters(own).length, keptLetters(other).length, letterProfile()]).toEqual([2, 0, own]);
  openLetterList();
  document.querySelector<HTMLElement>('#letterKeptList .row')!.click();
  expect([text(), $('#letterAiInstruction').value]).toEqual([['Mine.'], 'Thank her']);
  // Opened from outside, it goes by the page.
  openLetterCreator();
  expect([letterProfile(), text()]).toEqual([other, ['']]);
});

test('a device without room says so and keeps the old draft', () => {
  write('Old.');
  saveLetterDraft();
  write('New.');
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('The quota has been exceeded.');
  });
  expect(saveLetterDraft()).toBe(false);
  // Even then no switch takes the letter away.
  workAs(other);
  workAs(own);
  full.mockRestore();
  expect(text()).toEqual(['Old.New.']);
  expect(Object.values(localStorage).join()).not.toContain('New.');
});

test('photographs take no room from the words of other letters, and stand on the pages again', async () => {
  const photograph = `data:image/png;base64,${'A'.repeat(500_000)}`;
  write('With a photograph.');
  insertLetterImage(photograph);
  invalidateLetterCertification();
  saveLetterDraft();
  const kept = () => Object.values(localStorage).join();
  await vi.waitFor(() => expect(kept().length).toBeLessThan(3000));
  expect(kept()).toContain('With a photograph.');
  workAs(other);
  workAs(own);
  const shown = () => $('.letter-placed-asset img')!.getAttribute('src');
  await vi.waitFor(() => expect(shown()).toBe(photograph));
  write('More.');
  keepWrittenLetter();
  expect([kept().length < 6000, shown()]).toEqual([true, photograph]);
});

test('a discarded letter leaves the saved draft, the letterhead and a new date', () => {
  vi.spyOn(window, 'confirm').mockReturnValue(true);
  write('Saved.');
  saveLetterDraft();
  write('Away.');
  state.letterTemplatePageImages = ['data:,'];
  discardLetterDraft();
  expect([text(), state.letterTemplatePageImages]).toEqual([[''], ['data:,']]);
  workAs(other);
  workAs(own);
  expect(text()).toEqual(['Saved.']);
});

test('a letter that another window wrote on too becomes two', () => {
  write('Ours.');
  keepWrittenLetter();
  const [[key, text]] = Object.entries(localStorage) as [[string, string]];
  localStorage[key] = text.replace('Ours.', 'Theirs.').replace(/"savedAt":"[^"]*"/, '"savedAt":"2020-01-01T00:00:00.000Z"');
  write('More.');
  keepWrittenLetter();
  expect(status()).toBe('This letter was changed in another window. Both are kept.');
  expect(keptLetters(own).map(({ draft }) => /(\w+\.)+/.exec(draft.pages[0]!.replace(/<[^>]*>/g, ''))![0])).toEqual([
    'Ours.More.',
    'Theirs.',
  ]);
});

test('whoever looks at the letterheads and takes none of them is back in their letter', async () => {
  write('Dear Marta');
  changeLetterTemplate();
  expect($('#letterCreatorDialog').open).toBe(false);
  $('#letterGalleryDialog').close();
  await vi.waitFor(() => expect($('#letterCreatorDialog').open).toBe(true));
  expect(text()).toEqual(['Dear Marta']);
});

test('a received PDF becomes the pages, which no draft covers; what was being written comes back later', async () => {
  const draw = async (canvas: HTMLCanvasElement, scale: number) => void Object.assign(canvas, { width: 595 * scale, height: 842 * scale });
  const openPdf = vi.fn(async () => ({ pages: 3, page: async () => ({ width: 595, height: 842, draw }) }));
  services.attachments = { openPdf } as unknown as typeof services.attachments;
  write('Mine.');
  const item = { id: '1', name: 'Lease.PDF', message: 'm', profile: own } as Parameters<typeof openReceivedAttachmentInLetterCreator>[0];
  await openReceivedAttachmentInLetterCreator(item, new TextEncoder().encode('GIF89a'));
  expect([text(), $('#toastRegion').textContent]).toEqual([['Mine.'], 'Only PDF attachments can be opened for editing and signing']);
  await openReceivedAttachmentInLetterCreator(item, new TextEncoder().encode('%PDF-1.4'));
  const shown = () => [text(), letterPages().filter((page) => page.querySelector<HTMLImageElement>('img')!.src.length > 1000).length];
  expect([shown(), $('#letterDocumentName').value]).toEqual([[['', '', ''], 3], 'Lease']);
  expect($('#letterTemplateStatus').textContent).toBe('3-page document ready to edit and sign.');
  openLetterCreator();
  expect(shown()).toEqual([['', '', ''], 3]);
  write('Read and agreed.');
  workAs(other);
  workAs(own);
  expect(shown()).toEqual([['Mine.'], 0]);
  await openReceivedAttachmentInLetterCreator(item);
  expect(shown()).toEqual([['Read and agreed.', '', ''], 3]);
  vi.spyOn(window, 'confirm').mockReturnValue(true);
  discardLetterDraft();
  expect(shown()).toEqual([['', '', ''], 3]);
  // Whichever mailbox is read, it belongs to the one that it came to.
  await openReceivedAttachmentInLetterCreator({ ...item, profile: other });
  expect(letterProfile()).toBe(other);
});
