import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { sanitizeRichText } from '#mail/rules/sanitise.ts';
import type { MailMessage } from '#mail/services.ts';
import { tellRooms } from '#page/add-to-page.ts';
import { $ } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.fixture.ts';
import { notice, openPage, picture, server, toasts, write } from './composer.fixture.ts';
import { giveFiles } from './files/attachments.ts';
import { shownMessage } from './message.ts';
import { rememberRecipients } from './people/history.ts';
import { QUOTE_BODY } from './rules/quoted-html.ts';
import { saveDraft } from './sending/drafts.ts';
import { writtenMessage } from './sending/written.ts';
import { cleanHtml } from './text/clean-html.ts';
import { readPlainText } from './text/plain-text.ts';
import { keepForUndo, restoreComposeDraft } from './text/snapshot.ts';

let compose: Awaited<ReturnType<typeof openPage>>;
beforeEach(async () => {
  compose = await openPage();
});
afterEach(() => vi.restoreAllMocks());

const mail = (more: Partial<MailMessage> = {}): MailMessage => ({
  id: 'm1',
  subject: 'Lease',
  preview: '',
  from: { name: 'Marta', address: 'marta@x.example' },
  to: [{ address: 'a@zunt.example' }, { address: 'Carl@x.example' }],
  cc: [],
  bcc: [],
  receivedAt: '2026-05-04T10:00:00Z',
  sentAt: '',
  isRead: true,
  hasAttachments: false,
  importance: 'normal',
  profile: 'A',
  body: { contentType: 'html', content: '<p id="toastRegion">The <b>draft</b><script>x()</script></p>' },
  inlineImages: {},
  attachments: [],
  ...more,
});
const press = (id: 'sendButton' | 'composeSave' | 'composeClose') => $(`#${id}`).click();
const subjects = () => server.drafts().map(({ subject }) => subject);

test('opening another message keeps the one that is being written, once', async () => {
  await compose.openCompose('new');
  write({ to: 'Ann <ann@x.example>; bo', subject: 'First', text: 'one' });
  await compose.openCompose('reply', mail());
  expect([$('#composeSubject').value, $('#composeToChips').textContent]).toEqual(['Re: Lease', 'marta@x.example']);
  // Nobody wrote anything into the answer.
  await compose.composeWith({ subject: 'Statement', text: 'a\n\nb' });
  await compose.backFromCompose();
  await vi.waitFor(() => expect(subjects()).toEqual(['First', 'Statement']));
  expect(server.drafts()[0]).toMatchObject({ to: 'ann@x.example; bo', body: 'one', draftId: '' });
  expect($('#composeDialog').open).toBe(false);
});

test('a draft that the server did not take is sent again, whatever the composer shows by then', async () => {
  let down = true;
  server.reply = ({ path }) => (path === '/api/mail/draft' && down ? { status: 503 } : undefined);
  await compose.openCompose('new');
  write({ subject: 'Lost', text: 'one' });
  await compose.openCompose('new');
  write({ subject: 'Next', text: 'two' });
  const tried = (times: number) =>
    vi.waitFor(() => {
      dispatchEvent(new Event('online'));
      // The next one is saved by itself a second after its first words.
      expect(subjects().filter((subject) => subject === 'Lost')).toHaveLength(times);
    });
  await tried(2);
  down = false;
  await tried(3);
  await new Promise((resolve) => setTimeout(resolve, 100));
  await tried(3);
  expect($('#composeSubject').value).toBe('Next');
});

test.each([
  [false, ['Lease']],
  [true, []],
])('a page that ends keeps the last words on the device, but none that go out encrypted (%s)', async (isEncrypted, copies) => {
  await compose.openCompose('new');
  $('#composeEncrypted').checked = isEncrypted;
  write({ subject: 'Lease', text: 'The code is 7' });
  dispatchEvent(new PageTransitionEvent('pagehide'));
  const kept = Object.entries(localStorage).filter(([key]) => key.startsWith('zunt-mail-unsaved:'));
  expect(kept.map(([, words]) => JSON.parse(words).subject)).toEqual(copies);
  await vi.waitFor(() => expect(subjects()).toContain('Lease'));
});

test('a message that is saved again and again lets go of its earlier copies', async () => {
  await compose.openCompose('new');
  write({ subject: 'Photo', text: 'one' });
  const message = shownMessage()!;
  const save = async () => {
    const copy = writtenMessage(message);
    await saveDraft(message, copy);
    return new WeakRef(copy);
  };
  const copies = [await save(), await save(), await save()];
  const devtools = cdp() as unknown as { send(method: string): Promise<unknown> };
  await vi.waitFor(async () => {
    await devtools.send('HeapProfiler.collectGarbage');
    expect(copies.filter((copy) => copy.deref()).length).toBeLessThanOrEqual(1);
  });
});

test('what the server warns of is said although the composer has closed', async () => {
  server.reply = ({ path }) => (path === '/api/mail/draft' ? { body: { draft: { id: 'd1' }, warning: 'Both are kept.' } } : undefined);
  await compose.openCompose('new');
  write({ subject: 'Mine', text: 'one' });
  await compose.backFromCompose();
  await vi.waitFor(() => expect(toasts()).toEqual(['Both are kept.']));
});

test('a message that the server will not keep comes back with the reason', async () => {
  server.reply = ({ path, body }) =>
    path === '/api/mail/draft' && body.subject === 'Bad' ? { status: 413, body: { error: 'Too large' } } : undefined;
  await compose.openCompose('new');
  write({ subject: 'Bad', text: 'one' });
  await compose.openCompose('new');
  write({ subject: 'Good', text: 'two' });
  await vi.waitFor(() => expect(toasts()).toEqual(['“Bad”: Draft could not be saved: Too large']));
  await compose.backFromCompose();
  await vi.waitFor(() => expect($('#composeSubject').value).toBe('Bad'));
  expect([readPlainText($('#composeBodyEditor')), notice()]).toEqual(['one', 'Draft could not be saved: Too large']);
});

test('a message is sent from the mailbox that it was begun in, whichever mail is looked at meanwhile', async () => {
  await compose.openCompose('new');
  write({ to: 'x@y.example', subject: 'Hi', text: 'Hello' });
  state.profile = 'B';
  press('sendButton');
  await vi.waitFor(() => expect(toasts()).toEqual(['Message sent and recorded']));
  expect(server.sent()).toMatchObject([{ profile: 'A', to: 'x@y.example', fromAddress: '' }]);
  expect($('#composeDialog').open).toBe(false);
});

test('a message that is sent before anybody knows whom it may come from still comes from the address chosen for all', async () => {
  const answer = { body: { accounts: [{ email: 'press@zunt.example', active: true }], defaultSendAddress: 'press@zunt.example' } };
  let arrive = (_: typeof answer): void => {};
  const late = new Promise<typeof answer>((resolve) => (arrive = resolve));
  let asked = 0;
  server.reply = ({ path }) => (path.endsWith('/external-accounts') ? (asked++ < 2 ? late : answer) : undefined);
  await compose.openCompose('new');
  // The line swallows what is asked at the send as well.
  const { setTimeout: wait } = window;
  const patience = vi
    .spyOn(window, 'setTimeout')
    .mockImplementation(((work: () => void, ms = 0) => wait(work, ms < 10_000 ? ms : 50)) as typeof wait);
  write({ to: 'x@y.example', subject: 'Hi', text: 'Hello' });
  press('sendButton');
  await vi.waitFor(() => expect(server.sent()).toMatchObject([{ fromAddress: 'press@zunt.example' }]), 5000);
  patience.mockRestore();
  arrive(answer);
});

test('a send goes on when its composer closes; the next one waits for it and says so', async () => {
  let answer = (_: { status?: number; body?: object }): void => {};
  server.reply = ({ path }) => (path === '/api/mail/send' ? new Promise((resolve) => (answer = resolve)) : undefined);
  const send = async (subject: string) => {
    await compose.openCompose('new');
    write({ to: 'x@y.example', subject, text: 'Hello' });
    press('sendButton');
  };
  const sends = (): number => server.asked.filter(({ path }) => path === '/api/mail/send').length;
  await send('One');
  await vi.waitFor(() => expect(sends()).toBe(1));
  press('composeClose');
  await send('Two');
  expect(notice()).toBe('Another message is still being sent. This one goes next.');
  answer({ status: 400, body: { error: 'Refused' } });
  await vi.waitFor(() => expect(toasts()).toEqual(['Refused']));
  await vi.waitFor(() => expect(subjects()).toEqual(['One']));
  await vi.waitFor(() => expect(server.sent()).toHaveLength(2));
  await vi.waitFor(() => expect(sends()).toBe(2));
  answer({ body: { accepted: true } });
  await vi.waitFor(() => expect(toasts()).toContain('Message sent'));
});

test('who writes to somebody goes on in the text, and else says first whom it is for', async () => {
  await compose.openCompose('reply', mail());
  // At once: the keyboard had lain on “Send” for a moment.
  expect(document.activeElement).toBe($('#composeBodyEditor'));
  await compose.composeWith({ subject: 'My card' });
  expect(document.activeElement).toBe($('#composeTo'));
  // A statement can come after a subject and first words of somebody's own.
  $('#composeBodyEditor').focus();
  await userEvent.keyboard('Dear ');
  await compose.fillCompose({ subject: 'Statement', text: 'Here it is', files: [picture('a.png')] });
  await userEvent.keyboard('Jonas');
  expect([$('#composeSubject').value, readPlainText($('#composeBodyEditor'))]).toEqual(['My card', 'Dear Jonas\n\nHere it is']);
  await compose.composeWith({ to: 'a@b.example', text: 'Here it is', files: [picture('a.png')] });
  const body = $('#composeBodyEditor');
  expect([document.activeElement, body.firstElementChild!.textContent]).toEqual([body, 'Here it is']);
  for (const [from, key] of [
    ['#composeSubject', '{Tab}'],
    ['#composeMailboxSelect', ''],
  ] as const) {
    await compose.composeWith({ text: 'Here it is', files: [picture('a.png')] });
    $('#composeTo').value = 'a@b.example';
    $(from).focus();
    await userEvent.keyboard(`${key}Dear Jonas, `);
    expect(body.firstElementChild!.textContent).toMatch(/^Dear Jonas,.Here it is$/);
  }
  // A letter comes with a picture of its first page, and its sender writes above that.
  const page = document.createElement('p');
  page.innerHTML = '<span class="compose-inline-image"><img src="data:image/gif;base64,R0lGODlhAQABAAAAACw="></span>';
  await compose.composeWith({ subject: 'My letter', content: [page] });
  body.focus();
  document.execCommand('insertText', false, 'Dear Jonas');
  expect(body.firstElementChild!.textContent).toBe('Dear Jonas');
  getSelection()!.modify('extend', 'backward', 'word');
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Tab},');
  expect(body.firstElementChild!.textContent).toBe('Dear Jonas,');
  // Firefox would stop there on the way from the subject.
  expect(body.parentElement!.getAttribute('tabindex')).toBe('-1');
});

test('what is missing is said where it is missing, and nothing is sent', async () => {
  await compose.openCompose('new');
  const said = async () => {
    press('sendButton');
    await vi.waitFor(() => expect(notice()).not.toBe(''));
    return notice();
  };
  write({ to: 'Bob' });
  expect(await said()).toBe('Invalid recipient: Bob. Enter a complete email address.');
  expect(document.activeElement).toBe($('#composeTo'));
  write({ to: 'b@c.example' });
  expect(await said()).toBe('Enter a subject before sending.');
  write({ subject: 'Hi' });
  expect(notice()).toBe('');
  expect(await said()).toBe('Enter your message before sending.');
  expect(server.sent()).toEqual([]);
  await giveFiles(shownMessage(), async () => [new File(['1'], 'List.csv')]);
  expect(notice()).toBe('');
});

test('a message that was delivered but not recorded is not sent again', async () => {
  server.reply = ({ path }) => (path === '/api/mail/send' ? { body: { sent: 1, results: [{ recipient: 'x', note: 'lost' }] } } : undefined);
  await compose.openCompose('new');
  write({ to: 'x@y.example', subject: 'Hi', text: 'Hello' });
  press('sendButton');
  await vi.waitFor(() => expect(notice()).toContain('could not be fully recorded'));
  press('sendButton');
  await vi.waitFor(() => expect(notice()).toBe('Check Sent and the recipients before resending. Delivery is unconfirmed.'));
  expect(server.sent()).toHaveLength(1);
});

test('a quote travels by name while nobody changes it, and whole when the server has lost it', async () => {
  let known = true;
  server.reply = ({ path, body }) =>
    path === '/api/mail/draft' && body.quote && !known ? { status: 422, body: { code: 'QUOTE_UNAVAILABLE' } } : undefined;
  await compose.openCompose('replyAll', mail());
  expect($('#composeCcChips').textContent).toBe('carl@x.example');
  const quoted = $('#composeForwarded').querySelector('.compose-forwarded-body')!;
  expect(quoted.innerHTML).toBe('<p id="from-mail-toastRegion">The <b>draft</b></p>');
  const save = async () => {
    const before = server.drafts().length;
    press('composeSave');
    await vi.waitFor(() => expect(server.drafts().length).toBeGreaterThan(before));
    await vi.waitFor(() => expect(notice()).toBe('Draft saved.'));
    return server.drafts().at(-1)!;
  };
  expect(await save()).toMatchObject({ quote: 'm1', forwardedHtml: expect.stringContaining('data-zunt-quote="1"></div>') });
  known = false;
  $('#composeNotice').textContent = '';
  const whole = await save();
  expect([whole.quote, whole.forwardedHtml]).toEqual([undefined, expect.stringContaining('<b>draft</b>')]);
  known = true;
  quoted.querySelector('b')!.textContent = 'third draft';
  expect((await save()).quote).toBeUndefined();
});

test('a forwarded message takes its files along, or none', async () => {
  const file = { id: 'f1', name: 'a.txt', size: 3, contentType: 'text/plain', isInline: false };
  const picture = { ...file, id: 'f2', isInline: true };
  vi.mocked(window.fetch)
    .mockRejectedValueOnce(new TypeError('The line was lost'))
    .mockImplementationOnce(async () => Response.json({}));
  await compose.openCompose('forward', mail({ attachments: [file, picture] }));
  expect([$('#composeSubject').value, $('#composeAttachmentList').textContent]).toEqual(['Fwd: Lease', '≡ TXTa.txt · 1 KB']);
  await compose.openCompose('forward', mail({ attachments: Array(21).fill(file) }));
  expect(notice()).toBe('Forwarded attachments exceed the 20-file, 50 MB each or 200 MB combined limit');
  expect([$('#composeAttachmentList').childElementCount, $('#sendButton').disabled]).toEqual([0, false]);
});

test('a draft comes back as it was left, whoever wrote it', async () => {
  const draft = {
    id: 'd7',
    to: ['a@b.example'],
    cc: ['c@d.example'],
    bcc: [],
    subject: 'Kept',
    editableHtml:
      '<div style="font-family: Georgia, serif; font-size: 18px; line-height: 2"><p onclick="x()">Words<svg><a href="javascript:x()">y</a></svg></p><img src="data:image/png;base64,AA" style="float: left"><p style="margin: 0px">Regards</p></div>',
    forwardedHtml: '<p id="composeTo">Old</p>',
    encrypted: true,
    fromAddress: 'press@zunt.example',
    answers: 'm1',
    attachments: [{ name: 'a.txt', size: 3, contentType: 'text/plain', contentBase64: 'QUJD' }],
  };
  server.reply = ({ path, method }) => {
    if (path.endsWith('/external-accounts')) return { body: { accounts: [{ email: 'press@zunt.example', active: true }] } };
    return path === '/api/mail/draft/d7' && method === 'GET' ? { body: draft } : undefined;
  };
  await compose.openServerDraft('d7');
  expect([$('#composeFont').value, $('#composeFontSize').value, $('#composeLineHeight').value]).toEqual(['Georgia', '18', '2']);
  expect($('#composeBodyEditor').querySelector('p')!.outerHTML).toBe('<p>Words</p>');
  expect($('#composeBodyEditor').querySelector<HTMLElement>('p:last-of-type')!.style.margin).toBe('');
  expect($('#composeBodyEditor').querySelectorAll('.compose-inline-image img')).toHaveLength(1);
  expect([$('#composeCcField').hidden, $('#composeTo').localName, $('#composeForwarded').textContent]).toEqual([false, 'input', 'Old']);
  press('composeSave');
  await vi.waitFor(() =>
    expect(server.drafts()).toMatchObject([
      { draftId: 'd7', encrypted: true, attachments: [{ contentBase64: 'QUJD' }], fromAddress: 'press@zunt.example', answers: 'm1' },
    ]),
  );
  press('sendButton');
  await vi.waitFor(() => expect(notice()).toMatch(/^Mail can’t be encrypted here/));
  await compose.openCompose('new');
  expect([$('#composeEncrypted').checked, server.sent()]).toEqual([false, []]);
});

test('what somebody writes in the signature stands in the mail, and is there again with its draft', async () => {
  state.mailboxes = state.mailboxes.map(
    (mailbox) => ({ ...mailbox, signature: { name: 'Anna', occupation: 'Director' } }) as typeof mailbox,
  );
  await compose.openCompose('new');
  write({ to: 'ann@x.example', subject: 'Keys', text: 'one' });
  const signature = $('#composeSignature');
  const saved = async () => {
    const before = server.drafts().length;
    press('composeSave');
    await vi.waitFor(() => expect(server.drafts()).toHaveLength(before + 1));
    return server.drafts().at(-1)!;
  };
  expect(await saved()).not.toHaveProperty('ownSignature');
  const name = signature.querySelector('strong')!;
  name.append(', until Friday');
  name.dispatchEvent(new InputEvent('input', { bubbles: true }));
  // Another window saved something else of this mailbox.
  services.composer!.renderComposeSignature();
  const { signatureHtml, ownSignature } = await saved();
  expect([ownSignature, signatureHtml]).toEqual([true, expect.stringMatching(/cid:quorlen.*Anna, until Friday/s)]);

  server.reply = ({ method, path }) =>
    method === 'GET' && path === '/api/mail/draft/d1'
      ? { body: { id: 'd1', to: [], cc: [], bcc: [], editableHtml: '<p>one</p>', signatureHtml } }
      : undefined;
  await compose.openServerDraft('d1');
  expect(signature.textContent).toContain('Anna, until Friday');
  expect(signature.querySelector('img')!.getAttribute('src')).toMatch(/^\/assets\//);
  await compose.openCompose('new');
  expect(signature.textContent).not.toContain('Friday');
});

test('what the assistant changed can be taken back, files and half-typed recipients too', async () => {
  await compose.composeWith({ to: 'a@b.example', subject: 'Mine', text: 'one', files: [new File(['x'], 'a.txt')] });
  write({ to: 'bob' });
  keepForUndo();
  restoreComposeDraft({ subject: 'Its', html: '<p onclick="x()">two</p>' });
  expect([$('#composeBodyEditor').innerHTML, $('#composeAttachmentList').childElementCount]).toEqual(['<p>two</p>', 0]);
  $('#composeUndoAi').click();
  expect([$('#composeToChips').textContent, $('#composeTo').value, $('#composeSubject').value]).toEqual(['a@b.example', 'bob', 'Mine']);
  expect([$('#composeBodyEditor').textContent, $('#composeAttachmentList').childElementCount]).toEqual(['one', 1]);
  expect([notice(), $('#composeUndoAi').disabled]).toEqual(['Draft restored with attachments.', true]);
});

test.each([
  ['<a href="JavaScript:x()" name="body">a</a><a href="#s">b</a>', '<a>a</a><a href="#from-mail-s">b</a>'],
  [
    '<img src="/assets/x.png" onerror="x()"><img src="//evil.example/x"><img src="cid:p1">',
    '<img src="/assets/x.png"><img><img src="cid:p1">',
  ],
  ['<math><mi>x</mi></math><template><img src=x></template><form><input>in</form>', ''],
])('kept markup is made safe: %s', (html, safe) => {
  const place = document.createElement('div');
  place.append(cleanHtml(html));
  expect(place.innerHTML).toBe(safe);
});

test.each([
  ['<p>One<br>two</p><p>three  four</p>', 'One\ntwo\n\nthree four'],
  ['<div>a</div><div><br></div><div>b</div>', 'a\n\nb'],
  ['<p>a</p><ul><li>b</li><li>c</li></ul>', 'a\n\nb\nc'],
  ['<table><tr><td>Rent</td><td></td><td>4500</td></tr><tr><td>Heat</td><td><p>90</p></td></tr></table>', 'Rent | 4500\nHeat\n\n90'],
  [
    '<p>4500<sup>1</sup> m<a style="vertical-align: super">2</a></p><p style="white-space: pre-wrap">a\nb</p><i style="display: none">c</i>',
    '4500¹ m²\n\na\nb',
  ],
  ['<b style="display: block">Anna Berg</b><div>Director</div>', 'Anna Berg\nDirector'],
  ['x<span class="compose-inline-image"><img><button class="compose-inline-image-remove">×</button></span>\u00a0y', 'x y'],
])('%s reads %j', (html, words) => {
  const place = document.createElement('div');
  place.innerHTML = html;
  expect(readPlainText(place)).toBe(words);
});

test('a table is sent with the lines that it shows, whoever wrote them', async () => {
  await compose.openCompose('new');
  write({ subject: 'Rent', text: 'Rent' });
  $('#composeBodyEditor').innerHTML =
    '<table><tr><th style="border: 0.5pt solid windowtext">Rent</th><td style="border-width: 0 0 2pt; border-style: none none double; border-color: rgb(192, 0, 0)">120</td></tr></table>';
  press('composeSave');
  await vi.waitFor(() => expect(server.drafts()).toHaveLength(1));
  const { html } = sanitizeRichText(server.drafts()[0]!.bodyHtml, '');
  const line = (side: string) => `border-${side}:1px solid #000000`;
  expect(html.replace(/width:\d+px;?/g, '').replaceAll(';"', '"')).toContain(
    `<td style="font-weight:bold;text-align:center;${['top', 'right', 'bottom', 'left'].map(line).join(';')}">Rent</td><td style="border-bottom:2px solid #c00000">120</td>`,
  );
});

test('marks, distances and sides that another program wrote are sent as they are shown', async () => {
  await compose.openCompose('new');
  write({ subject: 'Rent', text: 'Rent' });
  $('#composeBodyEditor').innerHTML =
    '<p style="other-margin: auto; background: red">First</p><p style="margin: 0cm"><span style="background: yellow">Due</span></p><p style="margin-left: 30pt; color: oklch(1 0 0); background: color(srgb 0 0 1)">Late</p><table><tr><td align="right" style="padding: 0cm 5.4pt">12</td></tr></table>';
  press('composeSave');
  await vi.waitFor(() => expect(server.drafts()).toHaveLength(1));
  const { html } = sanitizeRichText(server.drafts()[0]!.bodyHtml, '');
  expect(html).toContain('<p style="margin:0px"><span style="background-color:rgb(255, 255, 0)">Due</span></p>');
  expect(html).toMatch(
    /<p style="(?=[^"]*margin:\d+px 0px \d+px 40px)(?=[^"]*color:rgb\(255, 255, 255\))(?=[^"]*background-color:rgb\(0, 0, 255\))[^"]*">Late/,
  );
  expect(html).toMatch(/<td style="(?=[^"]*padding:0px 7px)(?=[^"]*text-align:right)/);
});

test('a sheet that is pasted with its words holds for them alone, and no lines lie on each other', async () => {
  await compose.openCompose('new');
  write({ subject: 'Rent', text: 'Rent' });
  const editor = $('#composeBodyEditor');
  editor.innerHTML = '<p>Mine</p><p>Mine too</p>';
  const tell = (type: string): boolean => editor.dispatchEvent(new InputEvent(type, { inputType: 'insertFromPaste', bubbles: true }));
  getSelection()!.selectAllChildren(editor.firstElementChild!);
  getSelection()!.collapseToEnd();
  tell('beforeinput');
  editor.firstElementChild!.insertAdjacentHTML(
    'afterend',
    '<style>p { color: red; font-size: 10pt } .x { color: blue }</style><p class="x" style="font-size: 20px; line-height: 1px">Due</p><p style="line-height: 15px">Late</p>',
  );
  tell('input');
  press('composeSave');
  await vi.waitFor(() => expect(server.drafts()).toHaveLength(1));
  expect(sanitizeRichText(server.drafts()[0]!.bodyHtml, '').html).toContain(
    '<p>Mine</p><p style="font-size:20px;color:blue">Due</p><p style="line-height:1.15;color:red;font-size:10pt">Late</p><p style="margin:0px">Mine too</p>',
  );
});

test.each([
  ['<style>p { color: red }</style>\n<p>Due</p><p>Late</p>\n\n', 'DueLate'],
  ['<p>Due</p><p><img src="data:image/png;base64,QUJD"></p>', 'Due', 'IMG'],
  ['<p>Due</p><p><i></i></p>', 'Due', '#text', 3],
  ['<p>Due</p>\n<p>\u00a0</p>\n', 'Due\u00a0'],
  // Not in its last cell.
  ['<table><tr><td>Due</td></tr></table>', 'Due', 'P'],
])('whoever pastes %j writes on behind it', async (html, words, last = '#text', left = 0) => {
  await compose.openCompose('new');
  const editor = $('#composeBodyEditor');
  editor.innerHTML = '<p>Gone</p><p>Below<img src="data:image/png;base64,QUJD"></p>';
  const tell = (type: string): boolean => editor.dispatchEvent(new InputEvent(type, { inputType: 'insertFromPaste', bubbles: true }));
  getSelection()!.selectAllChildren(editor.firstElementChild!);
  tell('beforeinput');
  editor.firstElementChild!.innerHTML = '';
  editor.firstElementChild!.insertAdjacentHTML('afterend', html);
  // Firefox leaves the caret in the first line, Chromium in the one below.
  getSelection()!.collapse(editor.children[left]!);
  tell('input');
  const before = getSelection()!.getRangeAt(0);
  before.setStart(editor, 0);
  const written = before.cloneContents();
  let end: Node = written;
  while (end.lastChild) end = end.lastChild;
  expect([written.textContent!.replaceAll('\n', ''), end.nodeName]).toEqual([words, last]);
});

test('words pasted in place of some in a table and below it are written on in its cell', async () => {
  await compose.openCompose('new');
  const editor = $('#composeBodyEditor');
  editor.innerHTML = '<table><tr><td>Due</td></tr></table><p>Late</p>';
  const tell = (type: string): boolean => editor.dispatchEvent(new InputEvent(type, { inputType: 'insertFromPaste', bubbles: true }));
  const [cell, below] = [editor.querySelector('td')!.firstChild as Text, editor.querySelector('p')!.firstChild as Text];
  getSelection()!.setBaseAndExtent(cell, 3, below, 2);
  tell('beforeinput');
  cell.data = 'Due now';
  below.data = 'te';
  getSelection()!.collapse(cell, 7);
  tell('input');
  expect(getSelection()!.anchorNode).toBe(cell);
});

test.each([
  ['<b>Below</b>', 'Below'],
  ['<br>Below', 'LeftDue'],
])('where %j follows a pasted line, its writer goes on at %j', async (rest, at) => {
  await compose.openCompose('new');
  const editor = $('#composeBodyEditor');
  editor.innerHTML = `<p>Left${rest}</p>`;
  const tell = (type: string): boolean => editor.dispatchEvent(new InputEvent(type, { inputType: 'insertFromPaste', bubbles: true }));
  const line = editor.firstElementChild!;
  const words = line.firstChild as Text;
  getSelection()!.collapse(words, 4);
  tell('beforeinput');
  // Chromium moves what follows into a line of its own, and the caret there.
  words.data = 'LeftDue';
  line.querySelector('br')?.remove();
  const below = document.createElement('p');
  below.append(line.lastChild!);
  line.after(below);
  getSelection()!.collapse(below.firstChild, 0);
  tell('input');
  expect(getSelection()!.anchorNode!.textContent).toBe(at);
});

test.each([
  ['composeBodyEditor', '<p>LeftRight</p>'],
  ['composeForwarded', `<div class="${QUOTE_BODY}"><p>LeftRight</p></div>`],
] as const)(
  'what Safari would paste from a word processor into #%s comes in clean, and without what nobody sees at its end',
  async (id, lines) => {
    const vendor = vi.spyOn(navigator, 'vendor', 'get').mockReturnValue('Apple Computer, Inc.');
    onTestFinished(() => vendor.mockRestore());
    await compose.openCompose('new');
    const text = $(`#${id}`);
    text.hidden = false;
    text.innerHTML = lines;
    getSelection()!.collapse(text.querySelector('p')!.firstChild, 4);
    const dataTransfer = new DataTransfer();
    dataTransfer.setData(
      'text/html',
      '<p><i onclick="alert()">And</i><iframe src="https://example.org"></iframe><a name="here"></a><b><o:p></o:p></b></p><!--EndFragment-->\n',
    );
    text.dispatchEvent(new InputEvent('beforeinput', { inputType: 'insertFromPaste', dataTransfer, bubbles: true, cancelable: true }));
    expect(text.innerHTML.replace(/ style=".*?"|<.?span.*?>/g, '')).toBe(lines.replace('LeftRight', 'Left<i>And</i>Right'));
  },
);

test('whoever links chosen words writes on behind them', async () => {
  vi.spyOn(window, 'prompt').mockReturnValue('https://x.example');
  await compose.openCompose('new');
  const editor = $('#composeBodyEditor');
  editor.innerHTML = '<p>More</p><p>Next</p>';
  // As three presses choose a line.
  getSelection()!.setBaseAndExtent(editor.querySelector('p')!.firstChild!, 0, editor.lastElementChild!, 0);
  document.dispatchEvent(new Event('selectionchange'));
  $('#composeLink').click();
  document.execCommand('insertText', false, '!');
  expect(editor.innerHTML).toBe('<p><a href="https://x.example">More</a>!</p><p>Next</p>');
});

test('a paragraph that was filled before it came into the text keeps its words, however often it is taken back and done again', async () => {
  await compose.openCompose('new');
  const editor = $('#composeBodyEditor');
  editor.innerHTML = '<p>Left right end</p>';
  await Promise.resolve();
  // So does Firefox where somebody pastes in the middle of a line.
  const line = editor.firstElementChild!;
  const words = line.firstChild as Text;
  const below = document.createElement('p');
  words.splitText(5).splitText(6);
  below.append(...[...line.childNodes].slice(1));
  line.after(below);
  await Promise.resolve();
  const step = (key: string): string => {
    editor.dispatchEvent(new KeyboardEvent('keydown', { key, ctrlKey: true, bubbles: true, cancelable: true }));
    return [...editor.children].map(({ textContent }) => textContent).join('|');
  };
  expect(['z', 'y', 'z', 'y'].map(step)).toEqual(['Left right end', 'Left |right end', 'Left right end', 'Left |right end']);
});

test('what the assistant proposes comes in clean, keeps the pictures, and can be taken back', async () => {
  await compose.composeWith({ subject: 'Mine', text: 'one', files: [picture('a.png')] });
  const { bodyHtml } = services.composer!.draft();
  expect($('#composeUndoAi').checkVisibility()).toBe(false);
  await services.composer!.applyProposal({
    bodyHtml: `${bodyHtml.replace('one', 'two')}<img src="https://spy.example/?q=secret"><script>x()</script><p onclick="x()">three</p>`,
  });
  const body = $('#composeBodyEditor');
  expect([body.querySelectorAll('.compose-inline-image img').length, body.querySelectorAll('img, script, [onclick]').length]).toEqual([
    1, 1,
  ]);
  expect([body.textContent, $('#composeSubject').value]).toEqual([expect.stringMatching(/two\s*three/), 'Mine']);
  $('#composeUndoAi').click();
  expect([body.textContent!.trim(), body.querySelectorAll('img').length]).toEqual(['one', 1]);
  // Its writer went on: the text is another, then a file came into it, then the subject is theirs.
  services.composer!.draft();
  body.append(' and the IBAN');
  expect(await services.composer!.applyProposal({ bodyHtml: 'formal' })).toBe(false);
  services.composer!.draft();
  body.append(Object.assign(new Image(), { src: 'data:image/gif;base64,R0lGODlhAQABAAAAACw=' }));
  expect(await services.composer!.applyProposal({ bodyHtml: 'formal' })).toBe(false);
  const told = services.composer!.draft();
  $('#composeSubject').value = 'My own';
  expect(await services.composer!.applyProposal({ ...told, subject: 'His' })).toBe(false);
  expect(await services.composer!.applyProposal({ bodyHtml: 'formal', subject: 'His' })).toBe(true);
  expect([body.textContent, $('#composeSubject').value]).toEqual(['formal', 'My own']);
  // Another message has begun since.
  services.composer!.draft();
  await compose.composeWith({ subject: 'To Jonas', text: 'Hello Jonas' });
  expect(await services.composer!.applyProposal({ bodyHtml: '<p>Dear Marta</p>' })).toBe(false);
  expect($('#composeBodyEditor').textContent).toContain('Hello Jonas');
});

test('a draft that the assistant was asked for replaces nothing that was written meanwhile', async () => {
  let answer: (() => void) | undefined;
  const body = { subject: 'Yours', paragraphs: ['Dear Jonas'] };
  server.reply = ({ path }) => (path === '/api/zunt/draft' ? new Promise((resolve) => (answer = () => resolve({ body }))) : undefined);
  const ask = async (): Promise<void> => {
    answer = undefined;
    $('#composeAiButton').click();
    await vi.waitFor(() => expect(answer).toBeDefined());
  };
  const text = () => $('#composeBodyEditor').textContent;
  const said = () => $('#composeAiActivity').textContent;
  await compose.openCompose('new');
  write({ text: 'one' });
  await ask();
  write({ text: 'one two' });
  answer!();
  await vi.waitFor(() => expect([said(), text()]).toEqual([expect.stringContaining('went on writing'), 'one two']));
  await vi.waitFor(() => expect($('#composeAiButton').disabled).toBe(false));
  await ask();
  write({ subject: 'Mine' });
  answer!();
  await vi.waitFor(() => expect([text(), $('#composeSubject').value]).toEqual(['Dear Jonas', 'Mine']));
});

test.each([
  [
    'a list goes on after the last letter',
    ['text:See ', 'bold', 'text:you', 'bold', 'list', 'text: there'],
    '<ol><li>See <b>you</b> there</li></ol>',
  ],
  [
    'what is written below a list is no part of it',
    ['text:See', 'line', 'list', 'text:you', 'line', 'line', 'text:there'],
    '<p>See</p><ol><li>you</li></ol><p>there</p>',
  ],
  ['bold to come stays on in a list', ['text:See ', 'bold', 'list', 'text:you'], '<ol><li>See <b>you</b></li></ol>'],
  [
    'bold stays off in a new line that is clicked',
    ['bold', 'text:See', 'bold', 'line', 'click', 'text:you'],
    '<p><b>See</b></p><p>you</p>',
  ],
  [
    'bold stays on in a new line',
    ['bold', 'italic', 'text:See', 'italic', 'line', 'text:you'],
    '<p><b><i>See</i></b></p><p><b>you</b></p>',
  ],
])('%s', async (_, steps, written) => {
  await compose.openCompose('new');
  const editor = $('#composeBodyEditor');
  editor.focus();
  for (const step of steps) {
    const [kind, words = ''] = step.split(':');
    const selection = getSelection()!;
    if (kind === 'text') document.execCommand('insertText', false, words);
    else if (kind === 'line') document.execCommand('insertParagraph');
    else if (kind === 'click') selection.setPosition(selection.anchorNode, selection.anchorOffset);
    else document.querySelector<HTMLElement>(`[data-format="${kind === 'list' ? 'insertOrderedList' : kind}"]`)!.click();
  }
  expect(editor.innerHTML.replaceAll('&nbsp;', ' ')).toContain(written);
});

test('a word that a keyboard builds before it sets it stands once on an empty line', async () => {
  await compose.openCompose('new');
  $('#composeBodyEditor').focus();
  const devtools = cdp() as unknown as { send(method: string, values: object): Promise<unknown> };
  for (const text of ['H', 'Hel', 'Hello'])
    await devtools.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  await devtools.send('Input.insertText', { text: 'Hello' });
  expect($('#composeBodyEditor').innerHTML).toBe('<p>Hello</p>');
});

test('an answer comes from the address that was written to unless one was chosen for all, a new message from the chosen mailbox', async () => {
  let chosen = '';
  const accounts = ['firm@zunt.example', 'press@zunt.example'].map((email) => ({ email, active: true, inHouse: true }));
  server.reply = ({ path }) => (path.endsWith('/external-accounts') ? { body: { accounts, defaultSendAddress: chosen } } : undefined);
  const [first, second] = state.mailboxes;
  state.mailboxes = [{ ...first!, linkedAddresses: accounts.map(({ email }) => email) }, second!];
  const sender = () => $('#composeMailboxSelect').selectedOptions[0]!.text;
  const answer = () => compose.openCompose('reply', mail({ to: [{ address: 'Firm@zunt.example' }] }));
  await answer();
  await vi.waitFor(() => expect(sender()).toBe('firm@zunt.example'));
  chosen = 'press@zunt.example';
  await answer();
  await vi.waitFor(() => expect(sender()).toBe('press@zunt.example'));
  services.mail = { combinedMail: () => true, holdMailboxChoice() {} } as unknown as typeof services.mail;
  onTestFinished(() => void delete services.mail);
  Object.assign(state, { profile: 'A', homeProfile: 'B' });
  await compose.openCompose('new');
  expect(sender()).toBe('b@zunt.example');
  // "Cc/Bcc" stands between the sender and whom they write to.
  $('#composeMailboxSelect').focus();
  await userEvent.keyboard('{Tab}Ann Berg');
  expect($('#composeTo').value).toBe('Ann Berg');
});

test('whoever writes from a mailbox that is taken from them writes on, and chooses another sender', async () => {
  server.reply = ({ path, body }) =>
    path === '/api/mail/draft' && body.profile === 'A' ? { status: 403, body: { error: 'This mailbox is not yours.' } } : undefined;
  await compose.openCompose('new');
  write({ subject: 'Offer', text: 'one' });
  press('composeSave');
  await vi.waitFor(() => expect(notice()).toBe('Draft could not be saved: This mailbox is not yours.'));
  state.mailboxes = state.mailboxes.filter(({ id }) => id === 'B');
  tellRooms('signedInAgain');
  const choice = $('#composeMailboxSelect');
  await vi.waitFor(() => expect([choice.hidden, choice.selectedOptions[0]?.text]).toEqual([false, 'Choose a sender']));
  choice.value = 'B';
  choice.dispatchEvent(new Event('change', { bubbles: true }));
  await vi.waitFor(() => expect(server.drafts().at(-1)).toMatchObject({ profile: 'B', subject: 'Offer', body: 'one' }), 3000);
  await vi.waitFor(() => expect(notice()).toBe(''));
});

test('a draft that was emptied by hand goes with its composer; "Save draft" keeps it as it stands', async () => {
  const deleted = () => server.asked.filter(({ method }) => method === 'DELETE').map(({ path }) => path);
  const saveAndEmpty = async () => {
    await compose.openCompose('new');
    write({ subject: 'Old', text: 'words' });
    press('composeSave');
    await vi.waitFor(() => expect(notice()).toBe('Draft saved.'));
    write({ subject: '', text: '' });
  };
  await saveAndEmpty();
  press('composeSave');
  await vi.waitFor(() => expect(server.drafts().at(-1)).toMatchObject({ subject: '', body: '' }));
  expect(deleted()).toEqual([]);
  write({ text: 'more' });
  write({ text: '' });
  await compose.backFromCompose();
  await vi.waitFor(() => expect(deleted()).toEqual(['/api/mail/draft/d1']));
  await saveAndEmpty();
  await compose.openCompose('new');
  await vi.waitFor(() => expect(deleted()).toHaveLength(2));
});

test('a comma from a keyboard that names no keys makes a recipient', async () => {
  await compose.openCompose('new');
  const field = $('#composeTo');
  const type = (value: string, data: string) => {
    field.value = value;
    field.dispatchEvent(new InputEvent('input', { data, inputType: 'insertText', bubbles: true }));
  };
  type('ann@x.example,', ',');
  expect([$('#composeToChips').textContent, field.value]).toEqual(['ann@x.example', '']);
  type('bob,', ',');
  // The next name doesn't stick to this one.
  expect([field.value, notice()]).toEqual(['bob,', 'Enter a complete email address.']);
  type('bob@x.example; carl@x.example dora@x.example', 'e');
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  expect($('#composeToChips').childElementCount).toBe(4);
  // Of too many those who find a place are recipients, and the others stay typed.
  type(Array.from({ length: 23 }, (_, at) => `p${at}@x.example`).join('; '), '');
  press('sendButton');
  await vi.waitFor(() => expect(notice()).toBe('Maximum 25 recipients per field.'));
  expect([$('#composeToChips').childElementCount, field.value]).toEqual([25, 'p21@x.example; p22@x.example']);
});

test('the next name does not stick to a mistyped one that was ended by Enter, which may still become an address', async () => {
  await compose.openCompose('new');
  $('#composeTo').focus();
  await userEvent.keyboard('annna{Enter}bob');
  expect($('#composeTo').value).toBe('annna; bob');
  await userEvent.keyboard('{Enter}@x.example{Enter}');
  expect([$('#composeToChips').textContent, $('#composeTo').value]).toEqual(['', 'annna; bob@x.example; ']);
  // Somebody still to be chosen is offered again behind the next name.
  Object.assign(state, { identity: { id: 'offered' } });
  rememberRecipients(['Bo Li', 'Bo Li', 'Jo Fu'].map((name, at) => ({ name, address: `p${at}@x.example` })));
  $('#composeTo').select();
  await userEvent.keyboard('bo li{Enter}jo fu{Enter}');
  expect([$('#composeToChips').textContent, $('#composeToSuggestions').childElementCount]).toEqual(['p2@x.example', 2]);
  expect($('#composeToSuggestions').hidden).toBe(false);
});

test('a list that is pasted from a spreadsheet writes to everybody in it', async () => {
  await compose.openCompose('new');
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', 'Berg, Eva\teva@x.example\r\nJoe\tjoe@x.example\r\n');
  $('#composeTo').focus();
  $('#composeTo').dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  const chips = [...$('#composeToChips').children].map(({ textContent }) => textContent);
  expect([chips, $('#composeTo').value]).toEqual([['eva@x.example', 'joe@x.example'], '']);
});

test('whoever is named before the address book is there is taken from it, and nobody in place of somebody else', async () => {
  const card = (name: string, email = '') => ({ id: name, name, email });
  const contacts = [card('Anna Berg', 'anna@x.example'), card('Eva Stein'), card('Eva Steiner', 'eva@x.example')];
  let bring = (_: { body: object }): void => {};
  server.reply = ({ path }) => (path === '/api/contacts' ? new Promise((resolve) => (bring = resolve)) : undefined);
  Object.assign(state, { identity: { id: 'named' } });
  rememberRecipients([{ name: 'Anna Bergmann', address: 'zoe@x.example' }]);
  const chips = () => [...$('#composeToChips').children].map(({ textContent }) => textContent);
  await compose.openCompose('new');
  $('#composeTo').focus();
  await userEvent.keyboard('{Tab}');
  expect($('#composeTo').value).toBe('');
  $('#composeTo').focus();
  await userEvent.keyboard('anna berg{Enter}bob{Enter}eva steiner{Tab}Hello');
  expect([chips(), $('#composeSubject').value]).toEqual([[], 'Hello']);
  bring({ body: { contacts } });
  const both = ['anna@x.example', 'eva@x.example'];
  await vi.waitFor(() => expect(chips()).toEqual(both));
  expect($('#composeTo').value).toBe('bob; ');
  $('#composeTo').value = '';
  expect(document.activeElement).toBe($('#composeSubject'));
  for (const [typed, said] of [
    ['anna berg{Tab}', ''],
    ['eva stein{Enter}', 'There is no email address for eva stein.'],
    ['Joe <joe@x.example>{Enter}', 'There is no email address for eva stein.'],
  ] as const) {
    $('#composeTo').focus();
    await userEvent.keyboard(typed);
    expect([chips(), notice()]).toEqual([both, said]);
  }
});

test('a pasted picture of another site goes with a word, its own pictures stay', async () => {
  await compose.openCompose('new');
  $('#composeBodyEditor').innerHTML = '<p>a<img src="https://far.example/x.png"><img src="data:image/png;base64,QUJD"></p>';
  $('#composeBodyEditor').dispatchEvent(new InputEvent('input', { inputType: 'insertFromPaste', bubbles: true }));
  expect([$('#composeBodyEditor').querySelectorAll('img').length, notice()]).toEqual([1, expect.stringContaining('can’t travel')]);
});
