import { expect, test } from 'vitest';
import { signatureHtml } from '#signature/rules/block.ts';
import { testPlatform } from '../platform.fixture.ts';

const { signedIn } = testPlatform();
const anna = await signedIn('member@zunt.example');
const jonas = await signedIn('second@zunt.example');

const mailboxes = async (visitor: typeof anna) => (await visitor.get('/api/mailboxes')).body.mailboxes;

test('a signature is kept for its mailbox, without what it may not hold', async () => {
  const given = {
    name: 'Anna',
    occupation: 'Director',
    email: 'somebody@else.example',
    textHtml: '<div onclick="x()">Director<script>x()</script><img src="https://x.example/seen.png"></div>',
    image: 'https://x.example/seen.png',
  };
  const { body } = await anna.post('/api/mailboxes/member/signature', given, {}, 'PUT');
  expect(body.signature).toMatchObject({ name: 'Anna', email: 'member@zunt.example', textHtml: '<div>Director</div>', image: '' });
  expect((await mailboxes(anna))[0].signature).toEqual(body.signature);
  expect((await jonas.post('/api/mailboxes/member/signature', given, {}, 'PUT')).status).toBe(403);
  expect((await anna.post('/api/mailboxes/member/signature', { name: 'Anna' }, {}, 'PUT')).status).toBe(400);
});

test('the mail shows the signature as it was laid out, and brings its artwork', async () => {
  const [{ signature }] = await mailboxes(anna);
  const message = {
    profile: 'member',
    to: 'second@zunt.example',
    subject: 'Signed',
    body: 'Hello',
    bodyHtml: '<p>Hello</p>',
    signatureHtml: signatureHtml(signature, true),
    signaturePlain: 'Anna',
    confirmation_phrase: 'SEND MAIL',
  };
  expect((await anna.post('/api/mail/send', message)).status).toBe(200);
  const { messages } = (await jonas.get('/api/mail?profile=second&folder=inbox&top=5')).body;
  const mail = (await jonas.get(`/api/mail/${messages[0].id}?profile=second`)).body;
  expect(mail.inlineImages['quorlen-signature-artwork']).toMatch(/^data:image\/png;base64,/);
  expect(mail.hasAttachments).toBe(false);
  for (const kept of ['width:312px', 'font-size:5.04px', 'line-height:1.3', 'width:44.4px', 'src="cid:quorlen-signature-artwork"']) {
    expect(mail.body.content).toContain(kept);
  }
});

test('what another device saved of a signature stays where a page that is older changed something else', async () => {
  const save = (given: object) => anna.post('/api/mailboxes/member/signature', given, {}, 'PUT');
  const { signature: opened } = (await save({ name: 'Anna', occupation: 'Director', phone: '1' })).body;
  await save({ ...opened, textHtml: '<div>Chair</div>', occupation: 'Chair' });
  const changes = [{ path: ['phone'], from: '1', to: '2' }];
  expect((await save({ ...opened, phone: '2', changes })).body.signature).toMatchObject({ occupation: 'Chair', phone: '2' });
});
