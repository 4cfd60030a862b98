// Takes in what a phone shared to the installed app. The site's service worker keeps it until then.
import { uploadCloudFiles } from './uploads.ts';

const KEPT = 'dorovarez-shared';
let isTaken = false;

export async function takeShared(): Promise<void> {
  const address = new URL(location.href);
  if (isTaken || !address.searchParams.has('shared') || !('caches' in window)) return;
  isTaken = true;
  address.searchParams.delete('shared');
  history.replaceState(history.state, '', address);
  try {
    const cache = await caches.open(KEPT);
    const requests = await cache.keys();
    const files = new Map<File, Request>();
    for (const request of requests) {
      const answer = await cache.match(request);
      if (answer) files.set(await fileOf(answer), request);
      else await cache.delete(request).catch(() => false);
    }
    const dropped = [...files.keys()].map((file) => ({ file, folder: '' }));
    const left = new Set(await uploadCloudFiles(Promise.resolve(dropped), ''));
    // What did not go up waits for the next time.
    for (const [file, request] of files) if (!left.has(file)) await cache.delete(request).catch(() => false);
  } catch {
    // A browser that closes its cache to the page keeps the files.
  }
}

async function fileOf(answer: Response): Promise<File> {
  const type = answer.headers.get('content-type') ?? '';
  return new File([await answer.blob()], decoded(answer.headers.get('x-file-name') ?? '') || 'Shared', { type });
}

function decoded(name: string): string {
  try {
    return decodeURIComponent(name);
  } catch {
    return '';
  }
}
