import { beforeEach, expect, test, vi } from 'vitest';
import '#ui/look.css';
import type { Mailbox } from '#mail/rules/records.ts';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.fixture.ts';
import '../letter.css';
import { LETTER_HEAD } from '../assistant/written-lines.ts';
import { renderLetterBodyCanvases } from '../drawing/draw-pages.ts';
import { beginNewLetter } from '../kept/letter-list.ts';
import { letterPageBodies } from '../pages/pages.ts';
import { insertLetterImage } from '../pictures/placed-assets.ts';
import { applyDefaultLetterAsset, rememberDefaultLetterAsset } from '../pictures/signing.ts';
import { invalidateLetterCertification } from '../revision.ts';
import { openLetterPdfDialog } from '../sending/pdf-dialog.ts';
import { confirmSecondSignatureRecipient } from '../sending/second-signature.ts';
import { moveLetterToEmail } from '../sending/send.ts';
import { openLetterCreator } from '../workspace.ts';
import { stepLetterHistory } from '../writing/history-steps.ts';
import { letterCertificationValue } from './certification.ts';
import { sanitizedLetterHtml } from './content.ts';
import { openLetterQr, saveLetterDocument } from './qr-dialog.ts';

const PIXEL = 'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

const ask = window.fetch;

/** What was sent, by address, and what holds an answer up. */
let sent: [path: string, body: Record<string, unknown>][] = [];
let meanwhile = (_path: string): void => {};
/** The letterheads that are listed. */
let templates = (): object[] => [];

beforeEach(() => {
  document.body.innerHTML = mainPage();
  localStorage.clear();
  sessionStorage.clear();
  sent = [];
  meanwhile = () => {};
  templates = () => [];
  let documents = 0;
  vi.stubGlobal('fetch', async (path: string, { method = 'GET', body }: RequestInit = {}) => {
    if (path.startsWith('/api/letter-templates')) return Response.json({ templates: templates() });
    if (path.endsWith('?preview=1')) return new Response(await (await ask(PIXEL)).blob());
    if (method === 'GET') return Response.json({});
    sent.push([path, JSON.parse(String(body)) as Record<string, unknown>]);
    meanwhile(path);
    if (path === '/api/letter-qr') return Response.json({ value: 'x', qrCode: PIXEL, certificationCode: 'ZC-1' });
    documents += 1;
    return Response.json({ document: { id: `d${documents}`, ownerProfileId: 'me' } });
  });
  const mailbox = { id: `me${Math.random()}`, domain: 'zunt.example' } as Mailbox;
  Object.assign(state, { mailboxes: [mailbox], profile: mailbox.id, letterReservedPages: 1, letterTemplatePageImages: [] });
  openLetterCreator();
  write('Dear Ms Keller,');
});

function write(words: string): void {
  letterPageBodies()[0]!.insertAdjacentHTML('beforeend', `<p>${words}</p>`);
  invalidateLetterCertification();
}
const status = () => $('#letterAiStatus').textContent;
const certified = () => sent.flatMap(([path, body]) => (path === '/api/letter-qr' ? [body.certification as { signatures: object[] }] : []));
const letterhead = () => $('#letterDocument').closest('.letter-page')!.querySelector('.letterhead-template')!.getAttribute('src');
const filed = () => sent.filter(([path]) => path === '/api/documents').map(([, body]) => body.projectCode);

test('a letter is filed once for each of its states, under one key', async () => {
  await saveLetterDocument();
  expect(status()).toBe('Saved in your DOROVarez as Corporate letter - Certificate No. ZC-1.');
  expect([$('#letterFooterCertification').hidden, sent.map(([path]) => path)]).toEqual([
    false,
    ['/api/documents', '/api/documents/d1/pages', '/api/letter-qr'],
  ]);
  await saveLetterDocument();
  expect(sent).toHaveLength(3);
  write('One more word.');
  expect($('#letterFooterCertification').hidden).toBe(true);
  await saveLetterDocument();
  expect(filed()).toEqual([expect.stringMatching(/^LTR-\d{6}-[\dA-F]{6}$/), filed()[0]]);
});

test('a letter is certified though the line swallows each of its requests once', async () => {
  const swallowed = new Set<string>();
  meanwhile = (path) => {
    if (swallowed.has(path)) return;
    swallowed.add(path);
    throw new DOMException('', 'TimeoutError');
  };
  await saveLetterDocument();
  expect($('#letterCertificateNumber').textContent).toBe('No. ZC-1');
  const [first, again] = sent.filter(([path]) => path === '/api/documents').map(([, { requestId }]) => requestId);
  expect(again).toBe(first);
});

test('whoever gets the PDF of a letter that could not be certified reads so', async () => {
  meanwhile = (path) => {
    if (path === '/api/letter-qr') throw new Error('Refused');
  };
  await openLetterPdfDialog();
  expect($('#letterPdfStatus').textContent).toMatch(/^PDF ready.* It has no certificate\.$/);
  services.composer = { composeWith: async () => {} } as unknown as typeof services.composer;
  await moveLetterToEmail();
  expect($('#toastRegion').textContent).toContain('The PDF has no certificate.');
  meanwhile = () => {};
  await openLetterPdfDialog();
  expect($('#letterPdfStatus').textContent).toMatch(/send the actual file\.$/);
});

test('the window of a certificate gives way to the PDF and to the message', async () => {
  services.composer = { composeWith: async () => {} } as unknown as typeof services.composer;
  for (const handOut of [openLetterPdfDialog, moveLetterToEmail]) {
    await openLetterQr();
    await handOut();
    expect($('#letterQrDialog').open).toBe(false);
  }
});

test.each(['/api/documents', '/api/letter-qr'])('words that are typed while %s is asked end without a certificate', async (slow) => {
  meanwhile = (path) => path === slow && write('Too late.');
  await saveLetterDocument();
  expect(status()).toBe('Saved on this device. DOROVarez: The letter changed while it was being certified. Please try again.');
  expect([$('#letterFooterCertification').hidden, state.letterFileRecord, state.letterCertificationCode]).toEqual([true, undefined, '']);
});

test('a certificate whose answer was lost is there all the same', async () => {
  let isLost = false;
  meanwhile = (path) => {
    if (path !== '/api/letter-qr' || isLost) return;
    isLost = true;
    throw new TypeError('Failed to fetch');
  };
  await saveLetterDocument();
  expect([isLost, status()]).toEqual([true, 'Saved in your DOROVarez as Corporate letter - Certificate No. ZC-1.']);
});

test('a letterhead that the line lost is asked for once more, and without it nothing is certified', async () => {
  const house = { id: 't', name: 'House', format: 'image', fileUrl: PIXEL };
  let isLost = true;
  templates = () => {
    if (isLost) throw new TypeError('Failed to fetch');
    return [house];
  };
  state.activeLetterTemplateId = house.id;
  openLetterCreator();
  await saveLetterDocument();
  expect([status(), sent, letterhead()]).toEqual([expect.stringContaining('The letterhead could not be drawn'), [], null]);
  // Nor is anybody asked to sign it.
  $('#letterSecondSignatureRecipient').append(new Option('Marta', 'm', true, true));
  await confirmSecondSignatureRecipient(new Event('submit'));
  expect([status(), sent]).toEqual([expect.stringContaining('The letterhead could not be drawn'), []]);
  isLost = false;
  await saveLetterDocument();
  expect([filed().length, letterhead()]).toEqual([1, PIXEL]);
});

test('a letter on plain paper needs no list of letterheads', async () => {
  templates = () => {
    throw new TypeError('Failed to fetch');
  };
  openLetterCreator();
  await saveLetterDocument();
  expect(filed()).toHaveLength(1);
});

test('a signature that is undone is not certified, and comes back with its time', async () => {
  const block = insertLetterImage(PIXEL, 'signature');
  Object.assign(block.dataset, { signatureEventId: 's1', signedAt: '2026-12-22T10:00:00.000Z' });
  state.letterSignatureEvents = [{ id: 's1', signedAt: '2026-12-22T10:00:00.000Z' }];
  invalidateLetterCertification();
  stepLetterHistory(true);
  expect(letterCertificationValue().signatures).toEqual([]);
  stepLetterHistory(false);
  expect(letterCertificationValue().signatures).toEqual([{ id: 's1', signedAt: '2026-12-22T10:00:00.000Z' }]);
});

test('a letter that was saved and then signed at a word is filed once more, with its signature', async () => {
  rememberDefaultLetterAsset('signature', { id: 'own', fileName: 'own.png' });
  await saveLetterDocument();
  expect(await applyDefaultLetterAsset('signature')).toBe(true);
  expect($('#letterFooterCertification').hidden).toBe(true);
  await saveLetterDocument();
  expect([filed().length, certified().map(({ signatures }) => signatures.length)]).toEqual([2, [0, 1]]);
});

test('the fingerprint knows words, not pages, and nothing that could act', () => {
  const [body] = letterPageBodies();
  body!.innerHTML =
    '<p data-letter-continues="a" style="text-align: right; position: fixed">One <s>par</s></p><p data-letter-continued="a">agraph<img src="https://x/y.png"><font color="#ff0000" face="Arial">!</font></p>';
  expect(sanitizedLetterHtml()).toBe(
    '<p style="text-align: right;">One paragraph<span style="font-family: Arial; color: rgb(255, 0, 0);">!</span></p>',
  );
});

test('a letter that gave way to another while it was saved is not certified, and a notice says so', async () => {
  $('#letterDocumentName').value = 'Lease';
  meanwhile = (path) => path === '/api/documents' && beginNewLetter();
  await saveLetterDocument();
  expect($('#toastRegion').textContent).toContain('“Lease” is kept under “Letters”, but it was not certified');
  expect([$('#letterFooterCertification').hidden, letterPageBodies()[0]!.textContent]).toEqual([
    true,
    expect.not.stringContaining('Keller'),
  ]);
});

test('what is handed out is the letter of the press, once however often it is pressed', async () => {
  const composeWith = vi.fn(async () => {});
  services.composer = { composeWith } as unknown as typeof services.composer;
  meanwhile = (path) => path === '/api/documents' && write('Half a sen');
  await moveLetterToEmail();
  expect([composeWith.mock.calls.length, status()]).toEqual([
    0,
    expect.stringContaining('The letter changed while it was being certified'),
  ]);
  meanwhile = () => {};
  const first = moveLetterToEmail();
  expect($('#letterToEmail').disabled).toBe(true);
  await Promise.all([first, moveLetterToEmail()]);
  expect([composeWith.mock.calls.length, $('#letterToEmail').disabled]).toEqual([1, false]);
  expect(composeWith).toHaveBeenCalledWith(expect.objectContaining({ profile: state.profile }));
});

test('a letterhead made of a letter has neither its code nor its address', async () => {
  const drawn = vi.spyOn(CanvasRenderingContext2D.prototype, 'fillText');
  letterPageBodies()[0]!.insertAdjacentHTML('afterbegin', '<p data-letter-recipient-block="1">Keller-Street</p>');
  await renderLetterBodyCanvases(LETTER_HEAD);
  const words = drawn.mock.calls.map(([word]) => word);
  expect([words.includes('Keller-Street'), words.includes('Keller,')]).toEqual([false, true]);
  drawn.mockRestore();
});
