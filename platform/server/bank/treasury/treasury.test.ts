import { beforeAll, expect, test } from 'vitest';
import { NEW_COMMON, type TreasuryAnswer, type TreasuryBook } from '#bank/rules/treasury.ts';
import { run } from '../../base/data/database.ts';
import { testPlatform, type Visitor } from '../../platform.fixture.ts';

const { platform, signedIn } = testPlatform();
const TREASURY = '/admin/api/bank/holvant/treasury';
let pavel: Visitor;
beforeAll(async () => {
  pavel = await signedIn('admin@zunt.example');
});
const read = async (): Promise<TreasuryBook> => (await pavel.get(TREASURY)).body;
const post = (action: string, body: object) => pavel.post(`${TREASURY}/${action}`, body);
const evidence = { date: '2026-12-01', reference: 'Custody 12', evidence: 'Statement 4' };

test('a journal moves exact quantities once, and is taken back once by another', async () => {
  const open = async (name: string): Promise<string> =>
    ((await post('accounts', { type: 'common', name, currency: 'ZG' })).body as TreasuryAnswer).result.id!;
  const [debit, credit] = [await open('Vault'), await open('Issue')];
  const journal = { debit, credit, currency: 'ZG', amount: '900,000,000,000.00000001', ...evidence };
  expect((await post('journals', { ...journal, amount: '90,000,000,000.00000001' })).status).toBe(200);
  const body = { ...journal, amount: '0.1', requestId: 'once' };
  const [first] = [await post('journals', body), await post('journals', body)];
  const balances = async (): Promise<string[]> =>
    (await read()).accounts.filter(({ currency }) => currency === 'ZG').map(({ balance }) => balance);
  expect(await balances()).toEqual(['90000000000.10000001', '-90000000000.10000001']);
  const reversal = { journalId: first!.body.result.id, ...evidence };
  expect([(await post('reversals', reversal)).status, (await post('reversals', reversal)).status]).toEqual([200, 409]);
  expect(await balances()).toEqual(['90000000000.00000001', '-90000000000.00000001']);
  expect((await post('journals', { ...journal, currency: 'EUR', amount: '1' })).body.field).toBe('currency');
  expect((await post('journals', { ...journal, currency: 'EUR', amount: '5.000' })).body.error).toMatch(/For 5\.000 write 5000/);
});

test('an account gets the next number that nobody has typed before', async () => {
  const open = async (body: object): Promise<string> =>
    ((await post('accounts', { type: 'common', name: 'Numbered', currency: 'EUR', ...body })).body as TreasuryAnswer).book.accounts.at(-1)!
      .number;
  const next = (number: string): string => `T-${Number(number.slice(2)) + 1}`;
  const first = await open({});
  const typed = next(next(first));
  expect([await open({ number: typed }), await open({})]).toEqual([typed, next(typed)]);
});

test('whoever saves a network account later learns that somebody was quicker', async () => {
  const [record] = (await read()).networkAccounts;
  expect((await post('network-accounts', { ...record, label: 'First' })).status).toBe(200);
  expect((await post('network-accounts', { ...record, label: 'Second' })).status).toBe(409);
  expect((await read()).networkAccounts[0]).toMatchObject({ label: 'First', revision: '2' });
  const { id: _, revision: __, ...fresh } = record!;
  expect((await post('network-accounts', { ...fresh, aba: '12345678' })).body.field).toBe('aba');
  const { book } = (await post('network-accounts', { ...fresh, label: 'New one', commonAccountId: NEW_COMMON })).body as TreasuryAnswer;
  expect(book.accounts.at(-1)).toMatchObject({ name: 'New one', type: 'common', currency: 'EUR' });
  const anna = await signedIn('member@zunt.example');
  const { receivingBanks } = (await anna.get('/marketplace/api/bank/holvant/me')).body;
  expect([receivingBanks.length, Object.keys(receivingBanks[0]).includes('evidence')]).toEqual([3, false]);
});

const PAIN = (body: string): string => `<Document xmlns="urn:iso:std:iso:20022:tech:xsd:pain.001.001.09">${body}</Document>`;
const WHOLE =
  '<CstmrCdtTrfInitn><GrpHdr><MsgId>1</MsgId><CreDtTm/><NbOfTxs>1</NbOfTxs><InitgPty/></GrpHdr><PmtInf><PmtInfId/><PmtMtd/><DbtrAcct/><CdtTrfTxInf/></PmtInf></CstmrCdtTrfInitn>';
const MT103 = '{1:F01A}{2:I103B}{4:\n:20:REF\n:23B:CRED\n:32A:261201EUR12,50\n:50K:/1\nAnna\n:59:/2\nJonas\n:71A:SHA\n-}';
test.each([
  [PAIN(WHOLE), 'pain.001.001.09'],
  [PAIN(WHOLE.replace('</PmtInf>', '')), /not whole/],
  [PAIN(WHOLE.replace('<DbtrAcct/>', '')), /DbtrAcct/],
  [MT103, 'FIN MT103'],
  [MT103.replace('EUR12,50', 'EUR'), /32A/],
  ['Hello', /FIN MT103/],
])('the message %s is %s', async (content, said) => {
  const { status, body } = await post('messages', { direction: 'outbox', content });
  if (typeof said === 'string') expect(body.book.messages.at(-1)).toMatchObject({ format: said, content });
  else expect([status, body.error]).toEqual([400, expect.stringMatching(said)]);
});

test('a changed audit record is found', async () => {
  expect((await read()).auditValid).toBe(true);
  await post('accounts', { type: 'suspense', name: 'Kept', currency: 'EUR' });
  run(platform.database, `update bank_treasury_audit set body = '{}' where no = (select max(no) from bank_treasury_audit)`);
  expect((await read()).auditValid).toBe(false);
});
