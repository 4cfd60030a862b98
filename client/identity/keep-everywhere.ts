// A sign-out ends in all frames and tabs at once. Each of them keeps its work first, while the server still knows whose it is.

import { newId } from '#page/rules/new-id.ts';
import { pause } from '#page/waiting/pause.ts';
import { canTalk } from '#windows/channel.ts';
import { endAll, type KeepingNews, keepingNews } from '#windows/closing/unfinished.ts';

/** So long a page may take to say that it has something to keep, and to keep it. */
const HEARD_MS = 300;
const KEPT_MS = 8000;

export async function keepEverywhere(): Promise<void> {
  await Promise.all([endAll(), keepElsewhere()]);
}

async function keepElsewhere(): Promise<void> {
  if (!canTalk) return;
  const ask = newId();
  let open = 0;
  const listening = new AbortController();
  const kept = new Promise<void>((resolve) => {
    const hear = (news: KeepingNews | null): void => {
      if (news?.begun === ask) open += 1;
      if (news?.kept === ask) open -= 1;
      if (news?.kept === ask && open === 0) resolve();
    };
    keepingNews.hear(hear, { signal: listening.signal });
  });
  keepingNews.tell({ ask });
  await pause(HEARD_MS);
  if (open > 0) await Promise.race([kept, pause(KEPT_MS)]);
  listening.abort();
}
