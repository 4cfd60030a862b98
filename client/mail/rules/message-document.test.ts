import { expect, test } from 'vitest';
import { resolveInlineImageReferences } from './inline-pictures.ts';
import { safeMessageDocument } from './message-document.ts';
import { addressWrittenTo, answeredAddresses, othersInMessage } from './reply-addresses.ts';

const LOGO = 'data:image/png;base64,AAAA';
const pictures = { 'logo@x': LOGO, '<CID%3A1>': 'data:image/JPEG;base64,BBBB', 'drawn@x': 'data:image/svg+xml;base64,PHN2Zz4=' };

test.each([
  ['<img src="CID:%3CLogo%40X%3E">', `<img src="${LOGO}">`],
  ["<td background = ' cid:<logo@x> '>", `<td background = '${LOGO}'>`],
  ['<img src="logo@x" alt="50%">', `<img src="${LOGO}" alt="50%">`],
  ['<p style="background:url(cid:logo@x) red">', `<p style="background:url(${LOGO}) red">`],
  ['<p style="background:URL( \'cid:logo@x\' )">', `<p style="background:URL( '${LOGO}' )">`],
  ['<p style="background:url(&quot;cid:logo@x&quot;)">', `<p style="background:url(&quot;${LOGO}&quot;)">`],
  ['<a href=cid:logo@x>', `<a href=${LOGO}>`],
  ['<img src="cid:drawn@x"><img src="cid:other"><img src="cid:%E0%A4%A">', undefined],
])('the pictures of %s', (raw, expected) => expect(resolveInlineImageReferences(raw, pictures)).toBe(expected ?? raw));

test('a mail keeps its own kind of document, and a base tag cannot be put together from its pieces', () => {
  expect(safeMessageDocument('word')).toMatch(/^<!doctype html><head><meta charset="utf-8"><meta http-equiv="Content-Security-Policy"/);
  expect(safeMessageDocument(' \n<!DOCTYPE html PUBLIC "x"><p>')).toMatch(/^<!DOCTYPE html PUBLIC "x"><head>.*<p>$/);
  expect(safeMessageDocument('<ba<base x>se href=y><BASE/href=y>')).not.toMatch(/<base\b/i);
});

test('a mail has no drawings, and no parts that its links could hide in', () => {
  const mail = `<SVG/onload=x><use href="#a"/></svg ><img src="DATA:image/SVG+xml,x"><template shadowrootMode = open>`;
  expect(safeMessageDocument(mail)).toMatch(
    /<drawing\/onload=x><use href="#a"\/><\/drawing ><img src="DATA:image\/none\+xml,x"><template data-shadowrootMode = open>$/,
  );
});

test.each(['src="', 'src=\'x" ', 'url(', 'url("', 'url(   ', 'cid:', ' ', 'url(x ', 'background =', '<base', '<!doctype'])(
  'a long run of %j takes no time',
  (unit) => {
    const began = performance.now();
    safeMessageDocument(`src=url(${unit.repeat(1_000_000 / unit.length)}`, pictures);
    expect(performance.now() - began).toBeLessThan(2000);
  },
);

test('an answer to all goes to whoever is neither the reader nor the one who is answered', () => {
  const mailboxes = [{ mailbox: 'me@x.example', senderAddress: 'Office@x.example' }];
  const people = (...addresses: string[]) => addresses.map((address) => ({ address }));
  const message = {
    to: people('ME@x.example', ' Anna@y.example'),
    cc: people('office@x.example', 'anna@Y.example', 'bob@y.example'),
    mailbox: 'alias@x.example',
  };
  expect(othersInMessage(message, mailboxes)).toEqual(['anna@y.example', 'bob@y.example']);
  expect(othersInMessage(message, mailboxes, ['Bob@y.example'])).toEqual(['anna@y.example']);
  expect(othersInMessage({ to: people('alias@x.example'), cc: [], mailbox: 'alias@x.example' }, mailboxes)).toEqual([]);
});

test.each([
  ['a mail from somebody', { from: 'bob@y', to: ['me@x', 'eve@y'], profile: 'me' }, ['bob@y'], ['eve@y'], 'me@x'],
  ['one that asks for answers elsewhere', { from: 'bob@y', replyTo: 'desk@y', to: ['firm@x'], profile: 'me' }, ['desk@y'], [], 'firm@x'],
  ['one that was sent', { from: 'Firm@x', to: ['bob@y', 'me@x'], cc: ['eve@y', 'team@x'], profile: 'me' }, ['bob@y'], ['eve@y'], 'firm@x'],
  ['one that was sent to oneself', { from: 'me@x', to: ['team@x'], profile: 'me' }, ['me@x'], [], 'me@x'],
  ['one from another mailbox of one’s own', { from: 'me@x', to: ['team@x', 'bob@y'], profile: 'team' }, ['me@x'], ['bob@y'], 'team@x'],
])(
  '%s is answered to whom it concerns, from the address that it was for',
  (_, {
    from,
    replyTo,
    to,
    cc = [],
    profile,
  }: { from: string; replyTo?: string; to: string[]; cc?: string[]; profile: string }, answered, others, sender) => {
    const mailboxes = [
      { id: 'me', mailbox: 'me@x', linkedAddresses: ['firm@x'] },
      { id: 'team', mailbox: 'team@x' },
    ];
    const people = (addresses: string[]) => addresses.map((address) => ({ address }));
    const message = { from: { address: from }, replyTo: replyTo ? people([replyTo]) : undefined, to: people(to), cc: people(cc), profile };
    const reply = answeredAddresses(message, mailboxes);
    expect([reply, othersInMessage(message, mailboxes, reply), addressWrittenTo(message, mailboxes)]).toEqual([answered, others, sender]);
  },
);
