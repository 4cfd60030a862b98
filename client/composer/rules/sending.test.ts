import { expect, test, vi } from 'vitest';
import { bytesOf, payloadText } from './payload-text.ts';
import { pieceSender } from './pieces.ts';
import type { ComposePayload, SendResult } from './records.ts';
import { judgeSend, withoutReached } from './send-answer.ts';

const payload = (more: Partial<ComposePayload> = {}): ComposePayload => ({
  profile: 'a',
  to: 'b@c.example',
  cc: '',
  bcc: '',
  subject: 'Grüße "contentBase64":""',
  body: '',
  bodyHtml: '',
  forwardedHtml: '',
  signatureHtml: '',
  signaturePlain: '',
  signatureRemoved: true,
  attachments: [],
  encrypted: false,
  fromAddress: '',
  ...more,
});
const file = (contentBase64: string) => ({ name: 'a "b".txt', contentBase64, contentType: '' });

test.each([[[]], [[file('QUJD')]], [[file(''), file('QUJD'), file('REVG')]]])(
  'the bytes of a message are its JSON, however they are cut',
  async (attachments) => {
    const message = payload({ attachments });
    const bytes = bytesOf(payloadText(message));
    for (const piece of [1, 7, 64, 10_000]) {
      const cut = Array.from({ length: Math.ceil(bytes.size / piece) }, (_, index) => bytes.slice(index * piece, (index + 1) * piece));
      expect(JSON.parse(await new Blob(cut).text())).toEqual(message);
    }
  },
);

type Answer = object | { status: number; payload?: { error?: string } };
const refusal = (status: number | undefined, error?: string) => Object.assign(new Error(error ?? 'lost'), { status, payload: { error } });

/** A server with `size` bytes a piece that answers as `answer` says, and everything that it was asked. */
function line(answer: (request: string) => Answer | Error | undefined, piece = 1_000_000) {
  const asked: string[] = [];
  const waits: number[] = [];
  const held = { now: 0, most: 0 };
  let uploads = 0;
  const api = async <Result>(path: string, { method, body }: RequestInit): Promise<Result> => {
    const bytes = body instanceof Blob ? body.size : '';
    const request = `${method} ${path.replace('/api/mail/send', '')} ${bytes}`.trim();
    asked.push(request);
    held.now += 1;
    held.most = Math.max(held.most, held.now);
    await new Promise((resolve) => setTimeout(resolve));
    held.now -= 1;
    const given = answer(request);
    if (given instanceof Error) throw given;
    uploads += request === 'POST /pieces' ? 1 : 0;
    return (given ?? (request === 'POST /pieces' ? { id: `u${uploads}`, piece } : { sent: 1 })) as Result;
  };
  // The line is quick: what is asked again after ten seconds without an answer never is.
  const wait = (time: number): Promise<unknown> => (time < 10_000 ? Promise.resolve(waits.push(time)) : new Promise(() => {}));
  return { asked, waits, held, sender: pieceSender({ api, wait }) };
}
const empty = bytesOf(payloadText(payload({ attachments: [file('')] }))).size;
const long = (size: number) => {
  return payloadText(payload({ attachments: [file('A'.repeat(size - empty))] }));
};

test('a message goes in pieces, three at a time', async () => {
  const { asked, held, sender } = line(() => undefined, 500_000);
  expect(await sender.sendInPieces(long(2_250_001))).toEqual({ sent: 1 });
  expect(asked).toEqual([
    'POST /pieces',
    ...[0, 500_000, 1_000_000, 1_500_000].map((offset) => `PUT /pieces/u1?offset=${offset} 500000`),
    'PUT /pieces/u1?offset=2000000 250001',
    'POST',
  ]);
  expect(held.most).toBe(3);
});

test('a dropped line is waited out; a refusal in words ends the send, and the next one goes on where it stopped', async () => {
  let lost = 2;
  let full = true;
  const { asked, waits, sender } = line((request) => {
    if (request.includes('offset=1000000') && full) return refusal(503, 'Full');
    return request === 'POST' && lost-- > 0 ? refusal(lost ? 503 : undefined) : undefined;
  });
  const text = long(2_500_000);
  await expect(sender.sendInPieces(text)).rejects.toThrow('Full');
  full = false;
  asked.length = 0;
  await sender.sendInPieces(text);
  expect(asked).toEqual(['PUT /pieces/u1?offset=1000000 1000000', 'POST', 'POST', 'POST']);
  expect(waits).toEqual([2000, 4000]);
});

test('the last step goes again beside one that the line swallowed, also while the server is still busy with the first', async () => {
  const tries: string[] = [];
  const api = async <Result>(path: string): Promise<Result> => {
    if (path === '/api/mail/send') tries.push(path);
    return tries.length === 1 ? new Promise(() => {}) : ({ id: 'u1', piece: 1_000_000, sent: 1 } as Result);
  };
  expect(await pieceSender({ api, wait: async () => {} }).sendInPieces(long(10_000))).toMatchObject({ sent: 1 });
  expect(tries).toHaveLength(2);
});

test('the server may have dropped what the first has just sent: then its answer counts', async () => {
  let answer = (_sent: object): void => {};
  const tries: string[] = [];
  const api = async <Result>(path: string): Promise<Result> => {
    tries.push(path);
    if (path !== '/api/mail/send') return { id: 'u1', piece: 1_000_000 } as Result;
    if (tries.filter((one) => one === path).length === 1) return new Promise((resolve) => (answer = resolve as typeof answer));
    setTimeout(() => answer({ sent: 1 }));
    throw refusal(404, 'Gone');
  };
  expect(await pieceSender({ api, wait: async () => {} }).sendInPieces(long(10_000))).toMatchObject({ sent: 1 });
  expect(tries.filter((one) => one === '/api/mail/send/pieces')).toHaveLength(1);
});

test('a draft whose last step was swallowed is asked for again, and goes up anew where the server has taken it', async () => {
  const asked: string[] = [];
  const api = async <Result>(path: string): Promise<Result> => {
    asked.push(path);
    const tries = asked.filter((one) => one === '/api/mail/draft').length;
    if (path === '/api/mail/draft' && tries === 1) return new Promise(() => {});
    if (path === '/api/mail/draft' && tries === 2) throw refusal(404, 'Gone');
    return { id: 'u1', piece: 1_000_000, draft: { id: 'd1' } } as Result;
  };
  const { sendInPieces } = pieceSender({ api, wait: async () => {} }, { isDraft: true });
  expect(await sendInPieces(long(10_000))).toMatchObject({ draft: { id: 'd1' } });
  expect(asked.filter((one) => one === '/api/mail/send/pieces')).toHaveLength(2);
});

test.each([404, 409])('an upload that the server lost (%i) begins anew, three in all', async (status) => {
  const { asked, sender } = line((request) => (request === 'POST' ? refusal(status, 'Gone') : undefined));
  await expect(sender.sendInPieces(long(10_000))).rejects.toThrow('Gone');
  expect(asked.filter((request) => request === 'POST /pieces')).toHaveLength(3);
});

test('a changed message is a new upload', async () => {
  const refuse = vi.fn(() => refusal(400, 'No'));
  const { asked, sender } = line((request) => (request === 'POST' ? refuse() : undefined));
  for (const text of [long(10_000), long(10_000), long(10_001)]) await expect(sender.sendInPieces(text)).rejects.toThrow('No');
  expect(asked.filter((request) => request === 'POST /pieces')).toHaveLength(2);
});

test.each<[SendResult, string]>([
  [{ skipped: true }, 'This exact message was already sent; duplicate delivery was stopped'],
  [{}, 'Delivery unconfirmed. Check Sent before resending.'],
  [{ sent: 2, failed: 1 }, 'Sent to 2 recipient(s); 1 were not delivered. Draft kept.'],
  [
    { sent: 1, waiting: 1, failed: 1, refused: ['x@y.example'] },
    'Sent to 1 recipient(s); for 1 it waits in the Outbox; not delivered to x@y.example. Draft kept.',
  ],
  [{ sent: 1, partial: true }, 'Sent to 1 recipient(s); 0 were not delivered. Draft kept.'],
  [
    { sent: 1, results: [{ recipient: 'a', note: 'x' }] },
    'Message delivered, but delivery could not be fully recorded. Do not resend this message.',
  ],
  [{ accepted: true }, 'Message sent'],
  [{ accepted: true, waiting: 2 }, 'Message waits in the Outbox'],
  [{ accepted: true, sent: 1, waiting: 2 }, 'Message sent to 1 of 3; for the others it waits in the Outbox'],
  [{ sent: 1, auditRecorded: false }, 'Message sent; audit recording needs administrator attention'],
  [{ sent: 1, results: [{ recipient: 'a' }] }, 'Message sent and recorded'],
])('%o means %j', (answer, words) => {
  const judged = judgeSend(answer);
  expect(judged.done ? judged.notice : judged.reason).toBe(words);
});

test.each([
  [['a', 'b'], ['c'], ['d'], ['a', 'c'], ['b'], [], ['d']],
  [['a'], ['c', 'e'], ['d'], ['A', 'e'], ['c'], [], ['d']],
  [['a'], [], ['d', 'e', 'f'], ['a', 'e'], ['d'], [], ['f']],
])('of %j, %j and %j, once %j have it, it goes to %j, %j and %j', (to, cc, bcc, reached, ...left) => {
  const { to: first, cc: copies, bcc: blind } = withoutReached({ to, cc, bcc }, reached);
  expect([first, copies, blind]).toEqual(left);
});
