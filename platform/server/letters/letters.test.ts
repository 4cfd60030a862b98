import { expect, test } from 'vitest';
import { testPlatform } from '../platform.fixture.ts';

const { signedIn, visitor } = testPlatform();
const anna = await signedIn('member@zunt.example');
const jonas = await signedIn('second@zunt.example');
const marta = await signedIn('third@zunt.example');

const base64 = (text: string) => Buffer.from(text, 'latin1').toString('base64');

test('letterheads belong to their mailbox, and are what their bytes say', async () => {
  const file = { profile: 'member', format: 'pdf', fileName: 'Mine.pdf', name: 'Mine', pageCount: 3, contentBase64: base64('%PDF-1.4') };
  const first = await anna.post('/api/letter-templates', { ...file, requestId: 'r' });
  const again = await anna.post('/api/letter-templates', { ...file, requestId: 'r' });
  expect([first.body.template, again.body.template.id]).toMatchObject([{ name: 'Mine', version: 1, pageCount: 3 }, first.body.template.id]);
  const { id, fileUrl } = first.body.template;
  expect((await jonas.get(fileUrl)).status).toBe(403);
  expect((await anna.post('/api/letter-templates', { ...file, contentBase64: base64('GIF89a') })).status).toBe(400);

  const changed = { ...file, fileName: 'New.png', format: 'image', contentBase64: base64('\x89PNG....') };
  expect((await anna.post(`/api/letter-templates/${id}`, changed, {}, 'PUT')).body.template).toMatchObject({
    version: 2,
    format: 'image',
    name: 'Mine',
  });
  await anna.post('/api/mailboxes/member/default-letter-template', { defaultLetterTemplateId: id }, {}, 'PUT');
  const used = async () => (await anna.get('/api/mailboxes')).body.mailboxes[0].defaultLetterTemplateId;
  expect(await used()).toBe(id);
  await anna.post(`/api/letter-templates/${id}?profile=member`, {}, {}, 'DELETE');
  expect(await used()).toBe('');
  await anna.post('/api/letter-templates/corporate?profile=member', {}, {}, 'DELETE');
  const names = (await anna.get('/api/letter-templates?profile=member')).body.templates.map(({ name }: { name: string }) => name);
  expect(names).toEqual(['Ostrelund, Vienna']);
});

test('a stranger learns that a letter is genuine, a director signs it, and a third person sees nothing', async () => {
  const about = { profile: 'member', categoryCode: 'CA-009', country: 'US', projectCode: 'LTR-1', projectName: 'Letter', reason: 'r' };
  const filed = await anna.post('/api/documents', {
    ...about,
    fileName: 'Secret offer.pdf',
    contentType: 'application/pdf',
    contentBase64: base64('%PDF'),
  });
  const { id } = filed.body.document;
  const certification = { documentName: 'Offer', templateName: '', contentBytes: 1, sha256: 'a'.repeat(64), signatures: [], history: [] };
  const certify = (sha256: string, who = anna) =>
    who.post('/api/letter-qr', { profile: 'member', documentId: id, certification: { ...certification, sha256 } });
  const { certificationCode, value } = (await certify('a'.repeat(64))).body;
  expect((await certify('a'.repeat(64))).body.certificationCode).toBe(certificationCode);
  expect([(await certify('b'.repeat(64))).status, (await certify('a'.repeat(64), jonas)).status]).toEqual([409, 403]);

  const file = (pages: string[], words: string[] = []) =>
    anna.post(`/api/documents/${id}/pages`, { profile: 'member', pages: pages.map(base64), words });
  expect((await jonas.post(`/api/documents/${id}/pages`, { profile: 'member', pages: [] })).status).toBe(403);
  expect((await file(['One', 'Two'], ['Dear Ms Keller,\nwe <b>offer</b> you']))?.status).toBe(200);

  const path = new URL(value).pathname;
  const seenBy = async (who: typeof anna) => (await who.get(path)).body as string;
  for (const who of [visitor(), marta]) {
    expect(await seenBy(who)).toContain('This letter is genuine');
    expect(await seenBy(who)).not.toMatch(/Secret|Anna/);
  }
  await anna.post(`/api/documents/${id}/share`, { profile: 'member', granteeProfileId: 'second' });
  expect([(await jonas.get(`/api/documents/${id}`)).status, (await marta.get(`/api/documents/${id}`)).status]).toEqual([200, 403]);
  const waiting = async () => (await jonas.get('/api/documents?pending=1')).body.pendingCountersignatures;
  expect(await waiting()).toEqual([{ id, fileName: 'Secret offer.pdf', reason: 'r', ownerName: 'Anna Berg' }]);
  expect((await marta.post(`/api/documents/${id}/countersign`)).status).toBe(403);
  expect(await seenBy(jonas)).toContain('id="countersign"');
  // Who can't see the pages hears them.
  expect(await seenBy(jonas)).toContain('<p dir="auto">we &#60;b&#62;offer&#60;/b&#62; you</p>');
  await jonas.post(`/api/documents/${id}/countersign`);
  expect(await waiting()).toEqual([]);
  expect(await seenBy(anna)).toContain('Countersigned by Jonas Weber (second@zunt.example)');
  // What he signed stays, also when the same pages come again.
  expect([(await file(['One', 'Two'])).status, (await file(['One', 'Three'])).status]).toEqual([200, 409]);
  expect((await jonas.get(`/api/documents/${id}/pages/2`)).body).toBe('Two');
});
