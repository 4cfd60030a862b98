import { expect, test, vi } from 'vitest';
import type { Figure, XchgMember } from '#exchange/rules/records.ts';
import { meetingLink } from './in-calls.ts';
import { startPlatform } from './platform.ts';

const platform = await startPlatform();

test('a member stays signed in, with everything there, when the server is killed', async () => {
  const page = await platform.visit('member@zunt.example');
  await page.goto('/');
  const first = page.getByText('Contract draft for the tower lease').first();
  await first.waitFor();
  await platform.restart();
  await page.reload();
  await first.waitFor();
  expect(new URL(page.url()).pathname).toBe('/');
});

test('money that is on its way while the server is killed moves once', async () => {
  const { request } = await platform.visit('member@zunt.example');
  const ME = '/marketplace/api/xchg/me';
  /** Asks until there is an answer, as people do whose line is bad. */
  const patiently = (path: string, data?: object): Promise<XchgMember> => {
    const options = data && { method: 'POST', data, headers: { Origin: platform.address } };
    return vi.waitFor(async () => (await request.fetch(path, options)).json(), { timeout: 60_000 });
  };
  const cents = (amount: Figure): number => Math.round(Number(String(amount).replaceAll(',', '')) * 100);
  const euros = ({ accounts, wallet }: XchgMember): number[] =>
    [accounts!, wallet!.cash].map((all) => cents(all.find(({ currency }) => currency === 'EUR')!.balance));

  const before = await patiently(ME);
  const account = before.accounts!.find(({ currency }) => currency === 'EUR')!.id;
  let paid = 0;
  let isOver = false;
  const paying = (async () => {
    for (; !isOver; paid += 1) await patiently(`${ME}/deposits`, { account, amount: '0.01', requestId: `cent ${paid}` });
  })();
  for (const many of [20, 40]) {
    await vi.waitUntil(() => paid > many, { timeout: 60_000 });
    await platform.restart();
  }
  isOver = true;
  await paying;
  const [bank, wallet] = euros(before);
  expect(euros(await patiently(ME))).toEqual([bank! - paid, wallet! + paid]);
});

test('those who are in a call when the server is killed find each other there afterwards', async () => {
  const family = (await meetingLink(platform)).replace('/c/', '/conference/guest-api/');
  const { request } = await platform.visit('member@zunt.example');
  const join = async (name: string) => {
    const data = { name, clientId: crypto.randomUUID() };
    const answer = await request.post(`${family}/join`, { data, headers: { Origin: platform.address } });
    const { participantId } = await answer.json();
    const asked = new URLSearchParams({ clientId: data.clientId, participantId });
    return async () => (await (await request.get(`${family}/signals?${asked}`)).json()).participants;
  };
  const both = [await join('Anna'), await join('Jonas')];
  for (const ask of both) await ask();
  await platform.restart();
  for (const ask of both) expect(await ask()).toHaveLength(2);
});
