// What a thousand open pages cost: the share of the server's thread that it takes to answer what they ask again and again.
import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { Agent, get } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Amount } from './served.ts';
import type { Comparison } from './timing.ts';

const PAGES = 1000;
const SECONDS = 6;
const USUAL: Amount = { members: PAGES, securities: 0, positions: 10, orders: 5, chats: 8 };
const FULL: Amount = { members: PAGES, securities: 300, positions: 100, orders: 50, chats: 80 };

/** After how many seconds a page asks again, and what. */
type Poll = [every: number, path: (member: number) => string];
const SYMBOLS = ['HLVT', 'OSTR', 'VELA'];
const incoming: Poll = [5, (member) => `/api/office-calls/incoming?profile=m${member}`];
const POLLS: Record<string, Poll[]> = {
  markets: [
    [2, (member) => `/api/xchg/markets/${SYMBOLS[member % SYMBOLS.length]}`],
    [6, () => '/api/xchg/markets'],
    [15, () => '/marketplace/api/xchg/me'],
  ],
  offices: [
    incoming,
    [15, (member) => `/api/messages/latest?profile=m${member}`],
    [30, (member) => `/api/messages/calls?profile=m${member}`],
  ],
  'mail lists': [incoming, [30, () => '/api/mail/changes']],
};

const agent = new Agent({ keepAlive: true, maxSockets: 200 });

async function ask(port: number, session: string, path: string): Promise<void> {
  const headers = { Cookie: session, 'Accept-Encoding': 'gzip, deflate, br' };
  const request = get({ host: 'localhost', port, path, headers, agent });
  const [response] = await once(request, 'response').catch((failure) => {
    // The server had closed a line that was quiet for a while.
    if (!request.reusedSocket) throw failure;
    return [undefined];
  });
  if (!response) return ask(port, session, path);
  response.resume();
  await once(response, 'end');
  if (response.statusCode !== 200) throw new Error(`${path}: ${response.statusCode}`);
}

interface Served {
  process: ChildProcess;
  port: number;
  empty: number;
}

async function worked({ process }: Served): Promise<number> {
  process.send('worked');
  return (await once(process, 'message'))[0] as number;
}

/** What the server's thread works of a second, in per cent. */
async function share(server: Served, port: number, polls: readonly Poll[]): Promise<number> {
  const askAs = (member: number, [, path]: Poll): Promise<void> => ask(port, `zunt-${server.port}-member=token-${member}`, path(member));
  // Each page has been open for a while, and so have those of the people whom it shows.
  for (const poll of [...polls, ...polls]) await Promise.all(Array.from({ length: PAGES }, (_, member) => askAs(member, poll)));
  const before = await worked(server);
  const running: Promise<void>[] = [];
  const sent = polls.map(() => 0);
  const began = performance.now();
  for (let second = 0; second < SECONDS; ) {
    await new Promise((resolve) => setTimeout(resolve, 10));
    second = Math.min(SECONDS, (performance.now() - began) / 1000);
    polls.forEach((poll, place) => {
      for (; sent[place]! < (second / poll[0]) * PAGES; sent[place]! += 1) running.push(askAs(sent[place]! % PAGES, poll));
    });
  }
  await Promise.all(running);
  return ((await worked(server)) - before) / SECONDS / 10;
}

export async function openPages(): Promise<Comparison[]> {
  const found: Comparison[] = [];
  for (const amount of [USUAL, FULL]) {
    const folder = mkdtempSync(join(tmpdir(), 'zunt-bench-pages-'));
    const env = { ...process.env, DATA_DIR: folder, AMOUNT: JSON.stringify(amount) };
    const child = fork(join(import.meta.dirname, 'served.ts'), {
      env,
      execArgv: ['--import', 'tsx'],
      stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
    });
    const [addresses] = (await once(child, 'message')) as [Pick<Served, 'port' | 'empty'>];
    const server = { process: child, ...addresses };
    for (const [pages, polls] of Object.entries(POLLS)) {
      const name = `the server's thread, 1,000 open ${pages}${amount === FULL ? ' with ten times the data' : ''}`;
      const ours = await share(server, server.port, polls);
      found.push({ name, ours, yardstick: await share(server, server.empty, polls), against: 'as many empty answers', unit: '%' });
    }
    child.disconnect();
    await once(child, 'exit');
    rmSync(folder, { recursive: true });
  }
  return found;
}
