// A module that was lost on the line is lost to its page for good: browsers remember that it could not be run, and never ask for it again. So
// the files of whatever is loaded on first use are fetched before, as often as it takes, and run from the browser's cache.
import { retry } from './retry.ts';

/** Whoever pressed hears of it then. Their next press asks again. */
const WAITS = [500, 2000];

const brought = new Map<string, Promise<void>>();

async function fetchFile(address: string): Promise<void> {
  const answer = await fetch(address);
  await answer.arrayBuffer();
  if (!answer.ok) throw Object.assign(new Error(`${address} is not there`), { status: answer.status });
}

function bring(address: string): Promise<void> {
  const coming = brought.get(address) ?? retry(() => fetchFile(address), { waits: WAITS });
  brought.set(address, coming);
  coming.catch(() => brought.delete(address));
  return coming;
}

/** `files` as the build names them. The page's own came with it. */
export async function bringFiles(files: readonly string[] = []): Promise<void> {
  const wanted = files.map((file) => `/${file}`).filter((address) => !document.querySelector(`[src="${address}"], [href="${address}"]`));
  await Promise.all(wanted.map(bring));
}
