/*
 * Signs in, sends 2 GB to the cloud folder and samples resident memory every 20 ms meanwhile. The
 * result is the highest sample less the one taken before the upload. The samples are of the
 * process that runs this code, so they tell of the server only if it runs in the same process.
 */
import { request } from 'node:http';
import type { Comparison } from './timing.ts';

/**
 * Must be a whole multiple of the part's length, here 2000 parts, because it is also the promised
 * `Content-Length`.
 */
const SIZE = 2_000_000_000;
/**
 * One buffer is sent again and again, so the file never exists as a whole on the sending side.
 */
const PART = Buffer.alloc(1_000_000, 'film');

/** What the server's memory grows by while 2 GB go up to it. */
export async function uploadMemory(address: string, password: string): Promise<Comparison> {
  const headers = { 'Content-Type': 'application/json', Origin: address };
  const signIn = await fetch(`${address}/auth/sign-in`, {
    method: 'POST',
    headers,
    body: JSON.stringify({ email: 'member@zunt.example', password }),
  });
  // Keeps the name and value of each cookie and drops its attributes: `a=1; Path=/` becomes `a=1`.
  const cookie = signIn.headers
    .getSetCookie()
    .map((one) => one.split(';')[0])
    .join('; ');
  const held = (): number => process.memoryUsage().rss / 1_000_000;
  const before = held();
  let most = before;
  const watching = setInterval(() => {
    most = Math.max(most, held());
  }, 20);
  try {
    await send(`${address}/api/mailboxes/member/cloud/files?folder=&name=film.mp4&type=video/mp4`, { Cookie: cookie, Origin: address });
  } finally {
    clearInterval(watching);
  }
  return {
    name: 'server memory while 2 GB go up',
    ours: most - before,
    yardstick: SIZE / 1_000_000,
    against: 'the file itself',
    unit: 'MB',
  };
}

function send(address: string, headers: Record<string, string>): Promise<void> {
  return new Promise((resolve, reject) => {
    const sending = request(address, { method: 'PUT', headers: { ...headers, 'Content-Length': SIZE } }, (answer) => {
      answer.resume();
      if (answer.statusCode === 200) resolve();
      else reject(new Error(`The upload was refused with ${answer.statusCode}.`));
    });
    sending.on('error', reject);
    let sent = 0;
    const write = (): void => {
      while (sent < SIZE) {
        sent += PART.length;
        // A part is taken even when `write` returns false, so it is counted beforehand. Going on
        // without waiting for `drain` would pile up parts in memory and spoil the measurement.
        if (!sending.write(PART)) {
          sending.once('drain', write);
          return;
        }
      }
      sending.end();
    };
    write();
  });
}
